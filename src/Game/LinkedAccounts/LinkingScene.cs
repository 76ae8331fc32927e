namespace GinRummy.Game;

/// <summary>
/// Links the account that the player has signed in to, and copies the name and the picture from there. If the account belongs to another
/// player, this player is asked first.
/// </summary>
sealed class LinkingScene : SceneScreen<LinkingView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<SceneReadyAction, ThirdPartyLoginReadyCommand>()
        .AddCommand<AccountNeedsOverwriteAction, AskForceAccountCommand>()
        .AddCommand<ConfirmForceAccountAction, ShowLinkingCommand>()
        .AddCommand<AccountThirdPartyConnectedAction, LoadLinkedAccountCommand>()
        .Add<ThirdPartyDataLoadingCompleteAction, LinkedAccountReducer, TakeOverLinkedAccountCommand>()
        .AddCommand<FacebookDataLoadingFailedAction, LoadLinkedAccountCommand>()
        .AddCommand<AccountThirdPartyConnectionFailedAction, ShowLinkingCommand>()
        .AddCommand<ProfileSavedAction, TakeOverLinkedAccountCommand>()
        .AddCommand<LinkingUnansweredAction, LeaveLinkingCommand>()
        .AddCommand<ThirdPartyVLConnectCanceledAction, LeaveLinkingCommand>()
        .AddCommand<ContinueClickedAction, LeaveLinkingCommand>()
        .AddCommand<SceneRemoveAction, LeaveLinkingCommand>();
}

/// <summary>The player has seen how the linking ended.</summary>
sealed record ContinueClickedAction : Action;

sealed class LinkingView
{
    readonly AvatarViewInterface face;
    readonly Label name, title, body;
    readonly Spinner spinner;
    readonly Button done, help;
    readonly LocalizationService texts;

    public LinkingView(SceneObject canvas, LocalizationService texts, IEventStreamDispatcher events)
    {
        this.texts = texts;
        canvas.AddBackdrop(Look.Night);
        var panel = canvas.Add("Content").Size(420, 560);
        panel.Add<Image>("Rays").Show(Festive.Rays).Size(460, 460).At(Corner.Top, 0, 90).Object.Opacity = 0.35f;
        face = panel.AddAvatar(180);
        face.Object.At(Corner.Top, 0, -40);
        name = panel.AddPlayersText("", Look.Heading).Size(400, 32).At(Corner.Top, 0, -232);
        name.Fit = new(SingleLine: true, Shrinks: true);
        title = panel.AddText("", Look.Title).Size(420, 44).At(Corner.Top, 0, -284);
        body = panel.AddText("", Look.Body).Size(400, 84).At(Corner.Top, 0, -336);
        title.Fit = body.Fit = new(Shrinks: true);
        spinner = panel.AddSpinner().At(Corner.Bottom, 0, 80);
        done = panel.AddButton("account.link.continue").Size(300, 64).At(Corner.Bottom, 0, 64)
            .OnClick(() => events.Enqueue(new ContinueClickedAction()));
        help = panel.AddButton("account.link.help", ButtonKind.Quiet).Size(300, 48).At(Corner.Bottom)
            .OnClick(() => events.Enqueue(new RequestHelpAction(tags: "facebook sync fail")));
    }

    public void Show(LinkingStep step)
    {
        texts.SetLocaleData(LocaleDataKeys.LinkingProgress,
            step switch { LinkingStep.Busy => "0", LinkingStep.Failed => "failed", _ => "complete" });
        title.SetText($"account.link.{step}.title");
        body.SetText($"account.link.{step}.body");
        spinner.Hidden(step != LinkingStep.Busy);
        done.Hidden(step == LinkingStep.Busy);
        help.Hidden(step != LinkingStep.Failed);
    }

    /// <summary>The player's picture pops up, since it may be a new one.</summary>
    public void ShowPlayer(string players, ProfileUrls urls, bool isNew)
    {
        name.Text = players;
        face.Show(urls);
        if (!isNew) return;
        face.Object.Scale = new(0.6f);
        face.Object.ScaleTo(1, 0.4f).Ease(Easing.OutBack);
        face.Object.PlaySound("reward");
    }
}

