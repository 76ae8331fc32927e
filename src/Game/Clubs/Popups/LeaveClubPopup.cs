namespace GinRummy.Game;

/// <summary>
/// Asks before somebody leaves a club: the player themselves, for good or for another club, or a member whom the founder removes. For
/// founders, there is a second question.
/// </summary>
sealed class LeaveClubPopup : PopupScreen<LeaveClubView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, ShowClubQuestionCommand>()
        .AddCommand<LeaveClubConfirmAction, LeaveClubConfirmCommand>()
        .Add<UpdateLeaveClubPopupDataAction, UpdateLeaveClubPopupDataReducer, ShowClubQuestionCommand>()
        .AddCommand<LeaveClubConfirmSuccessAction, ClosePopupCommand>()
        .AddCommand<JoinPublicClubSuccessAction, ClosePopupCommand>()
        .AddCommand<AcceptInviteSuccessAction, ClosePopupCommand>()
        .AddCommand<ClubMembershipChangedAction, EndClubQuestionCommand>()
        .AddCommand<ClubMembershipFailedAction, EndClubQuestionCommand>()
        .AddCommand<BackButtonAction, ClosePopupCommand>();
}

partial class PopupNames { public const string LeaveClub = "Popup_Clubs_LeaveClub"; }

/// <summary>What the player is asked.</summary>
enum ConfirmationPopupType
{
    FounderLeavesClub, FounderLeavesClubAsLastPlayer, FounderLeavesClubConfirm, MemberLeavesClub, RemoveMemberFromClub
}

/// <summary>What the player was about to do when they were asked.</summary>
enum ConfirmationPopupEntryType { LeaveCreate, Leave, LeaveAcceptInvite, LeaveJoinPublicClub, LeaveJoinRequest, KickMember }

/// <summary>Asks the player something about their club.</summary>
/// <param name="joinClubId">The club for which they would leave their own.</param>
/// <param name="userId">The member who would be removed.</param>
sealed record ShowConfirmationPopupAction(
    ConfirmationPopupEntryType confirmationPopupEntryType, ConfirmationPopupType confirmationPopupType, string? joinClubId = null,
    string? userId = null) : Action;

/// <summary>The founder wants to remove a member.</summary>
sealed record KickMemberClickedAction(string toBeRemovedMemberId) : Action;

/// <summary>The player has said yes.</summary>
/// <param name="question">What they were asked. By now, the state may hold another question.</param>
sealed record LeaveClubConfirmAction(ShowConfirmationPopupAction question) : Action;

/// <summary>The popup goes on to another question.</summary>
sealed record UpdateLeaveClubPopupDataAction(ShowConfirmationPopupAction question) : Action;

partial struct ClubsSceneData
{
    /// <summary>The current question, or the last one.</summary>
    public ShowConfirmationPopupAction? question;
}

sealed class LeaveClubView
{
    readonly SceneObject panel;
    readonly Label title, body;
    readonly Button cancel, confirm;
    readonly Popup popup;

    public LeaveClubView(SceneObject canvas, Popup popup, IEventStreamDispatcher events)
    {
        this.popup = popup;
        panel = canvas.AddDialog();
        title = panel.AddTitle("");
        body = panel.AddBody("");
        (cancel, confirm) = panel.AddChoice("", "", ButtonKind.Alert);
        cancel.OnClick(popup.Close);
        confirm.OnClick(() => events.Enqueue(new LeaveClubConfirmAction(Question!)));
    }

    /// <summary>What the player is being asked.</summary>
    public ShowConfirmationPopupAction? Question { get; private set; }

    public void Show(ShowConfirmationPopupAction question, LocalizationService texts)
    {
        Question = question;
        SetBusy(false);
        title.Text = texts.Say("clubs.confirmation.popup.title");
        body.Text = texts.Say("clubs.confirmation.popup.body");
        cancel.SetText("clubs.confirmation.popup.cancel");
        confirm.SetText("clubs.confirmation.popup.confirm");
    }

    public void AskAgain() => panel.AskAgain();

    /// <summary>The server has been told, so the popup stays open until it answers.</summary>
    public void SetBusy(bool busy = true)
    {
        popup.IsBusy = busy;
        confirm.SetBusy(busy);
        cancel.Interactable = !busy;
    }
}

