using R3;

namespace GinRummy.Game;

/// <summary>Asks twice whether the player really wants to delete the account, and then does it.</summary>
sealed class AccountDeletionPopup : PopupScreen<AccountDeletionView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<FirstDeleteConfirmationDoneAction, AccountDeletionCommand>()
        .AddCommand<SecondDeleteConfirmationDoneAction, AccountDeletionCommand>()
        .AddCommand<AccountDeletionAbortedAction, ClosePopupCommand>()
        .AddCommand<BackButtonAction, ClosePopupCommand>();
}

/// <summary>Says goodbye. From here the player can only start again, as a new player.</summary>
sealed class AccountDeletedPopup : PopupScreen<AccountDeletedView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<AccountDeletionSuccessConfirmedAction, StartAnewCommand>()
        .AddCommand<ClosePopupAction, RepeatFarewellCommand>();
}

partial class PopupNames
{
    public const string AccountDeletion = "Popup_Settings_AccountDeletion", AccountDeleted = "Popup_Settings_AccountDeletion_Confirmation";
}

sealed record FirstDeleteConfirmationDoneAction : Action;

sealed record SecondDeleteConfirmationDoneAction : Action;

sealed record AccountDeletionAbortedAction : Action;

sealed record AccountDeletionSuccessConfirmedAction : Action;

sealed class AccountDeletionView
{
    readonly SceneObject panel;
    readonly Button keep, delete, close;
    readonly Popup popup;
    readonly LocalizationService texts;
    bool isSecond;

    public AccountDeletionView(SceneObject canvas, Popup popup, LocalizationService texts, IEventStreamDispatcher events)
    {
        (this.popup, this.texts) = (popup, texts);
        texts.SetLocaleData(LocaleDataKeys.DeletionStep, "first");
        panel = canvas.AddDialog();
        panel.AddTitle("account.delete.title");
        panel.AddBody("account.delete.body");
        (keep, delete) = panel.AddChoice("account.delete.keep", "account.delete.yes", ButtonKind.Alert);
        keep.OnClick(() => events.Enqueue(new AccountDeletionAbortedAction()));
        delete.OnClick(() => events.Enqueue(isSecond ? new SecondDeleteConfirmationDoneAction() : new FirstDeleteConfirmationDoneAction()));
        close = panel.AddCloseButton().OnClick(() => events.Enqueue(new AccountDeletionAbortedAction()));
    }

    public void AskAgain()
    {
        isSecond = true;
        texts.SetLocaleData(LocaleDataKeys.DeletionStep, "second");
        panel.AskAgain();
    }

    /// <summary>The account is being deleted. That can't be cancelled, so the popup stays open.</summary>
    public void ShowBusy()
    {
        popup.IsBusy = true;
        delete.SetBusy();
        keep.Interactable = close.Object.Active = false;
    }
}

sealed class AccountDeletionCommand(AccountDeletionView view, Popup popup, DeletePlayerAccountProcess deletion)
    : ICommand<FirstDeleteConfirmationDoneAction>, ICommand<SecondDeleteConfirmationDoneAction>
{
    public void Execute(AppState state, FirstDeleteConfirmationDoneAction action) => view.AskAgain();

    public void Execute(AppState state, SecondDeleteConfirmationDoneAction action)
    {
        if (popup.IsBusy) return;
        view.ShowBusy();
        deletion.Execute(popup).Forget();
    }
}

/// <summary>
/// Deletes the player and everything that this device remembers about them. Once the server has deleted the player, a new game begins,
/// whatever else fails.
/// </summary>
sealed class DeletePlayerAccountProcess(
    ProfileService profiles, Mutations mutations, AnswerTimeout timeout, IAccountService accounts, ITokenService tokens,
    ILocalStorage storage, IPopupService popups, DeeplinkDispatcher links, ITrackingService tracking, NewGame next, Stage stage,
    IEventStreamDispatcher events)
{
    static readonly TimeSpan LongestSignIn = TimeSpan.FromSeconds(10);

    public async Task Execute(Popup question)
    {
        try { await timeout.For(mutations.Once("delete the account", Execute)); }
        finally { question.Close(); }
    }

    async Task Execute()
    {
        next.Waits = true;
        events.Enqueue(new ClearNotificationsAction());
        if (await Delete()) await Leave();
        else
        {
            next.Waits = false;
            events.Enqueue(new ShowGenericErrorAction(AppError.AccountNotDeleted));
        }
    }

    async Task Leave()
    {
        links.Close();
        // Otherwise the new player would be signed in with the linked account of the deleted one.
        storage.SetActiveThirdPartyToken(null);
        var isSignedIn = await SignInAnew();
        ForgetSettings();
        if (isSignedIn) Welcome();
        else next.Begin();
    }

    /// <summary>If the answer is late or lost, the player is gone if the server gives this device a new one.</summary>
    async Task<bool> Delete()
    {
        var player = accounts.UserId.Value;
        var successor = accounts.UserId.Observe().FirstAsync(id => id != player);
        try { await await Task.WhenAny(profiles.DeletePlayerAccount(), successor); }
        catch (ResponseException) { return false; }
        catch (OperationCanceledException) { }
        return true;
    }

    void Welcome()
    {
        tracking.Track("New_Account", 1, new() { ["created_after_account_deletion"] = true });
        popups.ShowSurely(PopupNames.AccountDeleted);
    }

    async Task<bool> SignInAnew()
    {
        try
        {
            await tokens.RefreshToken(forceAccountLinking: false).WaitAsync(LongestSignIn, stage.Time);
            return true;
        }
        catch (Exception error) when (error is RefreshTokenException or TimeoutException)
        {
            Log.Warn($"Can't sign in a new player yet: {error.Message}");
            return false;
        }
    }

    /// <summary>Forgets all settings except the choice of servers.</summary>
    void ForgetSettings()
    {
        var (world, address) = (storage.Get(WorldSettings.World), storage.Get(WorldSettings.Address));
        storage.Clear();
        storage.Set(WorldSettings.World, world);
        storage.Set(WorldSettings.Address, address);
    }
}

partial record AppError
{
    public static readonly AppError AccountNotDeleted = new() { Text = "error.notDeleted" };
}

partial class LocaleDataKeys { public const string DeletionStep = "accountDeletionPopup.confirmation.step"; }

sealed class AccountDeletedView
{
    public AccountDeletedView(SceneObject canvas, IEventStreamDispatcher events)
    {
        var panel = canvas.AddDialog();
        panel.AddTitle("account.deleted.title");
        panel.AddBody("account.deleted.body");
        panel.AddButton("account.deleted.button").OnClick(() => events.Enqueue(new AccountDeletionSuccessConfirmedAction()));
    }
}

sealed class StartAnewCommand(NewGame next) : ICommand<AccountDeletionSuccessConfirmedAction>
{
    public void Execute(AppState state, AccountDeletionSuccessConfirmedAction action) => next.Begin();
}

/// <summary>
/// The farewell is the only way on. If it is closed by a scene that opens by itself, such as a card table, it is shown again there.
/// </summary>
sealed class RepeatFarewellCommand(IPopupService popups) : ICommand<ClosePopupAction>
{
    public void Execute(AppState state, ClosePopupAction action) => popups.ShowSurely(PopupNames.AccountDeleted);
}
