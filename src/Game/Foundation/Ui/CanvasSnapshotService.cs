namespace GinRummy.Game;

/// <summary>Shows a still picture of everything below the newest popup that requests it, for as long as that popup is open.</summary>
sealed class CanvasSnapshotService(Stage stage)
{
    readonly List<Scene> popups = [];

    public void SnapshotSceneBefore(Scene popup)
    {
        popups.Add(popup);
        Freeze(leaving: null);
    }

    public void RemoveSnapshotTriggeredForScene(Scene popup)
    {
        if (popups.Remove(popup)) Freeze(leaving: popup);
    }

    void Freeze(Scene? leaving)
    {
        var newest = stage.Scenes.Loaded.LastOrDefault(popups.Contains);
        var below = newest == null ? null
            : stage.Scenes.Loaded.TakeWhile(scene => scene != newest).LastOrDefault(scene => !scene.IsLeaving && scene != leaving);
        if (below is { IsFrozen: false }) below.Find<SceneFader>()?.Uncover();
        foreach (var scene in stage.Scenes.Loaded) scene.IsFrozen = scene == below;
    }
}
