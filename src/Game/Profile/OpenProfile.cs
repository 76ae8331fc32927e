namespace GinRummy.Game;

partial class SceneNames
{
    public const string PlayerProfile = "PlayerProfile_achievements", PlayerProfileForcedUpdate = "PlayerProfileForcedUpdate";
}

partial class PopupNames { public const string OpponentProfile = "OpponentProfile_achievements"; }

/// <summary>The player wants to see their own profile.</summary>
sealed record PlayerProfileAction : Action;

/// <summary>The player wants to know more about another player. This opens the profile from wherever players are shown.</summary>
sealed record ShowProfileAction(string playerId) : Action;

partial struct AppState
{
    /// <summary>Whose profile is open, or was last.</summary>
    public string? playerIdForProfile;
}

/// <summary>The player's own face and level, on the top bar.</summary>
sealed class ProfileButton(InventoryService inventory, IEventStreamDispatcher events) : ITopBarItem
{
    AvatarViewInterface avatar = null!;

    public void Join(TopMenuBarView bar, DispatcherConfig screen)
    {
        var button = bar.Start.Add<Button>("Profile").Fill().WithFeedback().OnClick(() => events.Enqueue(new PlayerProfileAction()));
        avatar = new(button.Object, 58);
        avatar.levelTextLabel.SetText("topBar.level");
        avatar.levelObject.Active = true;
        screen.AddCommand<PlayerProfileAction, OpenPlayerProfileCommand>();
        // The player's frame may have been lent until now.
        screen.AddListener<UpdateInventoryAction>((_, _) => Update());
    }

    public void Update() => avatar.Show(AvatarHelper.GetProfileUrls(inventory));
}

sealed class OpenPlayerProfileCommand(SceneService scenes) : ICommand<PlayerProfileAction>
{
    public void Execute(AppState state, PlayerProfileAction action) => scenes.Open(SceneNames.PlayerProfile);
}

sealed class ShowProfileReducer : IReducer<ShowProfileAction>
{
    public AppState Reduce(AppState state, ShowProfileAction action) => state with { playerIdForProfile = action.playerId };
}

sealed class ShowProfileCommand(SceneService scenes, IPopupService popups) : ICommand<ShowProfileAction>
{
    public void Execute(AppState state, ShowProfileAction action)
    {
        if (action.playerId == state.userProfile?.serverUserId) scenes.Open(SceneNames.PlayerProfile);
        else popups.Show(PopupNames.OpponentProfile);
    }
}
