namespace GinRummy.Game;

static class ProfileInstaller
{
    public static void Install(Bindings bindings) => bindings.Single<ProfileService>();

    public static void Map(DispatcherConfig app) => app.AddCommand<UserDataReadyAction, FollowProfileAvatarCommand>();
}