enum LinkingStep { Busy, Complete, Failed }

/// <summary>Asks the server once. If the scene is opened again, that has already happened.</summary>
sealed class ThirdPartyLoginReadyCommand(
    LinkingView view, ConnectFacebookAccountProcess connection, FacebookService facebook, LocalizationService texts,
    InventoryService inventory, IPopupService popups, IEventStreamDispatcher events) : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        Log.Warn($"connection state on fbLogin scene is {state.connectionProgressState}");
        events.Enqueue(new ClearNotificationsAction());
        texts.SetLocaleData(LocaleDataKeys.LinkedParty, state.connectingThirdPartyType switch
        {
            ThirdPartyConnectFlags.Facebook => "facebook",
            ThirdPartyConnectFlags.Apple => "apple",
            _ => "",
        });
        view.ShowPlayer(texts.NameOf(state.userProfile?.name), AvatarHelper.GetProfileUrls(inventory), isNew: false);
        view.Show(state.connectionProgressState switch
        {
            ThirdPartyConnectionState.Idle => LinkingStep.Complete,
            ThirdPartyConnectionState.NotAuthenticated => LinkingStep.Failed,
            _ => LinkingStep.Busy,
        });
        if (state.connectionProgressState == ThirdPartyConnectionState.Connecting)
            connection.Execute(state.LoginToLink(facebook), force: false).Forget();
        if (state.connectionProgressState == ThirdPartyConnectionState.NeedsOverwrite) popups.ShowSurely(PopupNames.ForceAccount);
        if (state.connectionProgressState == ThirdPartyConnectionState.Connected) events.Enqueue(new AccountThirdPartyConnectedAction());
    }
}

sealed class ShowLinkingCommand(LinkingView view) : ICommand<ConfirmForceAccountAction>, ICommand<AccountThirdPartyConnectionFailedAction>
{
    public void Execute(AppState state, ConfirmForceAccountAction action) => view.Show(LinkingStep.Busy);
    public void Execute(AppState state, AccountThirdPartyConnectionFailedAction action) => view.Show(LinkingStep.Failed);
}

sealed class LoadLinkedAccountCommand(LoadFacebookDataProcess account, IEventStreamDispatcher events)
    : ICommand<AccountThirdPartyConnectedAction>, ICommand<FacebookDataLoadingFailedAction>
{
    /// <summary>The account is linked, even if its name and picture couldn't be loaded.</summary>
    public void Execute(AppState state, FacebookDataLoadingFailedAction action) =>
        events.Enqueue(new ThirdPartyDataLoadingCompleteAction(avatarUrl: null, name: null));

    public void Execute(AppState state, AccountThirdPartyConnectedAction action)
    {
        if (state.connectingThirdPartyType == ThirdPartyConnectFlags.Facebook) account.Execute().Forget();
        else events.Enqueue(new ThirdPartyDataLoadingCompleteAction(state.userProfile?.avatarUrl, state.appleConnect.userName));
    }
}

/// <summary>The account's picture, if it has one, replaces the player's own.</summary>
sealed class LinkedAccountReducer : IReducer<ThirdPartyDataLoadingCompleteAction>
{
    public AppState Reduce(AppState state, ThirdPartyDataLoadingCompleteAction action)
    {
        var player = state.userProfile ??= new();
        if (string.IsNullOrEmpty(action.avatarUrl)) return state;
        player.avatarUrl = action.avatarUrl;
        if (state.connectingThirdPartyType == ThirdPartyConnectFlags.Facebook) state.facebook.avatarUrl = action.avatarUrl;
        return state;
    }
}

