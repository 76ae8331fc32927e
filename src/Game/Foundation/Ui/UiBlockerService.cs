namespace GinRummy.Game;

/// <summary>Blocks touches on everything in and below one scene.</summary>
sealed class UiBlockerService
{
    SceneObject? blocker;

    /// <summary>Blocks this scene and no other; null for none.</summary>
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
