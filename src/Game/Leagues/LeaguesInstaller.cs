namespace GinRummy.Game;

static class LeaguesInstaller
{
    public static void Install(Bindings bindings) => bindings.Single<LeaguesBadge>();
}
