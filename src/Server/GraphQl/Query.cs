using System.Text.Json.Nodes;

namespace GinRummy.Server;

/// <summary>What a signed-in player can ask.</summary>
sealed partial class Query(Visit visit) : GraphQlObject
{
    public Me Me => new(visit);

    public JsonObject Configuration => visit.World.Configuration;

    /// <summary>Where the client finds our other services: at the address at which it reached this one.</summary>
    public object Urls => new
    {
        Tracking = $"http://{visit.Host}{Routes.Tracking}",
        Lobby = $"ws://{visit.Host}{Routes.Lobby}",
        Media = $"http://{visit.Host}{Routes.Media}",
    };
}

/// <summary>What a signed-in player can change.</summary>
sealed partial class Mutation(Visit visit) : GraphQlObject
{
    /// <summary>After a player has deleted their account, nothing else in the same call may change it.</summary>
    public override bool IsOver => visit.Player.IsGone;
}

/// <summary>What anybody can ask.</summary>
sealed class PublicQuery(World world) : GraphQlObject
{
    public double ServerUnixTime => world.UtcNow.ToUnixTimeMilliseconds() / 1000.0;
}

partial class World
{
    /// <summary>
    /// Reads the document of a made-up player, so that no client has to wait for the first time, which takes fifty times as long as later
    /// ones.
    /// </summary>
    public void Rehearse()
    {
        try { Transact(() => Projection.Rehearse(new Query(new(this, new(), Host: "")))); }
        catch (ObjectDisposedException) { }
        catch (Exception error) { Log.Error($"A player's document can't be read: {error}"); }
    }
}
