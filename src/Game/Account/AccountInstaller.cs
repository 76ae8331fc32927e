namespace GinRummy.Game;

/// <summary>The player's document, and who reads it first.</summary>
static class AccountInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<LoadUserDataProcess>();
        bindings.Transient<AddTemporaryUserFlagProcess>();
    }

    public static void Map(DispatcherConfig app) => app
        .AddReducer<UserDataReadyAction, UserDataReadyReducer>()
        .AddReducer<TemporaryUserFlagAddedAction, UpdateTemporaryUserFlagsReducer>();
}
