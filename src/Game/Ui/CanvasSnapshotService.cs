namespace GinRummy.Game;

/// <summary>Freezes the scene below a popup into a still picture for as long as the popup is open.</summary>
sealed class CanvasSnapshotService(Stage stage)
{
    readonly Dictionary<Scene, Scene> frozen = [];

    public void SnapshotSceneBefore(Scene popup)
    {
        for (var i = 1; i < stage.Scenes.Loaded.Count; i++)
            if (stage.Scenes.Loaded[i] == popup) (frozen[popup] = stage.Scenes.Loaded[i - 1]).IsFrozen = true;
    }

    public void RemoveSnapshotTriggeredForScene(Scene popup)
    {
        if (frozen.Remove(popup, out var below) && !frozen.ContainsValue(below)) below.IsFrozen = false;
    }
}
