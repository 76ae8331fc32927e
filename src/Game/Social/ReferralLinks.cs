namespace GinRummy.Game;

/// <summary>The player wants to bring friends along.</summary>
/// <param name="asksFirst">The wish comes from a link, so nothing is copied without asking.</param>
sealed record InviteFriendsAction(bool asksFirst = false) : Action;

/// <summary>The player's link has arrived, and can be sent to friends.</summary>
sealed record ReferralLinkReceivedAction(string link) : Action;

sealed record ReferralLinkRetrievalFailedAction(string error) : Action;

/// <summary>A link asks the game to share the player's own link.</summary>
sealed record ReferralShareDeeplinkAction : Action;

/// <summary>The player has followed a friend's link. The argument "userid" names the friend.</summary>
sealed record BefriendUserDeeplinkAction(Dictionary<string, string> arguments) : Action;

sealed class RetrieveReferralLinkProcess(RunTimeConfigService settings, IEventStreamDispatcher events)
{
    public void Execute(string? userId) => events.Enqueue(
        settings.CurrentConfig.referralHost is { Length: > 0 } host && !string.IsNullOrEmpty(userId)
        ? new ReferralLinkReceivedAction(WrappedLink.Make(host, $"action=referral&userid={userId}"))
        : new ReferralLinkRetrievalFailedAction("There is no page that links could lead to."));
}

/// <summary>
/// Shares the player's link. This system has no share dialog, so the message with the link is copied to the clipboard.
/// </summary>
sealed class ShareReferralLinkCommand(Stage stage, Toasts toasts, LocalizationService texts)
    : ICommand<ReferralLinkReceivedAction>, ICommand<ReferralLinkRetrievalFailedAction>
{
    public void Execute(AppState state, ReferralLinkReceivedAction action)
    {
        texts.SetLocaleData(LocaleDataKeys.ReferralLink, action.link);
        stage.Window.Clipboard = Label.Plain(texts.Say("share.referral.message"));
        toasts.Tell("invite.copied");
    }

    public void Execute(AppState state, ReferralLinkRetrievalFailedAction action)
    {
        Log.Warn($"The referral link couldn't be loaded: {action.error}");
        toasts.Tell("invite.failed");
    }
}

sealed class InviteFriendsCommand(IPopupService popups, RetrieveReferralLinkProcess link)
    : ICommand<InviteFriendsAction>, ICommand<ReferralShareDeeplinkAction>
{
    /// <summary>
    /// Opens the popup that shows the reward for bringing friends. If the server doesn't offer it, the link is shared at once.
    /// </summary>
    public void Execute(AppState state, InviteFriendsAction action)
    {
        if (action.asksFirst || Invitations.AreOffered(state)) popups.ShowSurely(PopupNames.InviteFriends);
        else link.Execute(state.userProfile?.serverUserId);
    }

    public void Execute(AppState state, ReferralShareDeeplinkAction action) => link.Execute(state.userProfile?.serverUserId);
}

/// <summary>Tells the server who invited the player.</summary>
sealed class BefriendUserDeeplinkCommand(Mutations mutations) : ICommand<BefriendUserDeeplinkAction>
{
    static readonly Mutation<Registered> Registration =
        "mutation($userId:String) {registerReferral(invitationSenderUid:$userId) {status }}";

    public void Execute(AppState state, BefriendUserDeeplinkAction action)
    {
        if (action.arguments.TryGetValue("userid", out var userId)) Register(userId).Forget();
    }

    async Task Register(string userId)
    {
        try { await mutations.Ask(Registration, new { userId }, name: "RegisterReferral"); }
        catch (ResponseException) { }
    }

    sealed record Registered(string? status);
}
