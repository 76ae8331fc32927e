namespace GinRummy.Game;

/// <summary>Founds a club, or changes the player's own.</summary>
sealed class CreateClubPopup : PopupScreen<CreateClubView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, CreateClubReadyCommand>()
        .AddCommand<CreateClubConfirmClickAction, CreateClubConfirmCommand>()
        .AddCommand<CreateEditClubConfirmSuccessAction, ClosePopupCommand>()
        .AddCommand<CreateEditClubConfirmFailedAction, CreateClubFailedCommand>()
        .AddCommand<ClubEditLogoConfirmClickAction, ShowClubEmblemCommand>()
        .AddCommand<BackButtonAction, PopupBackCommand>();

    protected override void Install(Bindings bindings) => bindings.Single<CreateClubProcess>();
}

partial class PopupNames { public const string CreateClub = "Popup_CreateEditClub"; }

enum ClubsPopupMode { Create, Edit }

sealed record ShowCreateClubPopupAction(ClubsPopupMode popupMode) : Action;

sealed record CreateClubConfirmClickAction(ClubDraft createClubData) : Action;

/// <summary>The club has been founded or changed.</summary>
sealed record CreateEditClubConfirmSuccessAction : Action;

sealed record CreateEditClubConfirmFailedAction(
    string errorMessage, IReadOnlyList<CheckForBlockedWordsResultsDTO> additionalErrorInfos) : Action;

partial struct ClubsSceneData
{
    public ClubsPopupMode clubsPopupMode;

    /// <summary>The emblem that the club will have.</summary>
    public ClubsEmblemDTO? emblem;
}

/// <summary>A new club starts with a random emblem.</summary>
sealed class ShowCreateClubPopupReducer(ClubsService clubs) : IReducer<ShowCreateClubPopupAction>
{
    public AppState Reduce(AppState state, ShowCreateClubPopupAction action)
    {
        state.clubsSceneData.clubsPopupMode = action.popupMode;
        state.clubsSceneData.emblem = action.popupMode == ClubsPopupMode.Edit
            ? clubs.membership?.clubInfo!.emblem : clubs.logoConfig.Randomize();
        return state;
    }
}

sealed class ShowCreateClubPopupCommand(IPopupService popups, ClubTicket ticket, LocalizationService texts)
    : ICommand<ShowCreateClubPopupAction>
{
    public void Execute(AppState state, ShowCreateClubPopupAction action)
    {
        texts.SetLocaleData(LocaleDataKeys.ClubPopupMode, $"{action.popupMode}");
        ticket.TellPrice();
        popups.ShowSurely(PopupNames.CreateClub);
    }
}

/// <summary>The player wants a club of their own. Players who are in another club are first asked whether they want to leave it.</summary>
sealed record CreateClubButtonClickedAction : Action;

sealed class CreateClubButtonClickedCommand(ClubsService clubs, LocalizationService texts, IEventStreamDispatcher events)
    : ICommand<CreateClubButtonClickedAction>
{
    public void Execute(AppState state, CreateClubButtonClickedAction action) => events.Enqueue(
        state.ClubsLevel() is { } level ? texts.TellLocked(level)
        : clubs.HasMembership ? new ShowConfirmationPopupAction(ConfirmationPopupEntryType.LeaveCreate, clubs.LeaveQuestion)
        : new ShowCreateClubPopupAction(ClubsPopupMode.Create));
}

sealed class CreateClubReadyCommand(CreateClubView view, ClubsService clubs) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action) => view.Show(
        state.clubsSceneData.clubsPopupMode == ClubsPopupMode.Edit && clubs.membership is { clubInfo: { } club } ? ClubDraft.Of(club)
            : new("", "", ClubType.Public, clubs.defaultLanguage, new()), state.clubsSceneData.emblem);
}

partial class LocaleDataKeys
{
    public const string
        ClubPopupMode = "clubs.createEdit.popupMode",
        ClubPrice = "clubs.create.price.amount",
        ClubPriceCurrency = "clubs.createEdit.price.currency",
        ClubPriceInWords = "clubs.createEdit.price.words";
}

sealed class ShowClubEmblemCommand(CreateClubView view) : ICommand<ClubEditLogoConfirmClickAction>
{
    public void Execute(AppState state, ClubEditLogoConfirmClickAction action) => view.ShowEmblem(state.clubsSceneData.emblem);
}

/// <summary>Founds or changes a club, unless its name is plainly wrong or nothing has changed.</summary>
sealed class CreateClubConfirmCommand(CreateClubView view, Popup popup, ClubsService clubs, CreateClubProcess process)
    : ICommand<CreateClubConfirmClickAction>
{
    public void Execute(AppState state, CreateClubConfirmClickAction action)
    {
        var draft = action.createClubData with { emblem = state.clubsSceneData.emblem ?? new() };
        if (string.IsNullOrWhiteSpace(draft.name)) view.Name.ShowError(ClubsResultCode.NameNotEntered);
        else if (draft.name.Length < view.LeastNameLength) view.Name.ShowError(ClubsResultCode.NameTooShort);
        else if (state.clubsSceneData.clubsPopupMode == ClubsPopupMode.Create)
        {
            view.SetBusy();
            process.Create(draft);
        }
        else if (clubs.membership?.clubInfo is not { } club || draft == ClubDraft.Of(club)) popup.Close();
        else
        {
            view.SetBusy();
            process.Edit(club.clubId, draft);
        }
    }
}