sealed class AskAboutClubReducer : IReducer<ShowConfirmationPopupAction>, IReducer<KickMemberClickedAction>
{
    public AppState Reduce(AppState state, ShowConfirmationPopupAction action)
    {
        state.clubsSceneData.question = action;
        return state;
    }

    public AppState Reduce(AppState state, KickMemberClickedAction action) => Reduce(state, new ShowConfirmationPopupAction(
        ConfirmationPopupEntryType.KickMember, ConfirmationPopupType.RemoveMemberFromClub, userId: action.toBeRemovedMemberId));
}

sealed class ShowLeaveClubPopupCommand(IPopupService popups) : ICommand<Action>
{
    public void Execute(AppState state, Action action) => popups.ShowSurely(PopupNames.LeaveClub);
}

sealed class ShowClubQuestionCommand(LeaveClubView view, ClubsService clubs, LocalizationService texts) : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        var question = state.clubsSceneData.question!;
        texts.SetLocaleData(LocaleDataKeys.ClubQuestionEntry, $"{question.confirmationPopupEntryType}");
        texts.SetLocaleData(LocaleDataKeys.ClubQuestionType, $"{question.confirmationPopupType}");
        texts.SetLocaleData(LocaleDataKeys.ClubName, clubs.membership?.clubInfo!.name);
        texts.SetLocaleData(LocaleDataKeys.ClubCostsReward, clubs.HasEarnedReward);
        texts.SetLocaleData(LocaleDataKeys.ClubKickedUser, texts.NameOf(clubs.GetMember(question.userId)?.user?.profile?.name));
        view.Show(question, texts);
        if (action is UpdateLeaveClubPopupDataAction) view.AskAgain();
    }
}

partial class LocaleDataKeys
{
    public const string
        ClubQuestionEntry = "clubs.confirmation.popup.entry.type",
        ClubQuestionType = "clubs.confirmation.popup.type",
        ClubCostsReward = "clubs.confirmation.costsReward",
        ClubKickedUser = "club.kickedUser";
}

sealed class UpdateLeaveClubPopupDataReducer : IReducer<UpdateLeaveClubPopupDataAction>
{
    public AppState Reduce(AppState state, UpdateLeaveClubPopupDataAction action)
    {
        state.clubsSceneData.question = action.question;
        return state;
    }
}

sealed class LeaveClubConfirmCommand(LeaveClubView view, Popup popup, ClubMembershipProcess membership, IEventStreamDispatcher events)
    : ICommand<LeaveClubConfirmAction>
{
    public void Execute(AppState state, LeaveClubConfirmAction action)
    {
        var question = action.question;
        if (question.confirmationPopupType
            is ConfirmationPopupType.FounderLeavesClub or ConfirmationPopupType.FounderLeavesClubAsLastPlayer)
        {
            events.Enqueue(new UpdateLeaveClubPopupDataAction(
                question with { confirmationPopupType = ConfirmationPopupType.FounderLeavesClubConfirm }));
            return;
        }
        view.SetBusy();
        switch (question.confirmationPopupEntryType)
        {
            case ConfirmationPopupEntryType.LeaveCreate:
                popup.Close();
                events.Enqueue(new ShowCreateClubPopupAction(ClubsPopupMode.Create));
                break;
            case ConfirmationPopupEntryType.LeaveJoinPublicClub: membership.Join(question.joinClubId!); break;
            case ConfirmationPopupEntryType.LeaveJoinRequest: membership.AskToJoin(question.joinClubId!); break;
            case ConfirmationPopupEntryType.LeaveAcceptInvite: membership.AcceptInvite(question.joinClubId!); break;
            case ConfirmationPopupEntryType.KickMember: membership.Remove(question.userId!); break;
            case ConfirmationPopupEntryType.Leave: membership.Leave(); break;
        }
    }
}

/// <summary>Closes the popup if the answer is about the same player.</summary>
sealed class EndClubQuestionCommand(LeaveClubView view, Popup popup)
    : ICommand<ClubMembershipChangedAction>, ICommand<ClubMembershipFailedAction>
{
    public void Execute(AppState state, ClubMembershipChangedAction action) => End(action.userId);
    public void Execute(AppState state, ClubMembershipFailedAction action) => End(action.userId);

    void End(string? userId)
    {
        if (userId == view.Question?.userId) popup.Close();
    }
}
