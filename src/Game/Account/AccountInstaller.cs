namespace GinRummy.Game;

/// <summary>Keeps the player's document up to date, and deletes the account if the player wants that.</summary>
static class AccountInstaller
{
    public static void Install(Bindings bindings)
    {
        // The start of the game waits for the document, so its reader is prepared while the player is still being signed in.
        Json.Prepare<GraphQlReply<AllUserData>>().Forget();
        bindings.Transient<AddTemporaryUserFlagProcess>();
        bindings.Single<DeletePlayerAccountProcess>();
        bindings.Screen<AccountDeletionPopup>(PopupNames.AccountDeletion);
        bindings.Screen<AccountDeletedPopup>(PopupNames.AccountDeleted);
        bindings.Map(Map);
    }

    static void Map(DispatcherConfig app) => app
        .Add<UserDataReadyAction, UserDataReadyReducer, UserDataReadyCommand>()
        .AddCommand<NotificationServiceLongOutageAction, UpdateUserDataCommand>()
        .AddCommand<OutOfStepAction, UpdateUserDataCommand>()
        .AddCommand<MissionTimerResetAction, UpdateUserDataCommand>()
        .AddCommand<SubscriptionExpiredAction, UpdateUserDataCommand>()
        .AddReducer<TemporaryUserFlagAddedAction, UpdateTemporaryUserFlagsReducer>();
}
