using System.Text.Json;

namespace GinRummy.Server;

/// <summary>A player who wants to play, and the connection that the answer goes to. Computer players have none.</summary>
sealed record Party(long Player, Connection? Line, Goods? Fee = null, params string[] Boosters)
{
    /// <inheritdoc cref="Entrant.Tower"/>
    public int? Tower { get; init; }

    /// <summary>Boosters that cost nothing when the search began. They stay free, however long it takes.</summary>
    public string[] Free { get; init; } = [];
}

partial class World
{
    public Lobby Lobby => field ??= new(this);
}

/// <summary>Brings together two players who want to play the same match. Players who wait too long play against the computer.</summary>
sealed class Lobby : Feature
{
    public const string Generic = "ERROR-1", NobodyThere = "ERROR-3", NoMoney = "ERROR-5", ChallengeIsOver = "ERROR-7";

    readonly World world;
    readonly Challenges challenges;
    readonly List<Search> searches = [];
    readonly List<Seating> seatings = [];

    /// <summary>For each player, when the connection began by which their latest wish came.</summary>
    readonly Dictionary<long, long> latest = [];

    public Lobby(World world)
    {
        this.world = world;
        challenges = new(world, this);
    }

    Waits Waits => world.Settings.Waits;
    bool HasComputers => world.Settings.Computers.Length > 0;

    public override void Map(Routes routes) => routes.Socket(
        Routes.Lobby,
        begin: (_, line) => line.Send(Frame.Greeting(Guid.NewGuid().ToString(), world)),
        Receive,
        end: Leave);

    void Receive(Player player, Connection line, string text)
    {
        try
        {
            var call = JsonSerializer.Deserialize<Call>(text, Json.Options);
            switch (call?.Key)
            {
                case "automatch": Begin(player, line, player => Find(player, line, call.Value ?? [])); break;
                case "createDC":
                    Begin(player, line, player =>
                        challenges.Create(player, line, call.Text("variant"), world.Players.Find(call.Text("opponentsList"))));
                    break;
                case "acceptDC" when challenges.IsOpen(player, call.Text("challengeId")):
                    Begin(player, line, player => challenges.Accept(player, line, call.Text("challengeId")));
                    break;
                case "acceptDC": Refuse(line, ChallengeIsOver); break;
                case "refuseDC": challenges.Refuse(player, call.Text("challengeId")); break;
                case "leaveLobby": Leave(line); break;
            }
        }
        catch (JsonException) { }
    }

    /// <summary>
    /// Nobody plays at two tables: a match that the player still has, for instance because the game was killed, is lost. What they want now
    /// is done once that match is booked.
    /// </summary>
    void Begin(Player player, Connection line, Action<Player> act)
    {
        // A busy machine may read last what came by an older connection. The player no longer wants that.
        if (line.Begin < latest.GetValueOrDefault(player.Id))
        {
            Refuse(line, Generic);
            return;
        }
        latest[player.Id] = line.Begin;
        world.CardRoom.Leave(player, () =>
        {
            if (line.IsOver) return;
            player = world.Players.Find(player.Id)!;
            EndOlderWishes(player, line);
            act(player);
        });
    }

    void EndOlderWishes(Player player, Connection line)
    {
        foreach (var older in searches.FindAll(search => search.Party.Player == player.Id && search.Party.Line != line))
            Refuse(older.Party.Line, Generic);
        Remove(search => search.Party.Player == player.Id);
        challenges.CallOff(player, line);
        foreach (var older in seatings.FindAll(seating => Array.Exists(seating.Parties, party => party.Player == player.Id)))
        {
            older.End?.Dispose();
            seatings.Remove(older);
            foreach (var party in older.Parties)
                if (party.Player != player.Id) Release(party);
                else if (party.Line != line) Refuse(party.Line, Generic);
        }
    }

    void Find(Player player, Connection line, Dictionary<string, JsonElement> wanted)
    {
        var call = new Call("", wanted);
        var (variant, id) = (call.Text("variant"), call.Text("tableConfigId"));
        if (call.Text("competitionType") == "specialEventsWinStreak")
        {
            var tower = wanted.TryGetValue("specialEventsWinStreakModeId", out var number) && number.TryGetInt32(out var mode) ? mode : 0;
            if (world.SpecialEvents.WhyNotIn(player, tower, variant) is { } refusal) Refuse(line, refusal);
            else Add(new(new(player.Id, line) { Tower = tower }, null, variant!));
            return;
        }
        var table = world.Tables.Find(id);
        if (table == null || !world.Settings.Variants.Contains(variant) || !world.Tables.IsOpen(player, table)) Refuse(line, Generic);
        else if (world.Tables.FeeOf(player, table, call.Text("freeEntryFeeTicket")) is not { } fee) Refuse(line, NoMoney);
        else
        {
            string[] boosters = [.. wanted.Keys.Select(call.Text)
                .Where(item => item != null && (player.Has(item) > 0 || world.Effects.IsFree(player, item))
                    && world.Catalogue.Find(item)?.IsBooster == true).Distinct()!];
            var free = Array.FindAll(boosters, item => world.Effects.IsFree(player, item));
            Add(new(new(player.Id, line, fee, boosters) { Free = free }, table, variant!));
        }
    }

