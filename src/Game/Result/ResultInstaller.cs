namespace GinRummy.Game;

static class ResultInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<GameStatisticsService>();
        bindings.Single<ResultProgress>();
        bindings.Single<WayToLeagues>();
        bindings.Screen<ResultScene>(SceneNames.Result);
        bindings.Map(app => app
            .AddCommand<GameResultReadyAction, DescribeOutcomeCommand>()
            .AddCommand<ShowGenericErrorAction, DescribeOutcomeCommand>());
    }
}
