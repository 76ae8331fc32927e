using System.Text.Json.Nodes;

namespace GinRummy.Server;

/// <summary>What a signed-in player can ask.</summary>
sealed partial class Query(Visit visit) : Questionable
{
    public Me Me => new(visit);

    public JsonObject Configuration => visit.World.Configuration;

    /// <summary>The other services are reached like this one.</summary>
    public object Urls => new
    {
        Tracking = $"http://{visit.Host}{Routes.Tracking}",
        Lobby = $"ws://{visit.Host}{Routes.Lobby}",
        Media = $"http://{visit.Host}{Routes.Media}",
    };
}

/// <summary>What a signed-in player can change.</summary>
sealed partial class Mutation(Visit visit) : Questionable
{
    /// <summary>Who has deleted himself changes nothing more.</summary>
    public override bool IsOver => visit.Player.IsGone;
}

/// <summary>What anybody can ask.</summary>
sealed class PublicQuery(World world) : Questionable
{
    public double ServerUnixTime => world.Time.GetUtcNow().ToUnixTimeMilliseconds() / 1000.0;
}
