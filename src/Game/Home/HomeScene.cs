namespace GinRummy.Game;

sealed class HomeSceneViewInterface
{
    public HomeSceneViewInterface(SceneObject canvas)
    {
        canvas.Add<Image>("Night").Show(Look.Night).Object.Attach<WholeWindow>();
        canvas.AddPicture("Logo", 400, 245);
        canvas.AddTopBar();
        canvas.AddBottomBar();
    }
}

sealed class HomeSceneView;

sealed class HomeScenePresenter;

sealed class HomeSceneMapping : IMapping
{
    public void Map(DispatcherConfig config)
    {
        TopMenuBarMapping.BindMappings(config);
        BottomBarMapping.BindMappings(config);
    }
}

/// <summary>Where the player comes from and returns to between matches.</summary>
sealed class HomeSceneInstaller : SceneInstaller<HomeSceneMapping, HomeSceneViewInterface, HomeSceneView, HomeScenePresenter>
{
    protected override void Install(Bindings bindings)
    {
        TopMenuBarInstaller.Install(bindings);
        BottomBarInstaller.Install(bindings, "home");
    }
}

static class HomeInstaller
{
    public static void Install(Bindings bindings) => bindings.Screen<HomeSceneInstaller>(SceneNames.Home);
}
