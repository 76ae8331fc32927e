namespace GinRummy.Game;

/// <summary>Founds a club, or changes the player's own.</summary>
sealed class CreateClubPopup : PopupScreen<CreateClubView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, CreateClubReadyCommand>()
        .AddCommand<CreateClubConfirmClickAction, CreateClubConfirmCommand>()
        .AddCommand<CreateEditClubConfirmSuccessAction, CreateClubSuccessCommand>()
        .AddCommand<CreateEditClubConfirmFailedAction, CreateClubFailedCommand>()
        .AddCommand<ClubTicketTooDearAction, TicketTooDearCommand>()
        .AddCommand<ClubEditLogoConfirmClickAction, ShowClubEmblemCommand>()
        .AddCommand<BackButtonAction, CreateClubBackCommand>();

    protected override void Install(Bindings bindings) => bindings.Single<CreateClubProcess>();
}

partial class PopupNames { public const string CreateClub = "Popup_CreateEditClub"; }

enum ClubsPopupMode { Create, Edit }

sealed record ShowCreateClubPopupAction(ClubsPopupMode popupMode) : Action;

sealed record CreateClubConfirmClickAction(ClubDraft createClubData) : Action;

/// <summary>The club is as the player wants it.</summary>
sealed record CreateEditClubConfirmSuccessAction : Action;

sealed record CreateEditClubConfirmFailedAction(string errorMessage, IReadOnlyList<CheckForBlockedWordsResultsDTO> additionalErrorInfos) : Action;

sealed record CreateEditClubPopupClosedAction : Action;

/// <summary>The player can't pay the ticket that founds a club, and is offered what he lacks.</summary>
sealed record ClubTicketTooDearAction : Action;

partial struct ClubsSceneData
{
    public ClubsPopupMode clubsPopupMode;

    /// <summary>The emblem that the club will have.</summary>
    public ClubsEmblemDTO? emblem;
}

/// <summary>A new club begins with an emblem by chance.</summary>
sealed class ShowCreateClubPopupReducer(ClubsService clubs) : IReducer<ShowCreateClubPopupAction>
{
    public AppState Reduce(AppState state, ShowCreateClubPopupAction action)
    {
        state.clubsSceneData.clubsPopupMode = action.popupMode;
        state.clubsSceneData.emblem = action.popupMode == ClubsPopupMode.Edit ? clubs.membership?.clubInfo!.emblem : clubs.logoConfig.Randomize();
        return state;
    }
}

sealed class ShowCreateClubPopupCommand(IPopupService popups) : ICommand<ShowCreateClubPopupAction>
{
    public void Execute(AppState state, ShowCreateClubPopupAction action) => popups.ShowSurely(PopupNames.CreateClub);
}

/// <summary>The player wants a club of his own. He can't have two.</summary>
sealed record CreateClubButtonClickedAction : Action;

sealed class CreateClubButtonClickedCommand(ClubsService clubs, IEventStreamDispatcher events) : ICommand<CreateClubButtonClickedAction>
{
    public void Execute(AppState state, CreateClubButtonClickedAction action) => events.Enqueue(
        clubs.HasMembership ? new ShowConfirmationPopupAction(ConfirmationPopupEntryType.LeaveCreate, clubs.LeaveQuestion)
        : new ShowCreateClubPopupAction(ClubsPopupMode.Create));
}

sealed class CreateClubReadyCommand(CreateClubView view, ClubsService clubs, ClubTicket ticket, LocalizationService texts) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        var mode = state.clubsSceneData.clubsPopupMode;
        texts.SetLocaleData(LocaleDataKeys.ClubPopupMode, $"{mode}");
        ticket.TellPrice();
        view.Show(mode == ClubsPopupMode.Edit ? ClubDraft.Of(clubs.membership!.clubInfo!) : new("", "", ClubType.Public, clubs.defaultLanguage, new()), state.clubsSceneData.emblem);
    }
}

partial class LocaleDataKeys
{
    public const string
        ClubPopupMode = "clubs.createEdit.popupMode",
        ClubPrice = "clubs.create.price.amount",
        ClubPriceCurrency = "clubs.createEdit.price.currency";
}

sealed class ShowClubEmblemCommand(CreateClubView view) : ICommand<ClubEditLogoConfirmClickAction>
{
    public void Execute(AppState state, ClubEditLogoConfirmClickAction action) => view.ShowEmblem(state.clubsSceneData.emblem);
}

/// <summary>What is plainly wrong isn't even sent, and what hasn't changed needn't be.</summary>
sealed class CreateClubConfirmCommand(CreateClubView view, Popup popup, ClubsService clubs, CreateClubProcess process) : ICommand<CreateClubConfirmClickAction>
{
    public void Execute(AppState state, CreateClubConfirmClickAction action)
    {
        var draft = action.createClubData with { emblem = state.clubsSceneData.emblem ?? new() };
        if (string.IsNullOrWhiteSpace(draft.name)) view.Name.ShowError(ClubsResultCode.NameNotEntered);
        else if (draft.name.Length < view.LeastNameLength) view.Name.ShowError(ClubsResultCode.NameTooShort);
        else if (state.clubsSceneData.clubsPopupMode == ClubsPopupMode.Create)
        {
            view.SetBusy();
            process.Create(draft).Forget();
        }
        else if (draft == ClubDraft.Of(clubs.membership!.clubInfo!)) popup.Close();
        else
        {
            view.SetBusy();
            process.Edit(clubs.clubId!, draft).Forget();
        }
    }
}

