namespace GinRummy.Server;

partial class Player
{
    /// <summary>What the player has yet to collect for friends who came.</summary>
    public List<Goods> FriendRewards { get; set; } = [];
}

partial class Me
{
    public object Referral => new { CollectableRewards = visit.Player.FriendRewards, Rewards = Array.Empty<Goods>(), IsRewardBlocked = false };
}

partial class Mutation
{
    /// <summary>The next one. None: the client has asked in vain.</summary>
    [Asked]
    public object? CollectReferralReward()
    {
        if (visit.Player.FriendRewards is not [var next, ..]) return null;
        visit.Player.FriendRewards.RemoveAt(0);
        return new { Status = "SUCCESS", GoodsUpdates = visit.World.Grant(visit.Player, next) };
    }
}
