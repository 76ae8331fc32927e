namespace GinRummy.Game;

static class SocialInstaller
{
    public static void Install(Bindings bindings) => bindings.Single<SocialBadge>();
}
