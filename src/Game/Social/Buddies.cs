using System.Text.Json.Serialization;

namespace GinRummy.Game;

sealed record BuddyInvitationLists
{
    /// <summary>One for each player, even if the server sends more.</summary>
    public List<BuddyInvitation> receivedInvitations { get; init => field = [.. value.DistinctBy(one => one.user.userId)]; } = [];
}

sealed record BuddyInvitation
{
    public const string Fields = $"validUntil user {{{BuddyUserProfile.StrangerFields}}}";

    public long validUntil;
    public BuddyUserProfile user = new();
}

/// <summary>What the game knows about another player.</summary>
record BuddyUserProfile
{
    public const string Fields = $$"""userId profile { {{ProfileResponseData.Fields}} }""";

    /// <summary>For players who may become friends.</summary>
    public const string StrangerFields = $$"""
        {{Fields}} buddyStatus xp {status {level} } publicInventory { {{PublicFace.Fields}} }
        """;

    /// <summary>For friends, who can be challenged when they are online.</summary>
    public const string FriendFields = $$"""
        {{Fields}} onlineStatus xp {status {level} } publicInventory { {{PublicInventory.MeetingFields}} }
        """;

    public string userId = "";

    /// <summary>"FRIEND", "INVITATION_SENT", "INVITATION_RECEIVED", "NO_RELATION" or "ERROR".</summary>
    public string? buddyStatus;

    /// <summary>"ONLINE", "IN_GAME" or "OFFLINE".</summary>
    public string? onlineStatus;

    public PublicXp? xp;
    public ProfileResponseData? profile;
    public PublicInventory? publicInventory;

    /// <summary>A new friend. The game works this out itself.</summary>
    [JsonIgnore]
    public bool isNew;

    public ProfileUrls Pictures => AvatarHelper.GetPublicProfile(publicInventory, profile?.avatarURL);
}

sealed record PublicXp(PublicXpStatus? status = null);

sealed record PublicXpStatus(long level = 0, long total = 0);

sealed record SocialConfig
{
    public const int DefaultBatchSize = 99;

    /// <summary>How many friends are requested at a time.</summary>
    public int friendRequestBatchSize;
}

/// <summary>Somebody wants to be the player's friend.</summary>
sealed record BuddyInvitationReceivedAction(string? userId) : Action;

/// <summary>Somebody has become the player's friend.</summary>
sealed record BuddyInvitationAcceptedAction(string? userId) : Action;

/// <summary>Friends have come online or gone offline.</summary>
/// <param name="updatedUsers">The new status of each user: "ONLINE", "IN_GAME" or "OFFLINE".</param>
sealed record OnlineStatusUpdateReceivedAction(Dictionary<string, string?> updatedUsers) : Action, IMayGoUnheard;

partial record VelloranUserData
{
    [Asks($$"""receivedInvitations { {{BuddyInvitation.Fields}} }""")]
    public BuddyInvitationLists? buddyInvitations;
}

partial record VelloranConfiguration { public SocialConfig? social_config; }

partial record AppError { public static readonly AppError BuddyInvitationLimit = new() { Text = "error.buddyLimit" }; }

partial struct AppState
{
    public List<BuddyInvitation>? receivedInvitations;
    public int friendRequestBatchSize;
}
