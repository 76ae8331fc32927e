namespace GinRummy.Game;

/// <summary>The player may want to end a friendship, and is asked first.</summary>
sealed record RemoveBuddyRequestedAction(BuddyUserProfile buddy) : Action;

/// <summary>The player may want to block a friend's challenges, and is asked first.</summary>
sealed record BlockChallengesPopupAction(BuddyUserProfile buddy) : Action;

/// <summary>Asks whether to end a friendship.</summary>
sealed class RemoveBuddyPopup : PopupScreen<BuddyQuestionView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, AskRemoveBuddyCommand>()
        .AddCommand<RemoveBuddyResponseAction, AskRemoveBuddyCommand>()
        .AddCommand<BackButtonAction, ClosePopupCommand>();
}

/// <summary>Asks whether to block a friend's challenges.</summary>
sealed class BlockChallengesPopup : PopupScreen<BuddyQuestionView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, AskBlockChallengesCommand>()
        .AddCommand<BlockChallengesResponseAction, AskBlockChallengesCommand>()
        .AddCommand<BackButtonAction, ClosePopupCommand>();
}

partial class PopupNames
{
    public const string RemoveBuddy = "Popup_Remove_Buddy", BlockChallenges = "Popup_Block_Challenges";
}

partial struct AppState
{
    /// <summary>The friend that a question is about.</summary>
    public BuddyUserProfile? buddyInQuestion;
}

/// <summary>Shows the friend and the question, and stays open until the server answers.</summary>
sealed class BuddyQuestionView
{
    readonly AvatarViewInterface face;
    readonly Label name, title, body;
    readonly Button cancel, confirm;
    readonly Popup popup;

    public BuddyQuestionView(SceneObject canvas, Popup popup)
    {
        this.popup = popup;
        var panel = canvas.AddDialog();
        face = panel.AddPlace(96).AddAvatar(96);
        name = panel.AddPlace(28).AddPlayersText("", Look.Heading).Fill();
        name.Fit = new(SingleLine: true, Shrinks: true);
        title = panel.AddTitle("");
        body = panel.AddBody("");
        (cancel, confirm) = panel.AddChoice("", "", ButtonKind.Alert);
        cancel.OnClick(popup.Close);
        panel.AddCloseButton().OnClick(popup.Close);
    }

    /// <param name="question">The prefix of its text keys.</param>
    public void Ask(string question, BuddyUserProfile buddy, string buddyName, System.Action confirmed)
    {
        face.Show(buddy.Pictures);
        name.Text = buddyName;
        title.SetText(question + ".title");
        body.SetText(question + ".body");
        cancel.SetText(question + ".cancel");
        confirm.SetText(question + ".confirm").OnClick(() =>
        {
            confirm.SetBusy();
            confirmed();
        });
    }

    /// <summary>Closes the popup when the server has agreed. If it has refused, the player can try again.</summary>
    public void End(bool isRefused)
    {
        if (isRefused) confirm.SetBusy(false);
        else popup.Close();
    }
}

sealed class BuddyInQuestionReducer : IReducer<RemoveBuddyRequestedAction>, IReducer<BlockChallengesPopupAction>
{
    public AppState Reduce(AppState state, RemoveBuddyRequestedAction action) => state with { buddyInQuestion = action.buddy };
    public AppState Reduce(AppState state, BlockChallengesPopupAction action) => state with { buddyInQuestion = action.buddy };
}

sealed class ShowBuddyQuestionCommand(IPopupService popups, ITrackingService tracking)
    : ICommand<RemoveBuddyRequestedAction>, ICommand<BlockChallengesPopupAction>
{
    public void Execute(AppState state, RemoveBuddyRequestedAction action) => popups.Show(PopupNames.RemoveBuddy);

    /// <summary>The statistics count the wish, and then the question that follows.</summary>
    public void Execute(AppState state, BlockChallengesPopupAction action)
    {
        tracking.Track("Open_Block_Challenges", 1, null);
        popups.Show(PopupNames.BlockChallenges);
    }
}

sealed class AskRemoveBuddyCommand(BuddyQuestionView view, LocalizationService texts, ITrackingService tracking,
    IEventStreamDispatcher events)
    : ICommand<OpenPopupAction>, ICommand<RemoveBuddyResponseAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        if (state.buddyInQuestion is not { } buddy) return;
        tracking.Track("Open_Remove_Friend", 1, null);
        view.Ask("friends.remove", buddy, texts.NameOf(buddy.profile?.name), () => events.Enqueue(new RemoveBuddyAction(buddy.userId)));
    }

    public void Execute(AppState state, RemoveBuddyResponseAction action)
    {
        if (action.userId == state.buddyInQuestion?.userId)
            view.End(action.BuddyStatus == null && action.responseCode != InvitationResultCode.NoAnswer);
    }
}

sealed class AskBlockChallengesCommand(BuddyQuestionView view, LocalizationService texts, ITrackingService tracking,
    IEventStreamDispatcher events)
    : ICommand<OpenPopupAction>, ICommand<BlockChallengesResponseAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        if (state.buddyInQuestion is not { } buddy) return;
        tracking.Track("Open_Block_Challenges", 1, null);
        view.Ask("friends.block", buddy, texts.NameOf(buddy.profile?.name), () => events.Enqueue(new BlockChallengesAction(buddy.userId)));
    }

    public void Execute(AppState state, BlockChallengesResponseAction action)
    {
        if (action.userId == state.buddyInQuestion?.userId) view.End(action.result == false);
    }
}
