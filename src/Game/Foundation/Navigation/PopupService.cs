namespace GinRummy.Game;

/// <summary>
/// Opens popups on top of the scene, and closes them. Popups take no parameters: the caller first stores the data that the popup will show.
/// Nothing happens if that popup is open already, or while a screen is loading.
/// </summary>
interface IPopupService
{
    void Show(string name, bool blockBackground = true);

    /// <summary>
    /// Opens a popup as soon as nothing else is loading, and no popup is open that has to stay in front. This is for things that the player
    /// must know.
    /// </summary>
    void ShowSurely(string name);

    /// <summary>
    /// Like <see cref="ShowSurely"/>, but waits until the player has closed the popup of that name, if it is already open. So two messages
    /// that come at the same moment are both read.
    /// </summary>
    /// <param name="content">Stores what the popup will show.</param>
    /// <param name="isNews">Whether the popup is still wanted after the other one.</param>
    void ShowInTurn(string name, Action content, Func<bool> isNews);

    /// <summary>Closes the popup of that name, if it is open. Those above it stay.</summary>
    void Close(string name);

    void CloseAll();
    bool IsVisible(string name);

    /// <summary>Whether any popup is open or loading.</summary>
    bool IsAnyVisible { get; }

    /// <summary>Raised when the last popup has been closed.</summary>
    Signal AllClosed { get; }

    void PopupLoadingDone();

    /// <summary>Whether a popup is still loading. If so, it gets the back key once it is open.</summary>
    bool KeepBackKey();
}

/// <summary>The popup to which a view, presenter or command belongs. Others may be open above it.</summary>
sealed class Popup(Scene scene, IPopupService popups)
{
    public bool IsOpen => !scene.IsLeaving;

    /// <summary>Whether the player sees another popup in front of this one.</summary>
    public bool IsCovered => scene.IsCovered;

    /// <summary>The player waits for an answer, or watches what it has brought. Until that is over, the back key does nothing.</summary>
    public bool IsBusy { get; set; }

    /// <summary>Does nothing once the popup is closing, so that a late answer can't close a new popup of the same name.</summary>
    public void Close()
    {
        if (!scene.IsLeaving) popups.Close(scene.Name);
    }
}

sealed class PopupService(
    Stage stage,
    Dispatcher dispatcher,
    IEventStreamDispatcher events,
    NavigationHistory navigation,
    SceneService scenes,
    UiBlockerService blocker,
    CanvasSnapshotService snapshots,
    Screens screens,
    SceneTracing tracing) : IPopupService
{
    readonly List<Entry> visible = [];
    Entry? loading;

    sealed class Entry(string name, bool blocks)
    {
        public string Name => name;
        public bool Blocks => blocks;

        /// <summary>Null until it is loaded.</summary>
        public Scene? Scene { get; set; }

        /// <summary>The back key was pressed while the popup was loading.</summary>
        public bool GotBackKey { get; set; }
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
        loading = new Entry(name, blockBackground);
        visible.Add(loading);
        Block();
        Load(loading).Forget();
    }

    public void ShowSurely(string name)
    {
        ShowAfterLoading().Forget();

        async Task ShowAfterLoading()
        {
            while (HasToWait) await stage.NextFrame();
            Show(name);
        }
    }

    public void ShowInTurn(string name, Action content, Func<bool> isNews)
    {
        ShowAfterOthers().Forget();

        async Task ShowAfterOthers()
        {
            var hasWaited = false;
            while (HasToWait || IsVisible(name))
            {
                hasWaited |= IsVisible(name);
                await stage.NextFrame();
            }
            if (hasWaited && !isNews()) return;
            events.Enqueue(content);
            Show(name);
        }
    }

    bool HasToWait => scenes.IsInProgress() || visible.Exists(popup => screens.Is(popup.Name, SceneKind.StaysInFront));

    async Task Load(Entry popup)
    {
        tracing.Begin(popup.Name);
        try
        {
            popup.Scene = await stage.Scenes.Load(popup.Name);
        }
        catch
        {
            Close(popup);
            throw;
        }
        finally
        {
            loading = null;
            scenes.SetInProgress(false);
        }
        if (!visible.Contains(popup))
        {
            Remove(popup.Scene);
            return;
        }
        if (popup.Blocks) snapshots.SnapshotSceneBefore(popup.Scene);
        stage.Dissolve();
        Block();
        if (popup.GotBackKey) events.Enqueue(new BackButtonAction());
    }

    public void PopupLoadingDone()
    {
        if (loading != null) tracing.PopupLoaded(loading.Name);
    }

    public bool KeepBackKey() => loading != null && (loading.GotBackKey = true);

    public void Close(string name)
    {
        if (visible.Find(popup => popup.Name == name) is { } popup) Close(popup);
    }

    public void CloseAll()
    {
        while (visible.Count > 0) Close(visible[0]);
    }

    public bool IsVisible(string name) => visible.Exists(popup => popup.Name == name);

    public bool IsAnyVisible => visible.Count > 0;
    public Signal AllClosed { get; } = new();

    /// <summary>A popup that is still loading is removed as soon as it is loaded.</summary>
    void Close(Entry popup)
    {
        visible.Remove(popup);
        if (popup.Scene != null) Remove(popup.Scene);
        Block();
        navigation.Add(visible.Count > 0 ? visible[^1].Name : scenes.currentSceneName);
        if (visible.Count == 0) AllClosed.Invoke();
    }

    void Remove(Scene scene)
    {
        snapshots.RemoveSnapshotTriggeredForScene(scene);
        stage.Scenes.Unload(scene);
        stage.Dissolve();
        if (scene.Find<Context>()?.Container is { } container) dispatcher.RemovePopupConfig(container.Resolve<DispatcherConfig>());
    }

    /// <summary>Blocks touches on everything below the newest popup that blocks its background.</summary>
    void Block()
    {
        var top = visible.FindLast(popup => popup.Blocks);
        blocker.Cover(top == null ? null : stage.Scenes.Loaded.TakeWhile(scene => scene != top.Scene).Last(scene => !scene.IsLeaving));
    }
}
