namespace GinRummy.Server;

/// <param name="Rewards">What a player gets for each friend who comes and stays.</param>
/// <param name="Newcomer">For how many matches a friend counts as new.</param>
/// <param name="Matches">How many matches a friend has to finish before the reward comes.</param>
/// <param name="Most">For how many friends a player gets rewards.</param>
sealed record ReferralSettings(Goods[] Rewards, int Newcomer, int Matches, int Most);

partial record SocialSettings
{
    public required ReferralSettings Referrals { get; init; }
}

partial class Player
{
    /// <summary>What the player has yet to collect for friends who came.</summary>
    public List<Goods> FriendRewards { get; set; } = [];

    /// <summary>For how many friends the player was rewarded.</summary>
    public int FriendsRewarded { get; set; }

    /// <summary>The player whose link brought this player here.</summary>
    public long? ReferredBy { get; set; }

    /// <summary>Whether the friend whose link brought the player here has yet to be rewarded.</summary>
    public bool IsReferralOpen { get; set; }

    /// <summary>How many matches the player hasn't given up.</summary>
    public int MatchesFinished { get; set; }
}

/// <summary>Rewards players for friends who come by their links and stay for some matches.</summary>
sealed class Referrals(World world) : Feature
{
    readonly ReferralSettings settings = world.Settings.Social.Referrals;

    public override void MatchFinished(FinishedMatch match)
    {
        var player = match.Player;
        if (match.IsWon || match.Verdict.Scores.Max() >= world.Settings.Rules[match.Variant].TargetScore) player.MatchesFinished++;
        if (!player.IsReferralOpen || player.MatchesFinished < settings.Matches) return;
        player.IsReferralOpen = false;
        if (world.Players.Find(player.ReferredBy!.Value) is not { IsGone: false } friend || friend.FriendsRewarded >= settings.Most) return;
        friend.FriendsRewarded++;
        friend.FriendRewards.AddRange(settings.Rewards);
    }
}

partial class Me
{
    public object Referral => new
    {
        CollectableRewards = visit.Player.FriendRewards,
        Settings.Social.Referrals.Rewards,
        IsRewardBlocked = visit.Player.FriendsRewarded >= Settings.Social.Referrals.Most,
    };
}

partial class Mutation
{
    /// <summary>
    /// Remembers whose link brought the player here. It counts only for new players, and once for each device, whatever became of the
    /// player who came with it.
    /// </summary>
    [Asked]
    public object RegisterReferral(string? invitationSenderUid)
    {
        var (player, settings) = (visit.Player, visit.World.Settings.Social.Referrals);
        if (visit.World.Players.Find(invitationSenderUid) is not { Computer: null, IsGone: false } friend || friend.Id == player.Id)
            return new { Status = "ERROR" };
        var device = visit.World.Players.DeviceOf(player);
        var isNew = player.ReferredBy == null && player.MatchesPlayed < settings.Newcomer && friend.ReferredBy != player.Id;
        if (!isNew || device is not { IsReferred: false }) return new { Status = "NOT_NEW" };
        device.IsReferred = true;
        (player.ReferredBy, player.IsReferralOpen) = (friend.Id, true);
        return new { Status = "SUCCESS" };
    }

    /// <summary>Gives the next reward. Null: there is none.</summary>
    [Asked]
    public object? CollectReferralReward()
    {
        if (visit.Player.FriendRewards is not [var next, ..]) return null;
        visit.Player.FriendRewards.RemoveAt(0);
        return new { Status = "SUCCESS", GoodsUpdates = visit.World.Inventory.Grant(visit.Player, next) };
    }
}
