namespace GinRummy.Game;

/// <summary>
/// Takes the actions out of the queue, one after the other, and holds the state they change. Each goes through the tables of the
/// application, then of the open popups from the newest down, then of the scene.
/// </summary>
sealed class Dispatcher(EventStream events, Lazy<IPopupService> popupService, Stage stage)
{
    readonly List<DispatcherConfig> popups = [];
    DispatcherConfig? app, scene;
    AppState state;

    /// <summary>A copy of the state.</summary>
    public AppState AppState => state;

    /// <summary>Handles the actions waiting in the queue, and from now on each new one as it arrives.</summary>
    public void Start()
    {
        try
        {
            while (events.Dequeue() is { } action) Process(action);
        }
        finally
        {
            events.Register(Start);
        }
    }

    public void SetAppConfig(DispatcherConfig config) => app = config;

    /// <summary>Switches to another scene's table. Before that, the old scene's table is told that the scene is leaving.</summary>
    public void SetSceneConfig(DispatcherConfig? config)
    {
        scene?.Enqueue(new SceneRemoveAction());
        scene = config;
        popups.Clear();
        scene?.Enqueue(new SceneReadyAction());
    }

    public void AddPopupConfig(DispatcherConfig config)
    {
        popups.Add(config);
        config.Enqueue(new OpenPopupAction());
        popupService.Value.PopupLoadingDone();
    }

    /// <summary>Removes a popup's table, after telling it that the popup is closing.</summary>
    public void RemovePopupConfig(DispatcherConfig config)
    {
        if (popups.Remove(config)) config.Enqueue(new ClosePopupAction());
    }

    void Process(Action action)
    {
        Log.Trace($"ProcessAction action: {action}");
        if (action.config is { } bound)
        {
            bound.Handle(action, ref state);
            return;
        }
        if (action is not IMayGoUnheard && !IsKnown(action)) Miss(action);
        var single = action is ISingleAction;
        if (app?.Handle(action, ref state) == true && single) return;
        // The back key never acts on anything below a popup, even if the popup ignores it or is still loading.
        if (action is BackButtonAction && popupService.Value.KeepBackKey()) return;
        var open = popups.ToArray();
        for (var i = open.Length - 1; i >= 0; i--)
        {
            var handled = open[i].Handle(action, ref state);
            if (single && (handled || action is BackButtonAction)) return;
        }
        scene?.Handle(action, ref state);
    }

    /// <summary>A button that does nothing is a fault. Other actions may be answers that have come too late.</summary>
    void Miss(Action action)
    {
        var text = $"Nothing on the screen handles {action}";
        if (stage.Pointer.IsClicking) stage.Complain(text);
        else Log.Info(text);
    }

    /// <summary>Before the first scene is there, everything counts as known.</summary>
    bool IsKnown(Action action) =>
        scene == null || scene.Knows(action) || app?.Knows(action) == true || popups.Exists(popup => popup.Knows(action));
}
