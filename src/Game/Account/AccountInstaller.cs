namespace GinRummy.Game;

/// <summary>The player's document.</summary>
static class AccountInstaller
{
    public static void Install(Bindings bindings)
    {
        // The start waits for the document, so its reader gets ready while the player is still being signed in.
        Json.Prepare<GraphQlReply<AllUserData>>().Forget();
        bindings.Single<LoadUserDataProcess>();
        bindings.Transient<AddTemporaryUserFlagProcess>();
        bindings.Map(Map);
    }

    static void Map(DispatcherConfig app) => app
        .Add<UserDataReadyAction, UserDataReadyReducer, UserDataReadyCommand>()
        .AddCommand<NotificationServiceLongOutageAction, UpdateUserDataCommand>()
        .AddReducer<TemporaryUserFlagAddedAction, UpdateTemporaryUserFlagsReducer>();
}
