namespace GinRummy.Server;

/// <param name="Rewards">What a player gets for each friend who comes.</param>
/// <param name="Newcomer">A friend counts as new for so many matches.</param>
sealed record ReferralSettings(Goods[] Rewards, int Newcomer);

partial record SocialSettings
{
    public required ReferralSettings Referrals { get; init; }
}

partial class Player
{
    /// <summary>What the player has yet to collect for friends who came.</summary>
    public List<Goods> FriendRewards { get; set; } = [];

    /// <summary>By whose link the player came.</summary>
    public long? ReferredBy { get; set; }
}

partial class Me
{
    public object Referral => new { CollectableRewards = visit.Player.FriendRewards, Settings.Social.Referrals.Rewards, IsRewardBlocked = false };
}

partial class Mutation
{
    /// <summary>Credits the one whose link has brought the player here. That counts once, and only for somebody new.</summary>
    [Asked]
    public object RegisterReferral(string? invitationSenderUid)
    {
        var (player, settings) = (visit.Player, visit.World.Settings.Social.Referrals);
        if (visit.World.Players.Find(invitationSenderUid) is not { Computer: null, IsGone: false } friend || friend.Id == player.Id) return new { Status = "ERROR" };
        if (player.ReferredBy != null || player.MatchesPlayed >= settings.Newcomer || friend.ReferredBy == player.Id) return new { Status = "NOT_NEW" };
        player.ReferredBy = friend.Id;
        friend.FriendRewards.AddRange(settings.Rewards);
        return new { Status = "SUCCESS" };
    }

    /// <summary>The next one. None: the client has asked in vain.</summary>
    [Asked]
    public object? CollectReferralReward()
    {
        if (visit.Player.FriendRewards is not [var next, ..]) return null;
        visit.Player.FriendRewards.RemoveAt(0);
        return new { Status = "SUCCESS", GoodsUpdates = visit.World.Inventory.Grant(visit.Player, next) };
    }
}
