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

    /// <summary>Where a notification leads, until the player has been taken there.</summary>
    public string? pushDeeplink;
}

/// <summary>
/// Leads the player from scene to scene, and back. Whoever is on the way to a scene goes on there: what is asked for meanwhile is dropped.
/// Popups hold up no scene, not even while they are loading: a new scene closes them all.
/// </summary>
sealed class SceneService(
    Stage stage,
    Dispatcher dispatcher,
    IEventStreamDispatcher events,
    ILifeCycleEventSource lifeCycle,
    NavigationHistory navigation,
    Screens screens,
    Lazy<IPopupService> popups,
    SceneTracing tracing)
{
    readonly Stack<string> sceneHistory = new();
    readonly Dictionary<string, SceneLoad> preloaded = [];

    /// <summary>Completes as soon as the scene that is opening is there, or can't be shown.</summary>
    Task opening = Task.CompletedTask;

    bool popupInProgress, retained;

    /// <summary>
    /// Raised between two scenes, with the names of the old and the new one. <see cref="RetainLoadingSceneProcess"/> can hold the new one
    /// back.
    /// </summary>
    public Signal<string?, string> onSceneLoadIntermediateStep { get; } = new();

    /// <summary>Null until the first scene is shown.</summary>
    public string? currentSceneName { get; private set; }

    /// <summary>The scene that the player wanted couldn't be shown, so the previous one opens again.</summary>
    public bool HasReturned { get; private set; }

    /// <param name="addToHistory">Whether going back from the new scene leads to the current one.</param>
    public void Open(string scene, bool addToHistory = true)
    {
        if (!MayLoad(scene)) return;
        if (scene == currentSceneName) ShowAgain(scene).Forget();
        else LoadSceneAsync(scene, addToHistory).Forget();
    }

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
        Open(scene!, addToHistory);
        return true;
    }

    public void ReloadCurrentScene()
    {
        if (currentSceneName != null && MayLoad(currentSceneName)) LoadSceneAsync(currentSceneName, addToSceneHistory: false).Forget();
    }

    /// <summary>Builds a scene and holds it back until it is shown.</summary>
    public void PreloadScene(string name)
    {
        if (stage.Scenes.Knows(name) && stage.Scenes[name] == null && !preloaded.ContainsKey(name))
            preloaded.Add(name, stage.Scenes.Load(name, held: true));
    }

    bool MayLoad(string name)
    {
        if (!opening.IsCompleted)
        {
            EngineConsole.Info($"SceneService: {name} isn't opened, because another scene is opening");
            return false;
        }
        if (stage.Scenes.Knows(name)) return true;
        Log.Warn($"There is no scene {name}");
        return false;
    }

    /// <summary>Whoever is there already closes what lies in front of the scene, and sees it again if it has gone dark.</summary>
    async Task ShowAgain(string name)
    {
        await (opening = CloseAllPopups(name));
        FaderOf(name)?.Fade(fadeIn: true).Forget();
    }

    /// <summary>Takes the player to a scene, and removes the old one as soon as it can't be seen any more.</summary>
    async Task LoadSceneAsync(string name, bool addToSceneHistory)
    {
        var before = currentSceneName;
        Task comesUp;
        tracing.Begin(name);
        try
        {
            opening = Change(before, name, addToSceneHistory);
            await opening;
            // From its first moment on, the new scene may open popups and lead on to other scenes.
            comesUp = FaderOf(name)?.Follow(FaderOf(before)) ?? Task.CompletedTask;
            events.Enqueue(new UpdateCurrentSceneAction(name));
            stage.Scenes[name]!.Find<Context>()?.Run();
            HasReturned = false;
        }
        catch
        {
            Recover(name, before);
            throw;
        }
        // The new scene can be used while it comes up, so that isn't part of its loading time.
        var shownAfter = tracing.TimeOf(name);
        await comesUp;
        var comingUp = tracing.TimeOf(name) - shownAfter;
        await UnloadOtherScenes();
        tracing.SceneLoaded(name, tracing.TimeOf(name) - comingUp);
    }

    /// <summary>Leaves the old scene and shows the new one, which may be the same.</summary>
    async Task Change(string? before, string name, bool addToSceneHistory)
    {
        lifeCycle.InGamePlay = screens.Is(name, SceneKind.GamePlay);
        if (before != null) stage.Scenes[before]?.IsLeft = true;
        await CloseAllPopups(name);
        dispatcher.SetSceneConfig(null);
        if (addToSceneHistory) sceneHistory.Push(before ?? stage.Scenes.Last.Name);
        // After a restart there is nothing to go back to.
        if (name == SceneNames.Boot) sceneHistory.Clear();
        var keepsBars = name != before && screens.Is(before, SceneKind.HasBars) && screens.Is(name, SceneKind.HasBars);
        // The loading screen isn't faded out: the player has waited long enough.
        if (before != SceneNames.Boot && FaderOf(before) is { } fader) await fader.Fade(fadeIn: false, keepsBars);
        if (name == before)
        {
            await Unload(name);
            currentSceneName = null;
            // Only what follows counts as loading.
            tracing.Begin(name);
        }
        onSceneLoadIntermediateStep.Invoke(currentSceneName, name);
        while (retained) await stage.NextFrame();
        currentSceneName = name;
        await Show(name);
    }

    async Task CloseAllPopups(string name)
    {
        await stage.NextFrame();
        popups.Value.CloseAll();
        navigation.Add(name);
        navigation.AddNonPopup(name);
    }

    async Task Show(string name)
    {
        await Unload(name);
        if (!preloaded.Remove(name, out var load) || load.IsDone) load = stage.Scenes.Load(name, held: true);
        while (load.Progress < 0.85f && !load.IsDone) await stage.NextFrame();
        load.Release();
        await load;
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

    SceneFader? FaderOf(string? name) => name == null ? null : stage.Scenes[name]?.Find<SceneFader>();

    Task Unload(string name) => stage.Scenes[name] is { } scene ? stage.Scenes.Unload(scene) : Task.CompletedTask;

    /// <summary>Unloads all scenes but the current one. Open popups are closed by their own service.</summary>
    async Task UnloadOtherScenes()
    {
        foreach (var scene in stage.Scenes.Loaded.ToArray())
            if (scene != stage.Ground && scene.Name != currentSceneName && !popups.Value.IsVisible(scene.Name))
                await stage.Scenes.Unload(scene);
        Memory.Tidy().Forget();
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
            Open(scene, addToHistory: false);
            return;
        }
    }

    /// <summary>Adds a scene to the history, although it was never shown.</summary>
    public void AddToSceneStack(string name) => sceneHistory.Push(name);

    /// <summary>Whether a scene or a popup is loading.</summary>
    public bool IsInProgress() => !opening.IsCompleted || popupInProgress;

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
