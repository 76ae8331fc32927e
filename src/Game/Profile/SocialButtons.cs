namespace GinRummy.Game;

/// <summary>What the player can do with another player.</summary>
enum ProfileSocialAction
{
    SendFriendRequest, CancelFriendRequest, AcceptFriendRequest, DeclineFriendRequest, RemoveFriend,
    InviteClub, CancelInviteClub, RemoveClubMember,
    BlockChallenge, AllowChallenge,
}

/// <summary>A button on another player's card was tapped.</summary>
sealed record ProfileSocialButtonInteractionAction(ProfileSocialAction action) : Action;

/// <param name="interactable">False: the button only tells how things are.</param>
sealed record ProfileButtonData(ProfileSocialAction action, string text, bool interactable = true);

/// <summary>Another player's relationship to this one, as of now.</summary>
/// <param name="buddyStatus">See <see cref="BuddyStatusType"/>.</param>
/// <param name="isBlocked">The player wants no challenges from them.</param>
/// <param name="club">Their relationship to the player's club.</param>
sealed record ProfileSocialStatus(string? buddyStatus, bool isBlocked, ClubProfileStatusData club)
{
    /// <summary>The server has been asked for this, and hasn't answered.</summary>
    public ProfileSocialAction? pending;

    /// <summary>The buttons for friendship, and then those for the club.</summary>
    public IEnumerable<ProfileButtonData> Buttons => [.. Friendship, .. Club];

    ProfileButtonData[] Friendship => buddyStatus switch
    {
        BuddyStatusType.NoRelation => [new(ProfileSocialAction.SendFriendRequest, "social.buddy.sendInvitation")],
        BuddyStatusType.InvitationSent => [new(ProfileSocialAction.CancelFriendRequest, "social.buddy.revokeInvitation")],
        BuddyStatusType.InvitationReceived =>
            [new(ProfileSocialAction.AcceptFriendRequest, "social.buddy.acceptInvitation"),
                new(ProfileSocialAction.DeclineFriendRequest, "social.buddy.rejectInvitation")],
        BuddyStatusType.Friend =>
        [
            new(ProfileSocialAction.RemoveFriend, "social.buddy.remove"),
            isBlocked ? new(ProfileSocialAction.AllowChallenge, "social.buddy.unblockChallenges")
                : new(ProfileSocialAction.BlockChallenge, "social.buddy.blockChallenges"),
        ],
        _ => [],
    };

    ProfileButtonData[] Club => club.status switch
    {
        ClubProfileStatus.ClubMemberUserIsFounder => [new(ProfileSocialAction.RemoveClubMember, "social.buddy.removeClubMember")],
        ClubProfileStatus.ClubMember => [new(ProfileSocialAction.InviteClub, "social.buddy.inviteClub.member", false)],
        ClubProfileStatus.ClubFull => [new(ProfileSocialAction.InviteClub, "social.buddy.inviteClub.full", false)],
        ClubProfileStatus.NotInvited => [new(ProfileSocialAction.InviteClub, "social.buddy.inviteClub")],
        ClubProfileStatus.InvitePending => [new(ProfileSocialAction.CancelInviteClub, "social.buddy.inviteClubCancel")],
        ClubProfileStatus.InvitePendingNoCancel => [new(ProfileSocialAction.CancelInviteClub, "social.buddy.inviteClubCancel", false)],
        ClubProfileStatus.Locked => [new(ProfileSocialAction.InviteClub, "social.buddy.inviteClubLocked", false)],
        ClubProfileStatus.NotFounder => [new(ProfileSocialAction.InviteClub, "social.buddy.inviteClub.notFounder", false)],
        _ => [],
    };
}

/// <summary>The buttons side by side on a card.</summary>
sealed class SocialButtonsRow : Component
{
    const float Height = 56, ClockHeight = 34;

    readonly (Button Button, Label Text)[] slots = new (Button, Label)[3];
    ProfileButtonData[] shown = [];
    Countdown invitation = null!;
    Line line = null!;

    public Signal<ProfileSocialAction> Clicked { get; } = new();

    protected override void Created()
    {
        line = Object.Attach(new Line { Direction = Axis.Horizontal, Gap = 8 });
        for (var i = 0; i < slots.Length; i++)
        {
            var index = i;
            var button = Object.AddButton("", ButtonKind.Quiet).OnClick(() => Clicked.Invoke(shown[index].action));
            button.Object.Attach(new FixedSize { Height = Height, Width = 10, Flexible = 1 });
            slots[i] = (button, button.Object.Named("Text")!.Get<Label>()!.Fill(8, 4, 8, 4));
        }
        invitation = Object.AddCountdown("social.buddy.inviteTimer").At(Corner.BottomRight);
        invitation.Object.Attach<FixedSize>().IgnoresGroup = true;
    }

    /// <summary>Below the buttons a clock may show how long an invitation to the club is valid.</summary>
    public static float HeightOf(ProfileSocialStatus status) => status.club.inviteExpireTs == null ? Height : Height + ClockHeight;

    public void Show(ProfileSocialStatus status)
    {
        line.Padding = new(0, 0, 0, HeightOf(status) - Height);
        var before = shown;
        shown = [.. status.Buttons];
        if (!before.SequenceEqual(shown)) Object.IgnoreTaps();
        for (var i = 0; i < slots.Length; i++)
        {
            var (button, text) = slots[i];
            button.Hidden(i >= shown.Length);
            if (i >= shown.Length) continue;
            text.SetText(shown[i].text);
            var kind = shown[i].action is ProfileSocialAction.SendFriendRequest or ProfileSocialAction.AcceptFriendRequest
                ? ButtonKind.Go : ButtonKind.Quiet;
            // Three of them have no room for large letters.
            text.Style = shown.Length < slots.Length ? kind.Letters : kind.Letters with { Size = Look.OnTab.Size };
            button.Face!.Get<Image>()!.Show(kind.Face);
            button.Object.Named("Foot")!.Get<Image>()!.Show(kind.Foot);
            button.Interactable = shown[i].interactable;
            button.SetBusy(status.pending == shown[i].action);
            button.Object.Interactable = status.pending == null;
        }
        invitation.Show(status.club.inviteExpireTs);
    }
}