    void Add(Search search)
    {
        if (searches.Find(search.Suits) is { } other)
        {
            Remove(found => found == other);
            Seat(search.Table, search.Variant, other.Party, search.Party);
            return;
        }
        searches.Add(search);
        var isAlone = world.Pushes.Listeners.All(player => player == search.Party.Player);
        var patience = !HasComputers ? Waits.Nobody : isAlone ? Waits.Alone : Waits.Search;
        search.End = world.Timers.Set(TimeSpan.FromSeconds(patience), () => GiveUp(search));
    }

    void GiveUp(Search search)
    {
        Remove(other => other == search);
        if (!HasComputers) Refuse(search.Party.Line, NobodyThere);
        else
            Seat(search.Table, search.Variant, search.Party,
                new(world.Computers.ChooseFor(world.Players.Find(search.Party.Player)!).Id, null));
    }

    /// <summary>A computer player invites somebody to a match, unless they are already waiting for one.</summary>
    public void Challenge(Player computer, Player guest, string variant)
    {
        if (!IsWaiting(guest)) challenges.Invite(new(computer.Id, null), guest, variant);
    }

    public bool IsWaiting(Player player) =>
        searches.Exists(search => search.Party.Player == player.Id) || challenges.IsHost(player)
            || seatings.Exists(seating => Array.Exists(seating.Parties, party => party.Player == player.Id));

    /// <summary>The players are shown to each other. From here on it is too late to leave.</summary>
    /// <param name="table">Null for challenges and events.</param>
    public void Seat(Stake? table, string variant, params Party[] parties)
    {
        foreach (var party in parties)
            Tell(party.Line, "TableCreated", new { userId1 = $"{parties[0].Player}", userId2 = $"{parties[1].Player}", variant });
        var seating = new Seating(parties);
        seatings.Add(seating);
        seating.End = world.Timers.Set(TimeSpan.FromSeconds(Waits.Seating), () =>
        {
            seatings.Remove(seating);
            Start(table, variant, parties);
        });
    }

    void Start(Stake? table, string variant, Party[] parties)
    {
        // Nobody pays for a match that one of them will never hear of.
        if (Array.Exists(parties, party => party.Line?.IsOver == true))
        {
            foreach (var party in parties) Release(party);
            return;
        }
        // Since the search began, one of them may have spent their chips, or lost their last life in a tower.
        var refusals = Array.ConvertAll(parties, party => WhyNot(party, variant));
        if (Array.Exists(refusals, refusal => refusal != null))
        {
            foreach (var (party, refusal) in parties.Zip(refusals))
                if (refusal == null) Release(party);
                else Refuse(party.Line, refusal);
            return;
        }
        var match = world.CardRoom.Open(table, variant,
            [.. parties.Select(party => new Entrant(party.Player, party.Fee, party.Boosters) { Free = party.Free, Tower = party.Tower })]);
        for (var slot = 0; slot < 2; slot++)
            Tell(parties[slot].Line, "StartGame", new
            {
                slot = $"{slot}",
                tableId = match.Id,
                state = "",
                endpoint = $"ws://{parties[slot].Line?.Request.Host}",
                frontend = "local",
                opponentUserId = $"{parties[1 - slot].Player}",
            });
    }

    string? WhyNot(Party party, string variant)
    {
        var player = world.Players.Find(party.Player)!;
        if (party.Fee is { } fee && player.Has(fee.Name) < fee.Amount) return NoMoney;
        return party.Tower is { } tower ? world.SpecialEvents.WhyNotIn(player, tower, variant) : null;
    }

    void Leave(Connection line)
    {
        Remove(search => search.Party.Line == line);
        challenges.Leave(line);
    }

    void Remove(Predicate<Search> who)
    {
        foreach (var search in searches.FindAll(who)) search.End?.Dispose();
        searches.RemoveAll(who);
    }

    /// <summary>Tells a player that the other one has gone. Their client searches again, unless it was a friend.</summary>
    static void Release(Party party) => Tell(party.Line, "TableRemoved", new { });

    public static void Refuse(Connection? line, string errorCode) => Tell(line, "Error", new { errorCode });

    public static void Tell(Connection? line, string key, object value) =>
        line?.Send(Frame.Of(JsonSerializer.Serialize(new { key, value }, Json.Options)));

    sealed record Call(string? Key, Dictionary<string, JsonElement>? Value)
    {
        public string? Text(string name) =>
            Value != null && Value.TryGetValue(name, out var value) && value.ValueKind == JsonValueKind.String
                ? value.Deserialize<string>() : null;
    }

    /// <summary>Two players who are shown to each other.</summary>
    sealed record Seating(Party[] Parties)
    {
        /// <summary>Begins their match, unless one of them wants something else first.</summary>
        public IDisposable? End { get; set; }
    }

    /// <param name="Table">Null for an event.</param>
    sealed record Search(Party Party, Stake? Table, string Variant)
    {
        /// <summary>Ends the search, unless somebody is found first.</summary>
        public IDisposable? End { get; set; }

        public bool Suits(Search other) => Table == other.Table && Variant == other.Variant && Party.Tower == other.Party.Tower;
    }
}