/// <summary>What it takes to found a club.</summary>
sealed class ClubTicket(InventoryService inventory, ShopService shop, ClubsService clubs, LocalizationService texts)
{
    public const string Name = "club_create_ticket";

    public bool IsOwned => inventory.GetBalance(Name) > 0;

    public SoftCurrencyShopItem? Offer => shop.shopConfig.GetShopItem(clubs.creationFee) as SoftCurrencyShopItem;

    /// <summary>Who has one already pays nothing more.</summary>
    public void TellPrice()
    {
        texts.SetLocaleData(LocaleDataKeys.ClubPrice, Offer?.price ?? 0);
        texts.SetLocaleData(LocaleDataKeys.ClubPriceCurrency, IsOwned ? Name : Offer?.billingCurrency);
    }
}

/// <summary>Has the server write down a club. A new one costs a ticket, which is bought if the player has none.</summary>
sealed class CreateClubProcess(ClubsService clubs, ClubTicket ticket, ShopService shop, SoftCurrencyShop server, Dispatcher dispatcher, IEventStreamDispatcher events)
{
    public Task Create(ClubDraft draft) => Run(async () =>
    {
        await clubs.PrepareCreate(draft);
        if (ticket.IsOwned) await server.ConsumeItem(ClubTicket.Name);
        else
        {
            var offer = ticket.Offer ?? throw new PurchaseException("Nobody sells tickets for clubs");
            var chips = dispatcher.AppState.outOfFundsConfig?.clubs.clubsCreation ?? new();
            if (!shop.HasFunds([offer], new(offer.price, "ClubsCreate") { sections = chips.bestFitSections, packages = chips.packages })) return new ClubTicketTooDearAction();
            await shop.Pay([offer], consume: true);
        }
        await clubs.UpdateClubsRequest();
        // Somebody may have been faster with the name. Then the player still has the ticket.
        return clubs.IsOwnUserFounder && clubs.membership!.clubInfo!.name == draft.name.Trim()
            ? new CreateEditClubConfirmSuccessAction() : throw new PurchaseException("There is no such club");
    });

    public Task Edit(string clubId, ClubDraft draft) => Run(async () =>
    {
        await clubs.Edit(clubId, draft);
        await clubs.UpdateClubsRequest();
        return new CreateEditClubConfirmSuccessAction();
    });

    async Task Run(Func<Task<Action>> change)
    {
        Action outcome;
        try { outcome = await change(); }
        catch (ClubsException error) { outcome = new CreateEditClubConfirmFailedAction(error.Message, error.Faults); }
        catch (PurchaseException error) { outcome = new CreateEditClubConfirmFailedAction(error.Message, []); }
        events.Enqueue(outcome);
    }
}

sealed class CreateClubSuccessCommand(Popup popup, IEventStreamDispatcher events) : ICommand<CreateEditClubConfirmSuccessAction>
{
    public void Execute(AppState state, CreateEditClubConfirmSuccessAction action)
    {
        popup.Close();
        events.Enqueue(new CreateEditClubPopupClosedAction());
    }
}

/// <summary>Words that nobody wants to read are marked, and the player can write others. After anything else he can try again with what he has written.</summary>
sealed class CreateClubFailedCommand(CreateClubView view, ClubTicket ticket, IEventStreamDispatcher events) : ICommand<CreateEditClubConfirmFailedAction>
{
    public void Execute(AppState state, CreateEditClubConfirmFailedAction action)
    {
        view.SetBusy(false);
        if (action.errorMessage != ClubsResultCode.ErrorBlockedWordIdentified)
        {
            ticket.TellPrice();
            events.Enqueue(new ShowGenericErrorAction(state.clubsSceneData.clubsPopupMode == ClubsPopupMode.Create ? AppError.CreateClubFailed : AppError.EditClubFailed));
            return;
        }
        foreach (var (status, words) in action.additionalErrorInfos)
            if (status is ClubsResultCode.NameContainsBadWord or ClubsResultCode.NameNotUnique) view.Name.ShowError(status, words);
            else if (status == ClubsResultCode.DescriptionContainsBadWord) view.Description.ShowError(status, words);
    }
}

/// <summary>With more chips he can confirm once more.</summary>
sealed class TicketTooDearCommand(CreateClubView view) : ICommand<ClubTicketTooDearAction>
{
    public void Execute(AppState state, ClubTicketTooDearAction action) => view.SetBusy(false);
}

/// <summary>Nobody leaves while a ticket is being paid.</summary>
sealed class CreateClubBackCommand(CreateClubView view, Popup popup) : ICommand<BackButtonAction>
{
    public void Execute(AppState state, BackButtonAction action)
    {
        if (state.online && !view.IsBusy) popup.Close();
    }
}
