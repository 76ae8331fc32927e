using System.Text.Json.Nodes;

namespace GinRummy.Server;

partial record Settings
{
    /// <summary>See assets/server/adverts.json.</summary>
    public required AdvertSettings Adverts { get; init; }
}

/// <param name="AreOn">If false, players see no adverts and are offered no videos.</param>
/// <param name="Pause">How many minutes pass without adverts after one that brings the player nothing.</param>
/// <param name="Interstitials">Where interstitials are shown, in the client's own format.</param>
/// <param name="Videos">Which videos pay which bonuses, in the client's own format.</param>
sealed record AdvertSettings(bool AreOn, double Pause, JsonObject Interstitials, JsonObject Videos);

partial class Player
{
    /// <summary>Whether adverts may be chosen for the player. Null: nobody has asked yet.</summary>
    public bool? HasAdvertConsent { get; set; }

    /// <summary>No advert before this time, in Unix seconds.</summary>
    public long NextAdvert { get; set; }
}

partial class Me
{
    public object Advertisement => visit.DescribeAdverts();
}

static class AdvertBlock
{
    public static object DescribeAdverts(this Visit visit)
    {
        var (player, settings) = (visit.Player, visit.World.Settings.Adverts);
        player.NextAdvert = visit.World.AtMost(player.NextAdvert, TimeSpan.FromMinutes(settings.Pause));
        if (!settings.AreOn) return new { Personalized = "", Interstitials = (object?)null, Video = (object?)null };
        return new
        {
            Personalized = player.HasAdvertConsent switch { true => "TRUE", false => "FALSE", _ => "PENDING" },
            Interstitials = HasNone(player, settings) ? null : new { CooldownUntilTs = player.NextAdvert, Config = settings.Interstitials },
            Video = new { Config = settings.Videos },
        };
    }

    /// <summary>Whether the player has an item that turns adverts off.</summary>
    static bool HasNone(Player player, AdvertSettings settings) =>
        settings.Interstitials["adsBlockItems"]?.AsArray().Any(item => player.Has((string)item!) > 0) == true;
}

partial class Mutation
{
    /// <summary>The player has seen an advert, and isn't shown another for a while.</summary>
    [Asked]
    public object AdsUpdateDisplayed()
    {
        visit.Player.NextAdvert = visit.World.In(TimeSpan.FromMinutes(visit.World.Settings.Adverts.Pause));
        return visit.DescribeAdverts();
    }

    [Asked]
    public bool AdsUpdatePersonalized(bool accepted)
    {
        visit.Player.HasAdvertConsent = accepted;
        return true;
    }

    /// <summary>The campaign that brought the player here. Everybody sees the same adverts, so it changes nothing.</summary>
    [Asked]
    public bool AdsUpdateFromId(string fromId) => !string.IsNullOrWhiteSpace(fromId);
}
