namespace GinRummy.Game;

static class HomeInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Screen<HomeScene>(SceneNames.Home, SceneKind.OpensByName | SceneKind.EndsStart | SceneKind.HasBars);
        bindings.BottomBarItem("home", SceneNames.Home);
        bindings.Map(app => app.AddReducer<PushDeeplinkHandledAction, PushDeeplinkHandledReducer>());
    }
}

static class HomeBindings
{
    /// <summary>
    /// Adds a feature's reducers and commands that run while the player is at home. Map <see cref="UpdateHomeSceneCommand"/> to the actions
    /// that change what the feature shows there.
    /// </summary>
    public static void MapHome(this Bindings bindings, Action<DispatcherConfig> map) => bindings.Map<HomeScene>(map);
}