/// <summary>Founds clubs, and buys the ticket that it takes.</summary>
sealed class ClubTicket(
    InventoryService inventory, ShopService shop, SoftCurrencyShop server, ClubsService clubs, Mutations mutations, Dispatcher dispatcher,
    LocalizationService texts)
{
    public const string Name = "club_create_ticket";

    bool IsOwned => inventory.GetBalance(Name) > 0;

    SoftCurrencyShopItem? Offer => shop.shopConfig.GetShopItem(clubs.CreationFee) as SoftCurrencyShopItem;

    /// <summary>Lets the texts say what it costs to found a club. Players who already have a ticket pay with that.</summary>
    public void TellPrice()
    {
        var price = Offer is { } offer ? new Reward(offer.billingCurrency, offer.price) : new();
        texts.SetLocaleData(
            (LocaleDataKeys.ClubPrice, price.amount), (LocaleDataKeys.ClubPriceCurrency, IsOwned ? Name : price.name),
            (LocaleDataKeys.ClubPriceInWords, texts.Spell(price)));
    }

    /// <summary>
    /// Registers a club with the server, and uses a ticket for it, which is bought if the player has none. Until it is known how
    /// that ended, no second club is founded: a second call waits for the first.
    /// </summary>
    /// <exception cref="ClubsException"/>
    /// <exception cref="PurchaseException"/>
    public Task Found(ClubDraft draft) => mutations.Once("found a club", async () =>
    {
        var former = clubs.clubId;
        await clubs.PrepareCreate(draft);
        if (IsOwned) await server.ConsumeItem(Name);
        else
        {
            if (Offer is not { } offer)
            {
                Log.Warn($"trying to buy soft item with hard item or null: {clubs.CreationFee}");
                throw new PurchaseException("The shop doesn't sell tickets for clubs");
            }
            if (!dispatcher.AppState.CanPay([offer])) throw new ClubsException(ClubsResultCode.TicketTooDear);
            await shop.Pay(offer);
        }
        // If somebody else has taken the name in the meantime, the club wasn't founded, and the player still has the ticket.
        if (await clubs.Refresh() && clubs.clubId == former) throw new PurchaseException("The club wasn't founded");
    });

    /// <summary>Offers the player the chips or gems that they are short of for a ticket.</summary>
    public void OfferFunds(OutOfFundsClubsCreationDTO chips)
    {
        if (Offer is { } offer)
            shop.HasFunds([offer], new(offer.price, OutOfFundsLocaleEntry.ClubsCreate)
            {
                place = "clubs", sections = chips.bestFitSections, packages = chips.packages,
            });
    }
}

/// <summary>
/// Waits until a club has been founded or changed. If that takes too long, the popup closes, and the club appears when it is ready.
/// </summary>
sealed class CreateClubProcess(ClubsService clubs, ClubTicket ticket, AnswerTimeout timeout, Popup popup, IEventStreamDispatcher events)
{
    public void Create(ClubDraft draft) => Follow(ticket.Found(draft)).Forget();
    public void Edit(string clubId, ClubDraft draft) => Follow(clubs.Edit(clubId, draft)).Forget();

    async Task Follow(Task change)
    {
        Action outcome = new CreateEditClubConfirmSuccessAction();
        try { await timeout.For(change); }
        catch (ClubsException error) { outcome = new CreateEditClubConfirmFailedAction(error.Message, error.Faults); }
        catch (PurchaseException error) { outcome = new CreateEditClubConfirmFailedAction(error.Message, []); }
        catch (OperationCanceledException)
        {
            popup.Close();
            return;
        }
        events.Enqueue(outcome);
    }
}

/// <summary>
/// Marks words that aren't allowed, so that the player can replace them. After any other error they can try
/// again with what they have written.
/// </summary>
sealed class CreateClubFailedCommand(CreateClubView view, ClubTicket ticket, IEventStreamDispatcher events)
    : ICommand<CreateEditClubConfirmFailedAction>
{
    public void Execute(AppState state, CreateEditClubConfirmFailedAction action)
    {
        view.SetBusy(false);
        if (action.errorMessage == ClubsResultCode.TicketTooDear) ticket.OfferFunds(state.outOfFundsConfig?.clubs.clubsCreation ?? new());
        else if (action.errorMessage == ClubsResultCode.ErrorBlockedWordIdentified) Mark(action.additionalErrorInfos);
        else
        {
            ticket.TellPrice();
            events.Enqueue(new ShowGenericErrorAction(
                state.clubsSceneData.clubsPopupMode == ClubsPopupMode.Create ? AppError.CreateClubFailed : AppError.EditClubFailed));
        }
    }

    void Mark(IReadOnlyList<CheckForBlockedWordsResultsDTO> faults)
    {
        foreach (var (status, words) in faults)
            if (status is ClubsResultCode.NameContainsBadWord or ClubsResultCode.NameNotUnique) view.Name.ShowError(status, words);
            else if (status == ClubsResultCode.DescriptionContainsBadWord) view.Description.ShowError(status, words);
    }
}
