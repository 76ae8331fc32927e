using System.Globalization;

namespace GinRummy.Server;

/// <summary>
/// The player that a device belongs to. Anybody who knows a device's id can sign in with it, so only its digest is kept, as the key.
/// </summary>
sealed class Device
{
    public long Player { get; set; }

    /// <summary>Somebody has already followed a friend's link on this device.</summary>
    public bool IsReferred { get; set; }
}

/// <summary>The number that the next guest gets.</summary>
sealed class GuestBook
{
    public long Next { get; set; } = 1;
}

/// <summary>All players, including computer players.</summary>
sealed class Players(World world)
{
    readonly Records records = world.Records;

    /// <summary>In no order. Between transactions keep ids, not players; see <see cref="Records"/>.</summary>
    public IEnumerable<Player> All => records.All<Player>();

    public Player? Find(long id) => Find(id.ToString(CultureInfo.InvariantCulture));

    public Player? Find(string? userId) => records.Find<Player>(userId);

    public Player? FindByDevice(string device) => FindByDigest(Tokens.Digest(device));

    public Player? FindByDigest(string? device) =>
        records.Find<Device>(device) is { } known && Find(known.Player) is { IsGone: false } player ? player : null;

    public Player Add(string device, Player guest)
    {
        var book = records.The<GuestBook>();
        while (Find(book.Next) != null) book.Next++;
        var player = Add(book.Next++, guest);
        player.Device = Tokens.Digest(device);
        GiveDevice(device, player.Id);
        return player;
    }

    public Player Add(long id, Player player)
    {
        player.Id = id;
        return records.Add(player.UserId, player);
    }

    /// <summary>The device that the player first came with.</summary>
    public Device? DeviceOf(Player player) => records.Find<Device>(player.Device);

    /// <summary>From now on the device belongs to that player.</summary>
    public void GiveDevice(string device, long player) =>
        (records.Find<Device>(Tokens.Digest(device)) ?? records.Add(Tokens.Digest(device), new Device())).Player = player;

    /// <summary>Guests start alike, but with different faces.</summary>
    public Player NewGuest()
    {
        var guest = world.Settings.Guest;
        var avatar = guest.Avatars[world.Random.Next(guest.Avatars.Length)];
        return new()
        {
            AvatarUrl = world.Catalogue.Find(avatar)!.ClientConfig["legacyAvatarUrl"],
            Items = new(guest.Items),
            InUse = [.. guest.InUse, avatar],
            OnboardingFlags = [.. guest.OnboardingFlags],
        };
    }

    /// <summary>
    /// Forgets everything that we know about the player. An empty player stays under the number, for whatever still refers to it.
    /// </summary>
    public void Delete(Player player)
    {
        foreach (var feature in world.Features) feature.Forget(player);
        player.IsGone = true;
        records.Remove<GivenAnswers>(player.UserId);
        records.Remove<Player>(player.UserId);
        var nobody = NewGuest();
        nobody.IsGone = true;
        Add(player.Id, nobody);
    }
}
