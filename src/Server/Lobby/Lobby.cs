using System.Text.Json;

namespace GinRummy.Server;

/// <summary>Brings two players together who want to play the same. Who waits too long plays against the computer.</summary>
sealed class Lobby(World world, CardRoom room) : Feature
{
    const string Generic = "ERROR-1", NoMatch = "ERROR-2", NobodyThere = "ERROR-3", NoMoney = "ERROR-5";

    readonly List<Search> searches = [];

    Waits Waits => world.Settings.Waits;

    public override void Map(Routes routes) => routes.Socket(
        Routes.Lobby,
        begin: (_, connection) => connection.Send(Frame.Greeting(Guid.NewGuid().ToString(), world)),
        Receive,
        end: connection => Leave(search => search.Line == connection));

    void Receive(Player player, Connection line, string text)
    {
        try
        {
            var call = JsonSerializer.Deserialize<Call>(text, Json.Options);
            switch (call?.Key)
            {
                case "automatch": Find(player, line, call.Value ?? []); break;
                case "leaveLobby": Leave(search => search.Line == line); break;
            }
        }
        catch (JsonException) { }
    }

    void Find(Player player, Connection line, Dictionary<string, JsonElement> wanted)
    {
        foreach (var older in searches.FindAll(search => search.Player == player.Id && search.Line != line)) Refuse(older.Line, Generic);
        Leave(search => search.Player == player.Id);

        var variant = Text("variant");
        var table = world.Settings.Tables.FirstOrDefault(table => table.Id == Text("tableConfigId"));
        if (table == null || !world.Settings.Variants.Contains(variant) || player.Level < table.Level) Refuse(line, Generic);
        else if (player.Has("chips") < table.Entry) Refuse(line, NoMoney);
        else
        {
            var boosters = wanted.Select(member => Text(member.Key))
                .Where(item => item != null && player.Has(item) > 0 && world.Catalogue.Find(item)?.Type is "xpBoost" or "trophyBoost").Distinct();
            var search = new Search(player.Id, line, table, variant!, [.. boosters!]);
            if (searches.Find(search.Suits) is { } other) Seat(other, search);
            else
            {
                searches.Add(search);
                search.End = world.Timers.Set(TimeSpan.FromSeconds(world.Settings.Computers.Length > 0 ? Waits.Search : Waits.Nobody), () => GiveUp(search));
            }
        }

        string? Text(string name) => wanted.TryGetValue(name, out var value) && value.ValueKind == JsonValueKind.String ? value.Deserialize<string>() : null;
    }

    void GiveUp(Search search)
    {
        if (world.Settings.Computers.Length > 0) Seat(search, null);
        else
        {
            Leave(other => other == search);
            Refuse(search.Line, NobodyThere);
        }
    }

    /// <summary>From here on it is too late to leave.</summary>
    /// <param name="other">None for a computer player.</param>
    void Seat(Search search, Search? other)
    {
        Leave(left => left == search || left == other);
        var opponent = other?.Player ?? ChooseComputer(world.Players.Find(search.Player)!).Id;
        Search[] both = other == null ? [search] : [search, other];
        foreach (var one in both) Tell(one.Line, "TableCreated", new { userId1 = $"{search.Player}", userId2 = $"{opponent}" });
        world.Timers.Set(TimeSpan.FromSeconds(Waits.Seating), () => Start(both, opponent));
    }

    void Start(Search[] both, long opponent)
    {
        var table = both[0].Table;
        var poor = Array.FindAll(both, search => world.Players.Find(search.Player)!.Has("chips") < table.Entry);
        if (poor.Length > 0)
        {
            foreach (var search in both) Refuse(search.Line, poor.Contains(search) ? NoMoney : NoMatch);
            return;
        }
        var match = room.Open(table, both[0].Variant, [new(both[0].Player, both[0].Boosters), new(opponent, both.Length == 2 ? both[1].Boosters : [])]);
        for (var slot = 0; slot < both.Length; slot++)
            Tell(both[slot].Line, "StartGame", new
            {
                slot = $"{slot}",
                tableId = match.Id,
                state = "",
                endpoint = $"ws://{both[slot].Line.Request.Host}",
                frontend = "local",
                opponentUserId = $"{match.Entrants[1 - slot].Player}",
            });
    }

    /// <summary>One of those whose level is nearest.</summary>
    Player ChooseComputer(Player player)
    {
        const int Choice = 5;
        var near = world.Computers.OrderBy(computer => Math.Abs(computer.Level - player.Level)).Take(Choice).ToArray();
        return near[world.Random.Next(near.Length)];
    }

    void Leave(Predicate<Search> who)
    {
        foreach (var search in searches.FindAll(who)) search.End?.Dispose();
        searches.RemoveAll(who);
    }

    static void Refuse(Connection line, string errorCode) => Tell(line, "Error", new { errorCode });

    static void Tell(Connection line, string key, object value) => line.Send(Frame.Of(JsonSerializer.Serialize(new { key, value }, Json.Options)));

    sealed record Call(string? Key, Dictionary<string, JsonElement>? Value);

    sealed record Search(long Player, Connection Line, Stake Table, string Variant, string[] Boosters)
    {
        /// <summary>Called off when somebody is found.</summary>
        public IDisposable? End { get; set; }

        public bool Suits(Search other) => Player != other.Player && Table == other.Table && Variant == other.Variant;
    }
}
