namespace GinRummy.Game;

/// <summary>Keeps touches from everything in and below one scene.</summary>
sealed class UiBlockerService(Stage stage)
{
    SceneObject? blocker;

    /// <summary>Blocks the topmost scene, unless another one is blocked already.</summary>
    public void Show()
    {
        if (blocker is not { IsDestroyed: false }) Cover(stage.Scenes.Last);
    }

    public void Remove() => Cover(null);

    /// <summary>Blocks this scene and no other.</summary>
    public void Cover(Scene? scene)
    {
        if (blocker is { IsDestroyed: false } && blocker.Scene == scene) return;
        blocker?.Destroy();
        blocker = scene?.Root("Canvas")?.Add<TouchBlocker>("Blocker").Object;
        if (blocker == null) return;
        blocker.Attach<WholeWindow>();
        blocker.Lift = int.MaxValue;
    }
}
