namespace GinRummy.Server;

/// <summary>A player as others may see it. Each feature adds its part in its own folder.</summary>
sealed partial class PublicProfile(Visit visit, Player player) : GraphQlObject
{
    public string UserId => player.UserId;

    public object Profile => new { player.Name, AvatarURL = visit.AddressOf(player.AvatarUrl) };

    public object Xp => new { Status = new { player.Level, Total = visit.World.Settings.TotalOf(player) } };

    public object PublicInventory => new
    {
        ActiveCardback = InUse("cardBack"),
        ActiveAvatar = InUse("avatarImg"),
        ActiveAvatarFrame = InUse("avatarFrame"),
        ActiveIngameBackground = InUse("ingameBg"),
    };

    OwnedItem? InUse(string type) =>
        visit.World.Catalogue.Of(type).FirstOrDefault(item => player.InUse.Contains(item.Name))?.OwnedBy(player);
}

partial class Query
{
    const int MaxUsers = 200;

    [Asked] public PublicProfile? User(string? userId) => visit.World.Players.Find(userId) is { } player ? new(visit, player) : null;

    [Asked]
    public IEnumerable<PublicProfile> Users(string[]? userIds) =>
        (userIds ?? []).Distinct().Take(MaxUsers).Select(User).OfType<PublicProfile>();
}