/// <summary>
/// Copies the account's picture and name. The name replaces the player's own only if the server wants them to have a new one.
/// </summary>
sealed class TakeOverLinkedAccountCommand(
    LinkingView view, InventoryService inventory, ActivateInventoryItemProcess activation, ProfileService profiles,
    LocalizationService texts, ITrackingService tracking, AdjustService attribution)
    : ICommand<ThirdPartyDataLoadingCompleteAction>, ICommand<ProfileSavedAction>
{
    public void Execute(AppState state, ThirdPartyDataLoadingCompleteAction action)
    {
        var isFacebook = state.connectingThirdPartyType == ThirdPartyConnectFlags.Facebook;
        var player = state.userProfile!;
        tracking.Track(isFacebook ? "Facebook_Connect" : "Apple_Connect", 1, isFacebook
            ? new() { ["entry_point"] = state.thirdPartyLoginEntryPoint, ["fb_user_id"] = state.facebook.userId }
            : new() { ["entry_point"] = state.thirdPartyLoginEntryPoint });
        if (isFacebook) attribution.TrackFacebookConnect();
        if (isFacebook && !string.IsNullOrEmpty(action.avatarUrl)) WearPicture(state);
        var takesName = player.shouldUpdateProfile && !string.IsNullOrWhiteSpace(action.name);
        profiles.SaveProfile((takesName ? action.name : player.name) ?? "", player.avatarUrl, isFacebookConnect: true).Forget();
        texts.ShowConnections(state);
        ShowPlayer(player, isNew: true);
        view.Show(LinkingStep.Complete);
    }

    public void Execute(AppState state, ProfileSavedAction action) => ShowPlayer(state.userProfile!, isNew: false);

    void ShowPlayer(UserProfile player, bool isNew) =>
        view.ShowPlayer(texts.NameOf(player.name), AvatarHelper.GetProfileUrls(inventory), isNew);

    void WearPicture(AppState state)
    {
        ProfileUtil.UpdateFacebookAvatarItemUrl(inventory, state);
        if (AvatarHelper.GetFacebookAvatarItem(inventory) is { } item)
            activation.Execute(item, inventory.GetActiveItem(item.type)).Forget();
    }
}

/// <summary>Back to where the player began, or home.</summary>
sealed class LeaveLinkingCommand(
    SceneService scenes, OnboardingService onboarding, UserMigrationService migration, LocalizationService texts, LeanplumService marketing,
    ITrackingService tracking)
    : ICommand<ThirdPartyVLConnectCanceledAction>, ICommand<LinkingUnansweredAction>, ICommand<ContinueClickedAction>,
        ICommand<SceneRemoveAction>
{
    public void Execute(AppState state, SceneRemoveAction action) => texts.SetLocaleData(LocaleDataKeys.LinkedParty, "");

    public void Execute(AppState state, LinkingUnansweredAction action) =>
        scenes.Open(state.nextScene ?? SceneNames.Home, addToHistory: false);

    public void Execute(AppState state, ThirdPartyVLConnectCanceledAction action)
    {
        texts.SetLocaleData(LocaleDataKeys.LinkingProgress, "canceled");
        tracking.TrackCancelledLink(state.connectingThirdPartyType, state.thirdPartyLoginEntryPoint);
        // Whoever has to have a name and a face still has none.
        scenes.Open(state.thirdPartyLoginEntryPoint == ThirdPartyConnectEntryPoint.ProfileForcedUpdate
            ? SceneNames.PlayerProfileForcedUpdate : state.nextScene ?? SceneNames.Home, addToHistory: false);
    }

    public void Execute(AppState state, ContinueClickedAction action)
    {
        onboarding.SetDone(OnboardingFlag.LoginDone);
        if (!migration.IsDue && state.nextScene != SceneNames.Settings
            && state.thirdPartyConnections.HasFlag(state.connectingThirdPartyType))
            marketing.Track(state.connectingThirdPartyType == ThirdPartyConnectFlags.Apple ? "Apple_Connected" : "Facebook_Connected");
        // If the account has brought back a player who has already moved, they are told so there. Their game is new, and has no scene to go
        // back to.
        var isMoving = migration.IsDue || state.thirdPartyLoginEntryPoint == ThirdPartyConnectEntryPoint.Migration;
        scenes.Open(isMoving ? SceneNames.PlayerMigration : state.nextScene ?? SceneNames.Home, addToHistory: false);
    }
}
