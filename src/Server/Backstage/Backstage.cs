using System.Globalization;
using System.Text.Json;
using System.Text.Json.Nodes;
using Microsoft.AspNetCore.Http;

namespace GinRummy.Server;

/// <summary>
/// What tests and client developers can do behind the players' backs. Calls that name no player apply to everybody. It can be reached over
/// the network too: <c>curl -X POST "…/backstage/fail?call=/version&amp;status=404"</c>.
/// </summary>
public sealed class Backstage
{
    readonly World world;

    internal Backstage(World world) => this.world = world;

    /// <summary>For setting up whatever the other members don't cover. Only to be used in a transaction.</summary>
    internal World World => world;

    /// <summary>The client's configuration. Changes take effect the next time it starts.</summary>
    public JsonObject Configuration => world.Configuration;

    /// <summary>The latest events that clients have tracked, oldest first.</summary>
    public IReadOnlyList<JsonElement> Events => world.Tracking.Events;

    public void Fail(Fault fault) => world.Faults.Add(fault);

    /// <summary>Forgets all faults. Calls that are held back get their right answer.</summary>
    public void Heal() => world.Faults.Heal();

    /// <summary>Cuts all sockets, as a bad network does.</summary>
    public void DropSockets() => world.Connections.Drop();

    /// <summary>Refuses all tokens given out so far.</summary>
    public void RefuseTokens() => world.Tokens.RefuseAll();

    public void SetBalance(string item, long amount, string? userId = null) =>
        Each(userId, player => world.Inventory.Set(player, item, amount));

    /// <param name="isBroken">Whether the last match was lost.</param>
    public void SetStreak(int wins, bool isBroken = false, string? userId = null) =>
        Each(userId, player => player.WinStreak = new() { Wins = wins, IsBroken = isBroken });

    public void Push(string key, JsonNode? value = null, string type = "notification", string? userId = null) =>
        Each(userId, player => world.Pushes.Send(player, key, value, type));

    /// <summary>The cards of a running match: the hands of both seats, the stock, and the discard pile from below.</summary>
    public Card[][]? CardsOf(string match) => world.Transact(() => TableOf(match)?.Cards.Select(place => place.ToArray()).ToArray());

    /// <summary>Makes a player, or the computer, leave a running match.</summary>
    public void Leave(string match, int seat) => world.Transact(() => TableOf(match)?.Leave(seat));

    /// <summary>Makes all computer players leave their matches, so that their opponents win.</summary>
    public void SendComputersAway() => world.Transact(() =>
    {
        foreach (var match in world.Records.All<RunningMatch>())
            foreach (var (seat, entrant) in match.Entrants.Index())
                if (world.Players.Find(entrant.Player)?.Computer != null) TableOf(match.Id)?.Leave(seat);
    });

    CardTable? TableOf(string match) => world.CardRoom.Find(match);

    void Each(string? userId, Action<Player> act) => world.Transact(() =>
    {
        foreach (var player in world.Players.All)
            if (userId == null || player.UserId == userId) act(player);
    });

    internal async Task Answer(HttpContext context)
    {
        var query = context.Request.Query;
        switch ((string?)context.Request.RouteValues["act"])
        {
            case "fail":
                var delay = Number("delay") ?? 0;
                Fail(new(Text("call") ?? throw new BadHttpRequestException("The parameter \"call\" is missing."))
                {
                    Times = (int)(Number("times") ?? 1),
                    Status = (int?)Number("status"),
                    Body = Text("body"),
                    Delay = delay < 0 ? Timeout.InfiniteTimeSpan : TimeSpan.FromSeconds(delay),
                });
                break;
            case "heal": Heal(); break;
            case "drop-sockets": DropSockets(); break;
            case "refuse-tokens": RefuseTokens(); break;
            case "win": SendComputersAway(); break;
            case "balance": SetBalance(Text("item") ?? "chips", (long)(Number("amount") ?? 0), Text("player")); break;
            case "streak": SetStreak((int)(Number("wins") ?? 0), Text("broken") != null, Text("player")); break;
            case "push":
                var value = Text("value") is { } json ? JsonNode.Parse(json) : null;
                Push(Text("key") ?? "", value, Text("type") ?? "notification", Text("player"));
                break;
            case "crowd": world.NewGuestLimit.Expect((int)(Number("guests") ?? 0)); break;
            case "link": Push("deeplink", new JsonObject { ["link"] = Text("link") }, userId: Text("player")); break;
            case "events": await context.Answer(JsonSerializer.SerializeToUtf8Bytes(Events)); break;
            default: context.Response.StatusCode = StatusCodes.Status404NotFound; break;
        }

        string? Text(string name) => query[name];
        double? Number(string name) => Text(name) is { } text ? double.Parse(text, CultureInfo.InvariantCulture) : null;
    }
}
