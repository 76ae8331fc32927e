namespace GinRummy.Game;

static class TopBarBindings
{
    /// <summary>Brings the bar at the top of most screens: who the player is, what the player has, and the ways to the rest.</summary>
    public static void AddTopBar(this Bindings bindings)
    {
        bindings.Single<TopMenuBarView>();
        bindings.Single<TopMenuBarPresenter>();
    }
}

/// <summary>Tells the game what was tapped.</summary>
sealed class TopMenuBarView
{
    public const float Height = 76;

    readonly AvatarViewInterface avatar;
    readonly Button playerProfileButton, backButton;
    readonly Badge unreadMessages;

    public TopMenuBarView(SceneObject canvas, IEventStreamDispatcher events)
    {
        var whole = canvas.Add("Top bar").Fill();
        // Wider than the canvas, since a window can be.
        whole.Add<Image>("Bar").Show(Look.Bar).Along(Edge.Top, Height, margin: -1000).Object.Attach<TouchBlocker>();
        var bar = whole.Add("Items").Along(Edge.Top, Height);

        playerProfileButton = bar.Add<Button>("Profile").Size(58, 58).At(Corner.Left, 14).OnClick(() => events.Enqueue(new PlayerProfileAction()));
        avatar = new(playerProfileButton.Object, 58);
        avatar.levelTextLabel.SetText("topBar.level");
        avatar.levelObject.Active = true;
        backButton = bar.AddIconButton("Back").At(Corner.Left, 14).Hidden().OnClick(() => events.Enqueue(new BackButtonAction()));

        Chips = AddCurrency("ChipsSingle", "topBar.chips", 154).At(Corner.Left, 94);
        Gems = AddCurrency("GemsSingle", "topBar.gems", 146).At(Corner.Left, 262);

        bar.AddIconButton("Settings").Size(46, 46).At(Corner.Right, -14).LeadsTo(SceneNames.Settings)
            .OnClick(() => events.Enqueue(new SettingsButtonClickedAction()));
        var inbox = bar.AddIconButton("Inbox").Size(46, 46).At(Corner.Right, -70).LeadsTo(SceneNames.AppInbox)
            .OnClick(() => events.Enqueue(new OpenAppInboxSceneAction()));
        unreadMessages = inbox.Object.AddBadge();

        Counter AddCurrency(string picture, string amount, float width)
        {
            var counter = bar.AddCounter(picture).Size(width, 38);
            counter.Number.SetText(amount);
            if (canvas.Stage.Scenes.Knows(SceneNames.Shop)) counter.WithPlus(() => events.Enqueue(new CurrencyBoxClickedAction()));
            return counter;
        }
    }

    /// <summary>Where what the player gets flies to.</summary>
    public Counter Chips { get; }
    public Counter Gems { get; }
    public Button Profile => playerProfileButton;

    /// <summary>For screens that lie below another one.</summary>
    public void ShowBackButton()
    {
        backButton.Hidden(false);
        playerProfileButton.Hidden();
    }

    public Task SetAvatar(ProfileUrls urls, IAssetManager assets) => AvatarHelper.SetAvatar(urls, avatar, assets);
    public void ShowUnreadMessages(int count) => unreadMessages.Show(count);
}

/// <summary>Fills the bar.</summary>
sealed class TopMenuBarPresenter(
    TopMenuBarView view, LocalizationService texts, AppInboxService inbox, InventoryService inventory, IAssetManager assets)
    : IScreenPart
{
    public void Map(DispatcherConfig config) => config
        .AddCommand<SceneReadyAction, SetupTopMenuBarCommand>()
        .AddCommand<AppInboxMessagesChangedAction, CountUnreadMessagesCommand>()
        .AddCommand<PlayerProfileAction, OpenPlayerProfileCommand>()
        .AddCommand<CurrencyBoxClickedAction, OpenShopSceneCommand>()
        .AddCommand<SettingsButtonClickedAction, OpenSettingsCommand>();

    public void Setup()
    {
        SetupInboxNotification();
        view.SetAvatar(AvatarHelper.GetProfileUrls(inventory), assets).Forget();
    }

    public void SetupInboxNotification()
    {
        var unread = inbox.GetUnreadMessages().Count;
        texts.SetLocaleData(LocaleDataKeys.AppInboxUnreadMessageCount, unread);
        view.ShowUnreadMessages(unread);
    }
}

sealed class SetupTopMenuBarCommand(TopMenuBarPresenter bar) : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action) => bar.Setup();
}

sealed class CountUnreadMessagesCommand(TopMenuBarPresenter bar) : ICommand<AppInboxMessagesChangedAction>
{
    public void Execute(AppState state, AppInboxMessagesChangedAction action) => bar.SetupInboxNotification();
}
