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

    /// <summary>What the next command that loads a scene will open.</summary>
    public string? nextScene;

    /// <summary>The scene that a link asked for while the game was starting.</summary>
    public string? deeplinkScene;

    /// <summary>The link of a notification that is still to be followed.</summary>
    public string? pushDeeplink;
}

/// <summary>
/// Changes the screen: one scene at a time, with a fade, and with a way back. A request that comes while another scene or a popup
/// is loading is dropped.
/// </summary>
sealed class SceneService(
    Stage stage,
    Dispatcher dispatcher,
    IEventStreamDispatcher events,
    ILifeCycleEventSource lifeCycle,
    NavigationHistory navigation,
    DateTimeProvider clock,
    Lazy<IPopupService> popups,
    Lazy<INetworkStatusService> network,
    Lazy<SceneTracing> tracing) : IInitializable, IDisposable
{
    static readonly string[] startupScenes =
        [SceneNames.Home, SceneNames.HomeOnboarding, SceneNames.PlayerProfileForcedUpdate, SceneNames.FacebookReauthenticate];

    /// <summary>The scenes that data may ask for by name.</summary>
    static readonly HashSet<string?> openByName =
    [
        SceneNames.SpecialEvent, SceneNames.Missions, SceneNames.PlayerProfile, SceneNames.CollectionsItems,
        SceneNames.PlayerProfileForcedUpdate, SceneNames.Shop, SceneNames.FacebookReauthenticate, SceneNames.Settings, SceneNames.Home,
        SceneNames.HomeOnboarding, SceneNames.CollectionsPreviousCollection, SceneNames.AppInbox, SceneNames.Leagues,
        SceneNames.TableSelection, SceneNames.CollectionsAlbums, SceneNames.DailyBonus, SceneNames.Result, SceneNames.PlayerMigration,
        SceneNames.Inventory, SceneNames.LeaguesOnboarding, SceneNames.Challenges, SceneNames.Social,
    ];

    readonly Stack<string> sceneHistory = new();
    readonly Dictionary<string, SceneLoad> preloaded = [];
    IDisposable? networkStatus;

    /// <summary>A scene is on its way until it stands; it may open popups a little earlier.</summary>
    bool inProgress, sceneInProgress;
    bool popupInProgress, retained;
    bool startup = true;
    Disturbance whileLoading, whileStarting;

    /// <summary>The scene that left and the one that comes, raised between the two; <see cref="RetainLoadingSceneProcess"/> holds the new one back.</summary>
    public Signal<string?, string> onSceneLoadIntermediateStep { get; } = new();

    /// <summary>Null before the first scene stands.</summary>
    public string? currentSceneName { get; private set; }

    public void Initialize() => lifeCycle.OnEnterBackgroundEvent.AddListener(WentToBackground);

    /// <summary>From here on the measured loading times tell whether the network was away meanwhile.</summary>
    public void OnAppStart() => networkStatus = network.Value.Status.Observe().Subscribe(status =>
    {
        if (!status.IsOnline) whileLoading.Offline = whileStarting.Offline = true;
    });

    public void Dispose() => networkStatus?.Dispose();

    void WentToBackground() => whileLoading.Background = whileStarting.Background = true;

    public void LoadBoot(bool addCurrentSceneToHistory) => LoadScene(SceneNames.Boot, addCurrentSceneToHistory);
    public void LoadHome(bool addCurrentSceneToHistory) => LoadScene(SceneNames.Home, addCurrentSceneToHistory);
    public void LoadHomeOnboarding(bool addCurrentSceneToHistory) => LoadScene(SceneNames.HomeOnboarding, addCurrentSceneToHistory);
    public void LoadTableSelection(bool addCurrentSceneToHistory) => LoadScene(SceneNames.TableSelection, addCurrentSceneToHistory);
    public void LoadTableSelectionOnboarding() => LoadScene(SceneNames.TableSelectionOnboarding, false);
    public void LoadMatching(bool addCurrentSceneToHistory) => LoadScene(SceneNames.Matchmaking, addCurrentSceneToHistory);
    public void LoadTest(bool addCurrentSceneToHistory) => LoadScene(SceneNames.Test, addCurrentSceneToHistory);
    public void LoadIngame(int tier, bool addCurrentSceneToHistory) => LoadScene(SceneNames.GetGameplayScene(tier), addCurrentSceneToHistory);
    public void LoadTutorial(bool addCurrentSceneToHistory) => LoadScene(SceneNames.Tutorial, addCurrentSceneToHistory);
    public void LoadResult(bool addCurrentSceneToHistory) => LoadScene(SceneNames.Result, addCurrentSceneToHistory);
    public void LoadResultOnboarding(bool addCurrentSceneToHistory) => LoadScene(SceneNames.ResultOnboarding, addCurrentSceneToHistory);
    public void LoadLeagues(bool addCurrentSceneToHistory) => LoadScene(SceneNames.Leagues, addCurrentSceneToHistory);
    public void LoadLeaguesOnboarding(bool addCurrentSceneToHistory) => LoadScene(SceneNames.LeaguesOnboarding, addCurrentSceneToHistory);
    public void LoadMissions(bool addCurrentSceneToHistory) => LoadScene(SceneNames.Missions, addCurrentSceneToHistory);
    public void LoadShop(bool addCurrentSceneToHistory) => LoadScene(SceneNames.Shop, addCurrentSceneToHistory);
    public void LoadInventory(bool addCurrentSceneToHistory) => LoadScene(SceneNames.Inventory, addCurrentSceneToHistory);
    public void LoadSocial(bool addCurrentSceneToHistory) => LoadScene(SceneNames.Social, addCurrentSceneToHistory);
    public void LoadPlayerProfile(bool addCurrentSceneToHistory) => LoadScene(SceneNames.PlayerProfile, addCurrentSceneToHistory);
    public void LoadFacebookLoading(bool addCurrentSceneToHistory) => LoadScene(SceneNames.FacebookLogin, addCurrentSceneToHistory);
    public void LoadBoosterOnboarding(bool addCurrentSceneToHistory) => LoadScene(SceneNames.BoosterOnboarding, addCurrentSceneToHistory);
    public void LoadFacebookReauthenticateScene(bool addCurrentSceneToHistory) => LoadScene(SceneNames.FacebookReauthenticate, addCurrentSceneToHistory);
    public void LoadPlayerProfileForcedUpdate(bool addCurrentSceneToHistory) => LoadScene(SceneNames.PlayerProfileForcedUpdate, addCurrentSceneToHistory);
    public void LoadChallenges(bool addCurrentSceneToHistory) => LoadScene(SceneNames.Challenges, addCurrentSceneToHistory);
    public void LoadPlayerMigration(bool addCurrentSceneToHistory) => LoadScene(SceneNames.PlayerMigration, addCurrentSceneToHistory);
    public void LoadAppInbox(bool addCurrentSceneToHistory) => LoadScene(SceneNames.AppInbox, addCurrentSceneToHistory);
    public void LoadSettings(bool addCurrentSceneToHistory) => LoadScene(SceneNames.Settings, addCurrentSceneToHistory);
    public void LoadSpecialEvent(bool addCurrentSceneToHistory) => LoadScene(SceneNames.SpecialEvent, addCurrentSceneToHistory);
    public void LoadDailyBonus(bool addCurrentSceneToHistory) => LoadScene(SceneNames.DailyBonus, addCurrentSceneToHistory);
    public void LoadClubs(bool addCurrentSceneToHistory) => LoadScene(SceneNames.Clubs, addCurrentSceneToHistory);
    public void LoadClubProfile(bool addCurrentSceneToHistory) => LoadScene(SceneNames.ClubProfile, addCurrentSceneToHistory);
    public void LoadCollectionsAlbums(bool addCurrentSceneToHistory) => LoadScene(SceneNames.CollectionsAlbums, addCurrentSceneToHistory);
    public void LoadCollectionsItems(bool addCurrentSceneToHistory) => LoadScene(SceneNames.CollectionsItems, addCurrentSceneToHistory);
    public void LoadPreviousCollection(bool addCurrentSceneToHistory) => LoadScene(SceneNames.CollectionsPreviousCollection, addCurrentSceneToHistory);

    /// <summary>For names that come from data: the boot's next scene, links, the return from a login.</summary>
    public void LoadSceneByName(string? scene, bool addCurrentSceneToHistory)
    {
        if (!openByName.Contains(scene)) throw new ArgumentException("scene not handled " + scene);
        LoadScene(scene, addCurrentSceneToHistory);
    }

    public void ReloadCurrentScene() => LoadScene(currentSceneName, false, force: true);

    /// <summary>Builds a scene and holds it back until it is shown.</summary>
    public void PreloadScene(string name)
    {
        if (stage.Scenes.Knows(name) && stage.Scenes[name] == null && !preloaded.ContainsKey(name))
            preloaded.Add(name, stage.Scenes.Load(name, held: true));
    }

    public void LoadScene(string? name, bool addToSceneHistory, bool force = false)
    {
        if (name != null && MayLoad(name)) LoadSceneAsync(name, addToSceneHistory && name != currentSceneName, force).Forget();
    }

    bool MayLoad(string name)
    {
        if (inProgress || IsInProgress())
        {
            EngineConsole.Info($"SceneService: {name} is dropped, another screen is loading");
            return false;
        }
        if (stage.Scenes.Knows(name)) return true;
        Log.Warn($"There is no scene {name}");
        return false;
    }

    async Task LoadSceneAsync(string name, bool addToSceneHistory, bool force)
    {
        lifeCycle.InGamePlay = SceneNames.IsGameplayScene(name);
        inProgress = sceneInProgress = true;
        whileLoading = default;
        var (startTime, before) = (clock.UtcNow, currentSceneName);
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
            if (before != null) await Fade(before, fadeIn: false);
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
            Fade(name, fadeIn: true).Forget();
            events.Enqueue(new UpdateCurrentSceneAction(name));
            scene.Find<Context>()?.Run();
        }
        catch
        {
            sceneInProgress = false;
            if (name != before) Return(before);
            throw;
        }
        finally
        {
            inProgress = false;
        }
        await UnloadOtherScenes();
        ReportLoadingTime(name, clock.UtcNow - startTime);
    }

    /// <summary>A scene that can't be shown leaves the player where he was, not in the dark.</summary>
    void Return(string? scene)
    {
        currentSceneName = scene;
        stage.Post(ReloadCurrentScene);
    }

    async Task<Scene> Show(string name)
    {
        await Unload(name);
        if (!preloaded.Remove(name, out var load) || load.IsDone) load = stage.Scenes.Load(name, held: true);
        while (load.Progress < 0.85f && !load.IsDone) await stage.NextFrame();
        // From here on the new scene may open popups.
        sceneInProgress = false;
        load.Release();
        return await load;
    }

    Task Fade(string scene, bool fadeIn) => stage.Scenes[scene]?.Find<SceneFader>()?.Fade(fadeIn) ?? Task.CompletedTask;

    Task Unload(string name) => stage.Scenes[name] is { } scene ? stage.Scenes.Unload(scene) : Task.CompletedTask;

    /// <summary>Open popups are their own service's business.</summary>
    async Task UnloadOtherScenes()
    {
        foreach (var scene in stage.Scenes.Loaded.ToArray())
            if (scene != stage.Ground && scene.Name != currentSceneName && !popups.Value.IsVisible(scene.Name)) await stage.Scenes.Unload(scene);
        GC.Collect(2, GCCollectionMode.Optimized, blocking: false);
    }

    void ReportLoadingTime(string name, TimeSpan time)
    {
        tracing.Value.SceneLoaded(name, time, whileLoading);
        if (!startup || !startupScenes.Contains(name)) return;
        startup = false;
        tracing.Value.Started(name, whileStarting);
    }

    /// <summary>To the scene one came from. The first one stays for good.</summary>
    public void Back()
    {
        while (sceneHistory.Count >= 2)
        {
            var scene = sceneHistory.Peek();
            if (scene != currentSceneName && !MayLoad(scene)) return;
            sceneHistory.Pop();
            if (scene == currentSceneName) continue;
            LoadScene(scene, false);
            return;
        }
    }

    /// <summary>Puts a scene on the way back that was never shown.</summary>
    public void AddToSceneStack(string name) => sceneHistory.Push(name);

    public bool IsShopActive() => stage.Scenes[SceneNames.Shop] != null;

    /// <summary>Whether a scene or a popup is on its way.</summary>
    public bool IsInProgress() => sceneInProgress || popupInProgress;

    /// <summary>A popup begins or ends to load.</summary>
    public void SetInProgress(bool flag) => popupInProgress = flag;

    public void RetainLoadingSceneProcess() => retained = true;
    public void ReleaseLoadingSceneProcess() => retained = false;
}
