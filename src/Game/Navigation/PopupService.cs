namespace GinRummy.Game;

/// <summary>
/// Opens popups on top of the scene and closes them, newest first. A popup takes no data with it: the caller stores what it shows
/// before. A request is dropped while that popup is visible, or while any screen is loading.
/// </summary>
interface IPopupService
{
    void Show(string name, bool blockBackground = true);

    /// <summary>Closes the newest popup.</summary>
    void Close();

    void CloseAll();
    bool IsVisible(string name);

    /// <summary>Forgets the open popups without closing them.</summary>
    void Clear();

    void PopupLoadingDone();

    /// <summary>Whether a loaded scene is a popup: open, loading, or on its way out.</summary>
    bool Owns(string scene);
}

sealed class PopupService(
    Stage stage,
    Dispatcher dispatcher,
    NavigationHistory navigation,
    SceneService scenes,
    UiBlockerService blocker,
    CanvasSnapshotService snapshots,
    DateTimeProvider clock,
    Lazy<SceneTracing> tracing) : IPopupService
{
    readonly List<Popup> visible = [];
    readonly Dictionary<string, Task> leaving = [];
    DateTime startTime;

    sealed record Popup(string Name, bool Blocks)
    {
        public Scene? Scene { get; set; }
        public bool IsClosed { get; set; }
    }

    public void Show(string name, bool blockBackground = true)
    {
        if (IsVisible(name) || scenes.IsInProgress()) return;
        if (!stage.Scenes.Knows(name))
        {
            Log.Warn($"There is no popup {name}");
            return;
        }
        scenes.SetInProgress(true);
        navigation.Add(name);
        var popup = new Popup(name, blockBackground);
        visible.Add(popup);
        if (blockBackground) blocker.Cover(stage.Scenes.Last);
        Load(popup).Forget();
    }

    async Task Load(Popup popup)
    {
        try
        {
            if (leaving.TryGetValue(popup.Name, out var unloading)) await unloading;
            startTime = clock.UtcNow;
            popup.Scene = await stage.Scenes.Load(popup.Name);
            if (popup.Blocks && !popup.IsClosed) snapshots.SnapshotSceneBefore(popup.Scene);
        }
        catch
        {
            Forget(popup);
            throw;
        }
        finally
        {
            scenes.SetInProgress(false);
        }
        if (popup.IsClosed) Remove(popup);
    }

    public void PopupLoadingDone()
    {
        if (visible.Count > 0) tracing.Value.PopupLoaded(visible[^1].Name, clock.UtcNow - startTime);
    }

    public void Close()
    {
        if (visible.Count > 0) Close(visible[^1]);
    }

    public void CloseAll()
    {
        while (visible.Count > 0) Close(visible[0]);
    }

    public bool IsVisible(string name) => visible.Exists(popup => popup.Name == name);
    public bool Owns(string scene) => IsVisible(scene) || leaving.ContainsKey(scene);
    public void Clear() => visible.Clear();

    void Close(Popup popup)
    {
        popup.IsClosed = true;
        Forget(popup);
        // A popup that is still loading is removed when it has come.
        if (popup.Scene != null) Remove(popup);
    }

    void Forget(Popup popup)
    {
        visible.Remove(popup);
        blocker.Cover(visible.FindLast(other => other.Blocks) is { } top ? Below(top) : null);
        navigation.Add(visible.Count > 0 ? visible[^1].Name : scenes.currentSceneName);
    }

    Scene? Below(Popup popup)
    {
        for (var i = 1; i < stage.Scenes.Loaded.Count; i++)
            if (stage.Scenes.Loaded[i] == popup.Scene) return stage.Scenes.Loaded[i - 1];
        return stage.Scenes.Last;
    }

    void Remove(Popup popup)
    {
        var scene = popup.Scene!;
        snapshots.RemoveSnapshotTriggeredForScene(scene);
        if (scene.Find<Context>()?.Container is { } container) dispatcher.RemovePopupConfig(container.Resolve<DispatcherConfig>());
        leaving[popup.Name] = Leave();

        async Task Leave()
        {
            await stage.Scenes.Unload(scene);
            leaving.Remove(popup.Name);
        }
    }
}
