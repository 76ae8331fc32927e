using System.Text.Json;
using Microsoft.AspNetCore.Http;
using Microsoft.Data.Sqlite;

namespace GinRummy.Server;

partial class World
{
    public CardRoom CardRoom => field ??= new(this);
}

/// <summary>All tables where a match is played, and the players' connections to them.</summary>
sealed class CardRoom(World world) : Feature
{
    const string NoSuchMatch = """{"id":1000000,"key":"error","value":"NO_GAME_OPEN"}""";

    static readonly TimeSpan Pause = TimeSpan.FromSeconds(1), Farewell = TimeSpan.FromMilliseconds(200), Patience = TimeSpan.FromSeconds(3);

    readonly Dictionary<string, CardTable> tables = [];
    readonly Dictionary<Connection, Seat> lines = [];

    /// <summary>Tables whose match isn't booked yet.</summary>
    IEnumerable<CardTable> Running => tables.Values.Where(table => !table.Booked.IsCompleted);

    public override void Map(Routes routes)
    {
        routes.Socket("/vl/atmosphere/gameserver/table/{table}", Connect,
            (_, connection, text) => lines.GetValueOrDefault(connection)?.Receive(text), Disconnect);
        routes.Post("/vl/gameserver/rest-dev/generic/leaveGame", TakeLeaveNotice);
    }

    /// <summary>Gives back the fees of matches that were cut short when the server ended.</summary>
    public override void CatchUp()
    {
        foreach (var match in world.Records.All<RunningMatch>())
            if (!tables.ContainsKey(match.Id)) world.Matches.CallOff(match);
    }

    public override void Forget(Player player) => world.Records.Remove<LatestOutcomes>(player.UserId);

    /// <summary>Takes the fees and opens a table.</summary>
    public RunningMatch Open(Stake? stake, string variant, Entrant[] entrants)
    {
        var match = world.Matches.Begin(stake, variant, entrants);
        CardTable? table = null;
        table = new CardTable(world, match, verdict => _ = Settle(match.Id, table!, verdict));
        world.AfterSave(() => tables[match.Id] = table);
        return match;
    }

    public CardTable? Find(string match) => tables.GetValueOrDefault(match);

    /// <summary>Makes a player leave the match that they still have, if any, and carries on once it is booked.</summary>
    public void Leave(Player player, Action next)
    {
        var (id, table) = (player.Id, Running.FirstOrDefault(table => table.Seats.Any(seat => seat.Player == player.Id)));
        if (table == null) next();
        else
        {
            table.Seats.First(seat => seat.Player == id).Leave();
            _ = GoOn();
        }

        async Task GoOn()
        {
            await table.Booked;
            world.Timers.Set(TimeSpan.Zero, () => Leave(world.Players.Find(id)!, next));
        }
    }

    /// <summary>
    /// The server ends. Players who have already gone from a table have left their match, and it counts; players who are still there get
    /// their fees back.
    /// </summary>
    /// <param name="isInterrupted">Nobody has left. But if the other player is still there, in another program, the match is theirs.</param>
    public async Task Close(bool isInterrupted)
    {
        if (!world.Transact(() => Running.Any())) return;
        // A game that was closed just now may still be disconnecting, and only then do we know that its player has left.
        await Task.Delay(Farewell);
        var left = world.Transact(() =>
        {
            var seats = Running.Where(table => !isInterrupted || table.Seats.Any(seat => seat.IsThere))
                .SelectMany(table => table.Seats.Where(seat => !seat.IsThere).Select(seat => (Table: table, Seat: seat))).ToArray();
            foreach (var (_, seat) in seats) seat.Leave();
            return seats.Select(entry => entry.Table.Booked).ToArray();
        });
        await Task.WhenAny(Task.WhenAll(left), Task.Delay(Patience));
    }

    void Connect(Player player, Connection connection)
    {
        var table = tables.GetValueOrDefault((string?)connection.Request.RouteValues["table"] ?? "");
        if (table?.Seats.FirstOrDefault(seat => seat.Player == player.Id) is { } seat)
        {
            lines[connection] = seat;
            seat.Connect(connection);
            return;
        }
        connection.Send(Frame.Greeting(Guid.NewGuid().ToString(), world));
        connection.Send(Frame.Of(NoSuchMatch));
    }

    void Disconnect(Connection connection)
    {
        if (lines.Remove(connection, out var seat)) seat.Disconnect(connection);
    }

    /// <summary>Clients send this whenever they leave a table, mostly after the match, when it changes nothing.</summary>
    async Task TakeLeaveNotice(HttpContext context)
    {
        var notice = await JsonSerializer.DeserializeAsync<LeaveNotice>(context.Request.Body, Json.Options, context.RequestAborted);
        if (world.Identify(context) is { } player)
            world.Transact(() => tables.Values.SelectMany(table => table.Seats)
                .FirstOrDefault(seat => seat.Player == player && seat.Id == notice?.EventProperties?.Uuid)?.Leave());
        await context.Answer(StatusCodes.Status204NoContent);
    }

    /// <summary>
    /// Books the end of a match, completely or not at all. It has a transaction of its own, so it can be tried again when the disk is full,
    /// or without a feature that fails.
    /// </summary>
    async Task Settle(string id, CardTable table, Verdict verdict)
    {
        await Task.Yield();
        var features = world.Features.ToList();
        while (true)
        {
            Feature? current = null;
            try
            {
                world.Transact(() =>
                {
                    world.AfterSave(table.Release);
                    world.Timers.Set(TimeSpan.FromSeconds(world.Settings.Waits.Finished), () => tables.Remove(id));
                    if (world.Records.Find<RunningMatch>(id) is not { } match) return;
                    if (verdict.Winner != null)
                    {
                        world.Matches.Finish(match, verdict, features.Select(feature => current = feature));
                        world.Timers.Set(TimeSpan.Zero, () => TellOfResults(id, table));
                    }
                    else world.Matches.CallOff(match);
                });
                return;
            }
            catch (ObjectDisposedException) { return; }
            catch (SqliteException) { await Task.Delay(Pause, world.Time); }
            catch (Exception error)
            {
                world.Log.Error($"{current?.GetType().Name ?? "The card room"} failed at the end of a match: {error}");
                if (current != null) features.Remove(current);
                else if (verdict.Winner != null) verdict = verdict with { Winner = null };
                else
                {
                    world.AfterSave(table.Release);
                    return;
                }
            }
        }
    }

    /// <summary>Tells clients that they can ask what the match has brought. They already know that it has ended.</summary>
    void TellOfResults(string id, CardTable table)
    {
        foreach (var seat in table.Seats)
            world.Pushes.Send(world.Players.Find(seat.Player)!, "availableResults", new { competitionId = id });
    }

    sealed record LeaveNotice(LeaveNotice.Properties? EventProperties)
    {
        public sealed record Properties(string? Uuid);
    }
}
