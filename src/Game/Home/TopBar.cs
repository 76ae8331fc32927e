namespace GinRummy.Game;

sealed record PlayerProfileAction : Action;

sealed record SettingsButtonClickedAction : Action;

sealed record OpenAppInboxSceneAction : Action;

/// <summary>The bar at the top of most screens: who the player is, what the player has, and the ways to the rest.</summary>
sealed class TopMenuBarViewInterface : Component
{
    public const float Height = 76;

    public AvatarViewInterface avatarViewInterface = null!;
    public Button playerProfileButton = null!, backButton = null!, appInboxButton = null!, settingsButton = null!;
    public Counter softCurrencyBox = null!, hardCurrencyBox = null!;
    public Badge appInboxNotificationObject = null!;

    protected override void Created()
    {
        // Wider than the canvas, since a window can be.
        Object.Add<Image>("Bar").Show(Look.Bar).Along(Edge.Top, Height, margin: -1000).Object.Attach<TouchBlocker>();
        var bar = Object.Add("Items").Along(Edge.Top, Height);

        playerProfileButton = bar.Add<Button>("Profile").Size(58, 58).At(Corner.Left, 14);
        avatarViewInterface = new(playerProfileButton.Object, 58);
        avatarViewInterface.levelTextLabel.SetText("topBar.level");
        backButton = bar.AddIconButton("Back").At(Corner.Left, 14).Hidden();

        softCurrencyBox = bar.AddCounter("ChipsSingle").Size(154, 38).At(Corner.Left, 94);
        softCurrencyBox.Number.SetText("topBar.chips");
        hardCurrencyBox = bar.AddCounter("GemsSingle").Size(124, 38).At(Corner.Left, 262);
        hardCurrencyBox.Number.SetText("topBar.gems");

        settingsButton = bar.AddIconButton("Settings").Size(46, 46).At(Corner.Right, -14);
        appInboxButton = bar.AddIconButton("Inbox").Size(46, 46).At(Corner.Right, -70);
        appInboxNotificationObject = appInboxButton.Object.AddBadge();
    }
}

sealed class TopMenuBarView(TopMenuBarViewInterface widgets, Stage stage) : IInitializable
{
    public Signal currenyBoxClickedEvent { get; } = new();
    public Signal settingsButtonClickedEvent => widgets.settingsButton.Clicked;
    public Signal onPlayerProfileClickEvent => widgets.playerProfileButton.Clicked;
    public Signal onBackButtonEvent => widgets.backButton.Clicked;
    public Signal onAppInboxButtonClicked => widgets.appInboxButton.Clicked;

    public void Initialize()
    {
        // No door without a room behind it.
        widgets.settingsButton.Hidden(!stage.Scenes.Knows(SceneNames.Settings));
        widgets.appInboxButton.Hidden(!stage.Scenes.Knows(SceneNames.AppInbox));
        if (!stage.Scenes.Knows(SceneNames.Shop)) return;
        widgets.softCurrencyBox.WithPlus(currenyBoxClickedEvent.Invoke);
        widgets.hardCurrencyBox.WithPlus(currenyBoxClickedEvent.Invoke);
    }

    /// <summary>For screens that lie below another one.</summary>
    public void ShowBackButton()
    {
        widgets.backButton.Hidden(false);
        widgets.playerProfileButton.Hidden();
    }

    public Task SetAvatar(ProfileUrls urls, IAssetManager assets) => AvatarHelper.SetAvatar(urls, widgets.avatarViewInterface, assets);
    public void EnableXpBar() => widgets.avatarViewInterface.levelObject.Active = true;
    public void ShowUnreadMessages(int count) => widgets.appInboxNotificationObject.Show(count);
}

/// <summary>Fills the bar, and tells the game what was tapped.</summary>
sealed class TopMenuBarPresenter(
    TopMenuBarView view, IEventStreamDispatcher events, LocalizationService texts, AppInboxService inbox, InventoryService inventory, IAssetManager assets)
    : IInitializable
{
    public void Initialize()
    {
        view.currenyBoxClickedEvent.AddListener(() => events.Enqueue(new CurrencyBoxClickedAction()));
        view.settingsButtonClickedEvent.AddListener(() => events.Enqueue(new SettingsButtonClickedAction()));
        view.onPlayerProfileClickEvent.AddListener(() => events.Enqueue(new PlayerProfileAction()));
        view.onBackButtonEvent.AddListener(() => events.Enqueue(new BackButtonAction()));
        view.onAppInboxButtonClicked.AddListener(() => events.Enqueue(new OpenAppInboxSceneAction()));
    }

    public void Setup()
    {
        SetupInboxNotification();
        view.EnableXpBar();
        view.SetAvatar(AvatarHelper.GetProfileUrls(inventory), assets).Forget();
    }

    public void SetupInboxNotification()
    {
        var unread = inbox.GetUnreadMessages().Count;
        texts.SetLocaleData(LocaleDataKeys.AppInboxUnreadMessageCount, unread);
        view.ShowUnreadMessages(unread);
    }

    public void ShowBackButton() => view.ShowBackButton();
}

/// <summary>
/// Brings the bar to a screen: <see cref="AddTopBar"/> among its widgets, <see cref="Install"/> among its bindings, and
/// <see cref="TopMenuBarMapping.BindMappings"/> at the top of its mapping.
/// </summary>
static class TopMenuBarInstaller
{
    public static TopMenuBarViewInterface AddTopBar(this SceneObject canvas) => canvas.Add<TopMenuBarViewInterface>("Top bar").Fill();

    public static void Install(Bindings bindings)
    {
        bindings.Single(screen => screen.Resolve<Scene>().Find<TopMenuBarViewInterface>()!);
        bindings.Single<TopMenuBarView>();
        bindings.Single<TopMenuBarPresenter>();
    }
}

static class TopMenuBarMapping
{
    public static DispatcherConfig BindMappings(DispatcherConfig config) => config
        .AddCommand<SceneReadyAction, SetupTopMenuBarCommand>()
        .AddCommand<PlayerProfileAction, OpenPlayerProfileCommand>()
        .AddCommand<CurrencyBoxClickedAction, OpenShopSceneCommand>()
        .AddCommand<SettingsButtonClickedAction, OpenSettingsCommand>();
}

sealed class SetupTopMenuBarCommand(TopMenuBarPresenter bar) : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action) => bar.Setup();
}

sealed class OpenPlayerProfileCommand(SceneService scenes) : ICommand<PlayerProfileAction>
{
    public void Execute(AppState state, PlayerProfileAction action) => scenes.LoadPlayerProfile(true);
}

sealed class OpenShopSceneCommand(SceneService scenes) : ICommand<CurrencyBoxClickedAction>
{
    public void Execute(AppState state, CurrencyBoxClickedAction action) => scenes.LoadShop(true);
}

sealed class OpenSettingsCommand(SceneService scenes, ITrackingService tracking) : ICommand<SettingsButtonClickedAction>
{
    public void Execute(AppState state, SettingsButtonClickedAction action)
    {
        tracking.Track("Open_Settings", 1, new() { ["ingame_settings"] = false });
        scenes.LoadSettings(addCurrentSceneToHistory: state.currentScene != SceneNames.Challenges);
    }
}
