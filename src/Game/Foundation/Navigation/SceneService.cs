using R3;

namespace GinRummy.Game;

/// <summary>The scene of that name is shown now.</summary>
sealed record UpdateCurrentSceneAction(string scene) : Action;

sealed class UpdateCurrentSceneReducer : IReducer<UpdateCurrentSceneAction>
{
    public AppState Reduce(AppState state, UpdateCurrentSceneAction action)
    {
        (state.previousScene, state.currentScene) = (state.currentScene, action.scene);
        return state;
    }
}

partial struct AppState
{
    public string? previousScene, currentScene;

    /// <summary>The game is still starting, so the player hasn't been able to choose anything yet.</summary>
    public readonly bool IsStarting => currentScene is null or SceneNames.Boot;

    /// <summary>The scene that will be opened by the next command that loads one.</summary>
    public string? nextScene;

    /// <summary>The scene that a link asked for while the game was starting.</summary>
    public string? deeplinkScene;

    /// <summary>The link of a notification that is still to be followed.</summary>
    public string? pushDeeplink;
}

/// <summary>
/// Switches between scenes, one at a time, with a fade and a history for going back. Whoever is on the way to a scene goes on there: what is
/// asked for meanwhile is dropped. Popups hold up no scene, not even while they are loading: a new scene closes them all.
/// </summary>
sealed class SceneService(
    Stage stage,
    Dispatcher dispatcher,
    IEventStreamDispatcher events,
    ILifeCycleEventSource lifeCycle,
    NavigationHistory navigation,
    Screens screens,
    DateTimeProvider clock,
    Lazy<IPopupService> popups,
    Lazy<INetworkStatusService> network,
    Lazy<SceneTracing> tracing) : IInitializable, IDisposable
{
    readonly Stack<string> sceneHistory = new();
    readonly Dictionary<string, SceneLoad> preloaded = [];
    IDisposable? networkStatus;

    bool sceneInProgress, popupInProgress, retained;
    bool startup = true;
    Disturbance whileLoading, whileStarting;

    /// <summary>
    /// Raised between two scenes, with the names of the old and the new one. <see cref="RetainLoadingSceneProcess"/> can hold the new one
    /// back.
    /// </summary>
    public Signal<string?, string> onSceneLoadIntermediateStep { get; } = new();

    /// <summary>Null until the first scene is shown.</summary>
    public string? currentSceneName { get; private set; }

    /// <summary>The scene that the player wanted couldn't be shown, so the previous one opens again.</summary>
    public bool HasReturned { get; private set; }

    public void Initialize() => lifeCycle.OnEnterBackgroundEvent.AddListener(WentToBackground);

    /// <summary>From now on, the measured loading times include whether the network was lost in the meantime.</summary>
    /// <param name="isTimed">Whether it is measured how long the program takes to start.</param>
    public void OnAppStart(bool isTimed)
    {
        startup = isTimed;
        networkStatus = network.Value.Status.Observe().Subscribe(status =>
        {
            if (!status.IsOnline) whileLoading.Offline = whileStarting.Offline = true;
        });
    }

    public void Dispose() => networkStatus?.Dispose();

    void WentToBackground() => whileLoading.Background = whileStarting.Background = true;

    /// <param name="addToHistory">Whether going back from the new scene leads to the current one.</param>
    public void Open(string scene, bool addToHistory = true) => Load(scene, addToHistory);

    /// <summary>
    /// Opens a scene whose name comes from data, such as a link. Returns false if there is no such scene, or it can't be opened this way.
    /// </summary>
    public bool OpenByName(string? scene, bool addToHistory = true)
    {
        if (!screens.Is(scene, SceneKind.OpensByName))
        {
            Log.Warn("scene not handled " + scene);
            return false;
        }
        Load(scene, addToHistory);
        return true;
    }

    public void ReloadCurrentScene() => Load(currentSceneName, addToHistory: false, force: true);

    /// <summary>Builds a scene and holds it back until it is shown.</summary>
    public void PreloadScene(string name)
    {
        if (stage.Scenes.Knows(name) && stage.Scenes[name] == null && !preloaded.ContainsKey(name))
            preloaded.Add(name, stage.Scenes.Load(name, held: true));
    }

    void Load(string? name, bool addToHistory, bool force = false)
    {
        if (name != null && MayLoad(name)) LoadSceneAsync(name, addToHistory && name != currentSceneName, force).Forget();
    }

    bool MayLoad(string name)
    {
        if (sceneInProgress)
        {
            EngineConsole.Info($"SceneService: {name} isn't opened, because another scene is opening");
            return false;
        }
        if (stage.Scenes.Knows(name)) return true;
        Log.Warn($"There is no scene {name}");
        return false;
    }

    async Task LoadSceneAsync(string name, bool addToSceneHistory, bool force)
    {
        lifeCycle.InGamePlay = screens.Is(name, SceneKind.GamePlay);
        sceneInProgress = true;
        whileLoading = default;
        var (startTime, before, comesUp) = (clock.UtcNow, currentSceneName, Task.CompletedTask);
        var keepsBars = name != before && screens.Is(before, SceneKind.HasBars) && screens.Is(name, SceneKind.HasBars);
        if ((name != before || force) && before != null) stage.Scenes[before]?.IsLeft = true;
        try
        {
            await stage.NextFrame();
            popups.Value.CloseAll();
            navigation.Add(name);
            navigation.AddNonPopup(name);
            if (name == before && !force)
            {
                sceneInProgress = false;
                Fade(name, fadeIn: true).Forget();
                return;
            }
            dispatcher.SetSceneConfig(null);
            if (addToSceneHistory) sceneHistory.Push(before ?? stage.Scenes.Last.Name);
            // After a restart there is nothing to go back to.
            if (name == SceneNames.Boot) sceneHistory.Clear();
            // The loading screen isn't faded out: the player has waited long enough.
            if (before != null && before != SceneNames.Boot) await Fade(before, fadeIn: false, keepsBars);
            if (name == before)
            {
                await Unload(name);
                currentSceneName = null;
                startTime = clock.UtcNow;
                whileLoading = default;
            }
            onSceneLoadIntermediateStep.Invoke(currentSceneName, name);
            while (retained) await stage.NextFrame();

            currentSceneName = name;
            var scene = await Show(name);
            // From its first moment on, the new scene may open popups and lead on to other scenes.
            sceneInProgress = false;
            if (before != null && stage.Scenes[before]?.Find<SceneFader>() is { LeadsOver: true })
                comesUp = scene.Find<SceneFader>()!.ComeUp();
            else if (keepsBars) comesUp = scene.Find<SceneFader>()!.TakeOver();
            else Fade(name, fadeIn: true).Forget();
            events.Enqueue(new UpdateCurrentSceneAction(name));
            scene.Find<Context>()?.Run();
            HasReturned = false;
        }
        catch
        {
            sceneInProgress = false;
            Recover(name, before);
            throw;
        }
        // The new scene can be used while it comes up, so that isn't part of its loading time.
        var shownAt = clock.UtcNow;
        await comesUp;
        startTime += clock.UtcNow - shownAt;
        await UnloadOtherScenes();
        ReportLoadingTime(name, clock.UtcNow - startTime);
    }

    /// <summary>
    /// If a scene can't be shown, the player stays where they were and is told so. If that isn't possible either, the game restarts.
    /// </summary>
    void Recover(string failed, string? before)
    {
        HasReturned = failed != before;
        var next = HasReturned ? before : SceneNames.Boot;
        if (next == null || next == failed) return;
        currentSceneName = next;
        ReloadCurrentScene();
        if (HasReturned)
            events.Enqueue(new ShowGenericErrorAction(next == SceneNames.Boot ? AppError.AppSetupError : AppError.GenericError));
    }

    async Task<Scene> Show(string name)
    {
        await Unload(name);
        if (!preloaded.Remove(name, out var load) || load.IsDone) load = stage.Scenes.Load(name, held: true);
        while (load.Progress < 0.85f && !load.IsDone) await stage.NextFrame();
        load.Release();
        return await load;
    }

    Task Fade(string scene, bool fadeIn, bool keepsBars = false) =>
        stage.Scenes[scene]?.Find<SceneFader>()?.Fade(fadeIn, keepsBars) ?? Task.CompletedTask;

    Task Unload(string name) => stage.Scenes[name] is { } scene ? stage.Scenes.Unload(scene) : Task.CompletedTask;

    /// <summary>Unloads all scenes but the current one. Open popups are closed by their own service.</summary>
    async Task UnloadOtherScenes()
    {
        foreach (var scene in stage.Scenes.Loaded.ToArray())
            if (scene != stage.Ground && scene.Name != currentSceneName && !popups.Value.IsVisible(scene.Name))
                await stage.Scenes.Unload(scene);
        Memory.Tidy().Forget();
    }

    void ReportLoadingTime(string name, TimeSpan time)
    {
        tracing.Value.SceneLoaded(name, time, whileLoading);
        if (!startup || !screens.Is(name, SceneKind.EndsStart)) return;
        startup = false;
        tracing.Value.Started(name, whileStarting);
    }

    /// <summary>The scene that going back leads to. Null on the first scene.</summary>
    public string? Previous => sceneHistory.Count < 2 ? null : sceneHistory.FirstOrDefault(scene => scene != currentSceneName);

    /// <summary>Opens the scene that the player came from. On the first scene this does nothing.</summary>
    public void Back()
    {
        while (sceneHistory.Count >= 2)
        {
            var scene = sceneHistory.Peek();
            if (scene != currentSceneName && !MayLoad(scene)) return;
            sceneHistory.Pop();
            if (scene == currentSceneName) continue;
            Load(scene, addToHistory: false);
            return;
        }
    }

    /// <summary>Adds a scene to the history, although it was never shown.</summary>
    public void AddToSceneStack(string name) => sceneHistory.Push(name);

    /// <summary>Whether a scene or a popup is loading.</summary>
    public bool IsInProgress() => sceneInProgress || popupInProgress;

    /// <summary>
    /// Ends as soon as nothing is loading. If several wait, and the first one opens a screen, the others go on waiting until that is there.
    /// </summary>
    public async Task UntilLoaded()
    {
        while (IsInProgress()) await stage.NextFrame();
    }

    /// <summary>Sets whether a popup is loading.</summary>
    public void SetInProgress(bool flag) => popupInProgress = flag;

    public void RetainLoadingSceneProcess() => retained = true;
    public void ReleaseLoadingSceneProcess() => retained = false;
}
