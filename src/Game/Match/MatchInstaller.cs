namespace GinRummy.Game;

static class MatchInstaller
{
    public static void Install(Bindings bindings) => bindings.Single<TablesService>();
}
