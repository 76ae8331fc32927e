using System.Text;
using System.Text.Json.Nodes;
using Microsoft.Data.Sqlite;
using Microsoft.Extensions.Time.Testing;

namespace GinRummy.Server.Tests;

/// <summary>What players have is safe on the disk, whatever happens to their file.</summary>
public sealed class PlayersFileTests : IDisposable
{
    const int Page = 4096;

    readonly ServerOptions options = new() { DataFolder = Directory.CreateTempSubdirectory("gin-file").FullName };

    public void Dispose() => Directory.Delete(options.DataFolder!, true);

    string PlayersFile => Path.Combine(options.DataFolder!, "players.db");
    string Copy => Path.Combine(options.DataFolder!, "players.copy.db");

    [Theory]
    [InlineData(0), InlineData(5000)]
    public async Task A_damaged_file_is_put_aside_and_its_copy_taken(int damagedFrom)
    {
        await using (var test = await TestServer.Start(options))
        {
            using var marta = await test.SignIn("marta");
            test.Backstage.SetBalance("chips", 4500);
        }
        Damage(PlayersFile);
        await using (var test = await TestServer.Start(options))
        {
            using var marta = await test.SignIn("marta");
            Assert.Equal(4500, await marta.Chips());
            Assert.Contains("damaged", Assert.Single(test.Errors));
            test.Errors.Clear();
        }

        // The program was killed after the damaged file was put aside, but before its copy was there; or a power cut left an empty file, or
        // one that ends within a long record.
        foreach (var leave in new Action<string>[] { File.Delete, file => File.WriteAllBytes(file, []), CutOff })
        {
            leave(PlayersFile);
            await using var test = await TestServer.Start(options);
            using var marta = await test.SignIn("marta");
            Assert.Equal(4500, await marta.Chips());
            test.Errors.Clear();
        }

        // Without an intact copy the server says so, and starts afresh the next time.
        foreach (var spoil in new[] { Damage, File.Delete })
        {
            spoil(Copy);
            Damage(PlayersFile);
            var error = await Assert.ThrowsAsync<InvalidDataException>(() => TestServer.Start(options));
            Assert.Contains(options.DataFolder!, error.Message);
            await using var test = await TestServer.Start(options);
            using var marta = await test.SignIn("marta");
            Assert.Equal(5000, await marta.Chips());
        }

        void CutOff(string path)
        {
            Run("UPDATE records SET state = zeroblob(20000) WHERE kind = 'ClubHouse'");
            File.WriteAllBytes(path, File.ReadAllBytes(path)[..^2000]);
        }

        void Damage(string path)
        {
            using var file = File.OpenWrite(path);
            file.Position = damagedFrom;
            file.Write(Encoding.UTF8.GetBytes(string.Concat(Enumerable.Repeat("What a mess! ", 2000))));
        }
    }

    /// <param name="at">The damaged byte. Null: the whole file is lost.</param>
    [Theory]
    [InlineData("players.db-wal", 17), InlineData("players.db-wal", null)]
    [InlineData("players.db", null), InlineData("players.copy.db", 17)]
    public async Task What_was_paid_for_is_there_after_a_kill_and_a_fault_of_the_disk(string name, int? at)
    {
        var time = new FakeTimeProvider();
        // In the first session, the file is still empty, and everything is in its log.
        foreach (var session in new[] { 1, 2 })
        {
            var test = await TestServer.Start(options with { Time = time });
            using var marta = await test.SignIn("marta");
            // Whoever goes on buying doesn't put the copy off.
            await Pay(marta, $"{session}");
            time.Advance(TimeSpan.FromSeconds(0.7));
            await Pay(marta, $"{session} more");
            time.Advance(TimeSpan.FromSeconds(0.3));
            await Kill(test);
            Harm(name, at);

            await using var after = await TestServer.Start(options);
            Assert.Equal(50 + 140 * session, after.World.Transact(() => after.World.Players.Find("1")!.Has("gems")));
            after.Errors.Clear();
        }
    }

    [Theory]
    [InlineData("players.db-wal", 17), InlineData("players.db", null)]
    public async Task Soon_after_a_start_the_copy_has_everything_and_later_it_is_never_much_older(string name, int? at)
    {
        var time = new FakeTimeProvider();
        await (await TestServer.Start(options with { Time = time })).DisposeAsync();
        var test = await TestServer.Start(options with { Time = time });
        using (var marta = await test.SignIn("marta")) await Pay(marta, "one");
        await Kill(test);
        test = await TestServer.Start(options with { Time = time });
        time.Advance(TimeSpan.FromSeconds(3));
        await Kill(test);
        Harm(name, at);
        test = await TestServer.Start(options with { Time = time });
        test.Errors.Clear();
        time.Advance(TimeSpan.FromSeconds(3));
        test.World.Transact(() => test.World.Players.Find("1")!.Name = "Marta");
        time.Advance(TimeSpan.FromMinutes(5));
        await Kill(test);
        Harm(name, at);

        await using var after = await TestServer.Start(options);
        Assert.Equal((120, "Marta"),
            after.World.Transact(() => (after.World.Players.Find("1")!.Has("gems"), after.World.Players.Find("1")!.Name)));
        after.Errors.Clear();
    }

    static async Task Pay(Client client, string id) =>
        (await client.Post("/store/purchase", new { productId = "gems_1", transactionId = id })).EnsureSuccessStatusCode();

    /// <summary>What is on the disk now is all that is left.</summary>
    async Task Kill(TestServer test)
    {
        var left = Directory.GetFiles(options.DataFolder!, "players.*").ToDictionary(file => file, ReadShared);
        await test.DisposeAsync();
        foreach (var file in Directory.GetFiles(options.DataFolder!, "players.*")) File.Delete(file);
        foreach (var (file, bytes) in left) File.WriteAllBytes(file, bytes);

        static byte[] ReadShared(string path)
        {
            using var file = new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete);
            var bytes = new byte[file.Length];
            file.ReadExactly(bytes);
            return bytes;
        }
    }

    /// <param name="at">The damaged byte. Null: the whole file is lost.</param>
    void Harm(string name, int? at)
    {
        var damaged = Path.Combine(options.DataFolder!, name);
        if (at is { } place)
        {
            var bytes = File.ReadAllBytes(damaged);
            bytes[place] ^= 1;
            File.WriteAllBytes(damaged, bytes);
        }
        else File.Delete(damaged);
    }

    /// <summary>On the third day somebody puts the first day's file back while the game runs, or deletes it.</summary>
    [Theory]
    [InlineData("replaced", false), InlineData("overwritten", false), InlineData("deleted", false)]
    [InlineData("replaced", true), InlineData("overwritten", true), InlineData("deleted", true)]
    public void A_file_that_is_taken_from_under_the_game_takes_nothing(string fate, bool isKilled)
    {
        // Windows doesn't let anybody do that.
        if (OperatingSystem.IsWindows()) return;
        var backup = Path.Combine(options.DataFolder!, "backup");
        var expected = new Dictionary<int, int>();
        using (var first = Open()) Save(first, 0, 200, day: 1);
        File.Copy(PlayersFile, backup);
        using (var second = Open()) Save(second, 50, 250, day: 2);
        var left = Path.Combine(options.DataFolder!, "left");
        using (var third = Open())
        {
            Save(third, 100, 110, day: 3);
            if (fate == "replaced") File.Move(backup, PlayersFile, overwrite: true);
            else if (fate == "overwritten") File.WriteAllBytes(PlayersFile, File.ReadAllBytes(backup));
            else File.Delete(PlayersFile);
            Save(third, 105, 115, day: 4);
            Assert.Equal(expected, In(third));
            if (isKilled)
            {
                Directory.CreateDirectory(left);
                foreach (var file in Directory.GetFiles(options.DataFolder!, "players.*"))
                    File.Copy(file, Path.Combine(left, Path.GetFileName(file)));
            }
        }
        using (var next = new Database(isKilled ? left : options.DataFolder, _ => { })) Assert.Equal(expected, In(next));

        Dictionary<int, int> In(Database database) =>
            expected.Keys.ToDictionary(thing => thing, thing => int.Parse(database.Read("Thing", $"{thing}")!, null));

        Database Open() => new(options.DataFolder, _ => { });

        void Save(Database database, int from, int to, int day)
        {
            for (var thing = from; thing < to; thing++)
            {
                expected[thing] = day;
                database.Save([("Thing", $"{thing}", Encoding.UTF8.GetBytes($"{day}".PadLeft(1000)))]);
            }
            database.BeginCopy()?.Invoke();
        }
    }

    /// <summary>While the game runs, the first day's file is written over that of the second.</summary>
    [Fact]
    public void Nobody_is_taken_back_to_the_first_day()
    {
        if (OperatingSystem.IsWindows()) return;
        Save(day: 1);
        var backup = File.ReadAllBytes(PlayersFile);
        Save(day: 2);
        using var next = new Database(options.DataFolder, _ => { });
        File.WriteAllBytes(PlayersFile, backup);
        Assert.All(next.Read("Thing"), thing => Assert.Equal(2, int.Parse(thing.State, null)));

        void Save(int day)
        {
            using var database = new Database(options.DataFolder, _ => { });
            // More than SQLite keeps in memory.
            database.Save(Enumerable.Range(0, 4000)
                .Select(thing => ("Thing", $"{thing:0000}", (byte[]?)Encoding.UTF8.GetBytes($"{day}".PadLeft(1000)))));
        }
    }

    /// <summary>It was killed while it took room for the first records; or there was so little that only an empty copy could be saved.</summary>
    [Fact]
    public void After_a_first_start_that_was_stopped_the_next_one_simply_begins()
    {
        new Database(options.DataFolder, Assert.Fail).Dispose();
        Run("CREATE TABLE room AS SELECT 1");
        using (var second = new Database(options.DataFolder, Assert.Fail)) second.BeginCopy()!();
        new Database(options.DataFolder, Assert.Fail).Dispose();
    }

    [Fact]
    public void What_was_removed_does_not_come_back_damaged()
    {
        using (var database = new Database(options.DataFolder, _ => { }))
        {
            database.Save([("Thing", "1", "1"u8.ToArray()), ("Thing", "2", "2"u8.ToArray())]);
            database.Save([("Thing", "2", null)]);
            database.BeginCopy()!();
        }
        Run("INSERT INTO records VALUES ('Thing', '2', CAST('2//0123456789abcdef' AS BLOB))");
        using var next = new Database(options.DataFolder, _ => { });
        Assert.Equal("1", Assert.Single(next.Read("Thing")).Key);
    }

    /// <summary>
    /// The disk has lost a write, so a page of the copy is that of an earlier one. Records are then missing there, or stand there twice.
    /// </summary>
    /// <param name="added">How many records came after the earlier copy, each between two others.</param>
    /// <param name="removed">How many went. They may come back.</param>
    [Theory]
    [InlineData(50, 0), InlineData(1, 1)]
    public void A_fault_in_the_copy_costs_nothing(int added, int removed)
    {
        var things = Enumerable.Range(0, 100).Select(thing => $"{thing:00} is here").ToList();
        Save(things, new byte[300]);
        var earlier = File.ReadAllBytes(Copy);
        var gone = things.Slice(50, removed);
        Save(gone, null);
        things.RemoveAll(gone.Contains);
        var late = Enumerable.Range(50, added).Select(thing => $"{thing:00} is late").ToArray();
        Save(late, new byte[300]);
        things.AddRange(late);
        var (file, copy) = (File.ReadAllBytes(PlayersFile), File.ReadAllBytes(Copy));
        for (var page = 0; page < earlier.Length; page += Page)
        {
            File.WriteAllBytes(PlayersFile, file);
            File.WriteAllBytes(Copy, [.. copy[..page], .. earlier[page..(page + Page)], .. copy[(page + Page)..]]);
            using var next = new Database(options.DataFolder, _ => { });
            Assert.Empty(things.Except(next.Read("Thing").Select(thing => thing.Key)));
        }

        void Save(IEnumerable<string> names, byte[]? state)
        {
            using var database = new Database(options.DataFolder, _ => { });
            database.Save(names.Select(name => ("Thing", name, state)));
            database.BeginCopy()?.Invoke();
        }
    }

    /// <summary>On a full Btrfs disk, Linux would end the game for changing it.</summary>
    [Fact]
    public void An_open_file_has_no_memory_on_the_disk()
    {
        using var database = new Database(options.DataFolder, _ => { });
        database.Save([("Thing", "1", "9000"u8.ToArray())]);
        Assert.False(File.Exists(PlayersFile + "-shm"));
    }

    /// <param name="fault">A wrong digit, or a wrong bit that makes a text of the record.</param>
    [Theory]
    [InlineData("CAST(replace(CAST(state AS TEXT), 9000, 1000) AS BLOB)"), InlineData("CAST(state AS TEXT)")]
    public void A_record_that_is_damaged_while_the_game_runs_stays_as_it_was(string fault)
    {
        using var database = new Database(options.DataFolder, _ => { });
        database.Save([("Thing", "1", "9000"u8.ToArray())]);
        database.BeginCopy()!();
        database.Run($"UPDATE records SET state = {fault}");
        Assert.Equal("9000"u8.ToArray(), database.Read("Thing", "1"));
        database.Run($"UPDATE records SET state = {fault}");
        Assert.Equal("9000"u8.ToArray(), Assert.Single(database.Read("Thing")).State);
    }

    /// <summary>A wrong bit makes a text of the secret that signs the tokens, or nothing.</summary>
    [Theory]
    [InlineData("UPDATE secret SET value = 'text'")]
    [InlineData("DROP TABLE secret; CREATE TABLE secret (value); INSERT INTO secret VALUES (NULL)")]
    public void A_damaged_secret_keeps_nobody_out(string fault)
    {
        using (var database = new Database(options.DataFolder, _ => { }))
        {
            database.Save([("Thing", "1", "9000"u8.ToArray())]);
            database.BeginCopy()!();
        }
        Run(fault);
        var damaged = File.ReadAllBytes(PlayersFile);
        Open();
        File.WriteAllBytes(Copy, damaged);
        Open();

        void Open()
        {
            using var database = new Database(options.DataFolder, _ => { });
            Assert.NotEmpty(database.Secret);
            Assert.Equal("9000"u8.ToArray(), database.Read("Thing", "1"));
        }
    }

    /// <summary>Neither is whole, but together they have everything. So does the running game.</summary>
    [Theory]
    [InlineData(false), InlineData(true)]
    public void A_file_and_its_copy_may_be_damaged_while_the_game_runs(bool goesOn)
    {
        // More than SQLite keeps in memory.
        const int Things = 4000;
        using (var database = new Database(options.DataFolder, _ => { }))
        {
            database.Save([(nameof(GuestBook), "", "{}"u8.ToArray()), .. Enumerable.Range(0, Things)
                .Select(thing => ("Thing", $"{thing:0000}", (byte[]?)Encoding.UTF8.GetBytes($"{thing}".PadLeft(1000))))]);
            database.BeginCopy()!();
        }
        using (var database = new Database(options.DataFolder, _ => { }))
        {
            Damage(PlayersFile, "0100");
            Damage(Copy, "3000");
            if (goesOn) database.Save([("Thing", "0100", "100"u8.ToArray())]);
        }
        using var next = new Database(options.DataFolder, _ => { });
        Assert.Equal(Enumerable.Range(0, Things), next.Read("Thing").Select(thing => int.Parse(thing.State, null)).Order());

        static void Damage(string file, string thing)
        {
            using var opened = new FileStream(file, FileMode.Open, FileAccess.ReadWrite, FileShare.ReadWrite | FileShare.Delete);
            var bytes = new byte[opened.Length];
            opened.ReadExactly(bytes);
            opened.Position = bytes.AsSpan().LastIndexOf(Encoding.UTF8.GetBytes($"Thing{thing}")) / Page * Page;
            opened.Write(new byte[Page]);
        }
    }

    /// <summary>SQLite leaves a journal beside what it was writing, and would undo that in the next file of this name.</summary>
    [Fact]
    public void Copies_are_made_again_after_a_kill_during_one()
    {
        using var database = new Database(options.DataFolder, _ => { });
        database.Save([("Thing", "1", "1"u8.ToArray())]);
        database.BeginCopy()!();
        var (draft, journal) = (Copy + ".new", Path.Combine(options.DataFolder!, "journal"));
        using (var drawing = new SqliteConnection($"Data Source={draft};Pooling=False"))
        {
            drawing.Open();
            using var command = new SqliteCommand("PRAGMA cache_size = 1; BEGIN; CREATE TABLE half AS SELECT zeroblob(100000)", drawing);
            command.ExecuteNonQuery();
            File.Copy(draft + "-journal", journal);
        }
        File.Move(journal, draft + "-journal");

        database.Save([("Thing", "1", "2"u8.ToArray())]);
        database.BeginCopy()!();
        Assert.Null(database.BeginCopy());
    }

    /// <summary>Here another program keeps it for itself; on an old disk, a part of it may be lost.</summary>
    [Fact]
    public void Copies_go_on_if_the_last_one_cannot_be_read()
    {
        // Windows would keep it from being replaced, too.
        if (OperatingSystem.IsWindows()) return;
        using var database = new Database(options.DataFolder, _ => { });
        database.Save([("Thing", "1", "1"u8.ToArray())]);
        database.BeginCopy()!();
        using var taken = new FileStream(Copy, FileMode.Open, FileAccess.ReadWrite, FileShare.None);
        database.Save([("Thing", "1", "2"u8.ToArray())]);
        database.BeginCopy()!();
        Assert.Null(database.BeginCopy());
    }

    [Fact]
    public void A_file_and_its_copy_may_be_damaged_at_once_however_often()
    {
        const int Times = 300;
        for (var time = 0; time < Times; time++)
        {
            foreach (var file in new[] { PlayersFile, Copy }) File.WriteAllText(file, "What a mess!");
            Assert.Throws<InvalidDataException>(() => new Database(options.DataFolder, _ => { }));
        }
        Assert.Equal(2 * Times, Directory.GetFiles(options.DataFolder!, "*.damaged").Length);
    }

    [Fact]
    public async Task A_damaged_page_costs_only_what_was_on_it()
    {
        var older = Path.Combine(options.DataFolder!, "older");
        await Play(4500, isEarned: true);
        File.Copy(Copy, older);
        await Play(4600, isEarned: true);
        foreach (var _ in new[] { 1, 2 })
        {
            File.Copy(older, Copy, overwrite: true);
            var file = File.ReadAllBytes(PlayersFile);
            // The first pages lead to the others.
            var place = Enumerable.Range(1000020, 20).Select(id => file.AsSpan().LastIndexOf(Encoding.UTF8.GetBytes($"Player{id}")))
                .First(place => place > 3 * Page);
            file.AsSpan(place / Page * Page, Page).Fill(1);
            File.WriteAllBytes(PlayersFile, file);
            await Play(4600);
        }
        // Each of them is kept.
        Assert.Equal(2, Directory.GetFiles(options.DataFolder!, "*.damaged").Length);

        // The program was killed when the damaged file had been put aside, and the mended one wasn't in its place yet.
        File.Copy(older, Copy, overwrite: true);
        File.Move(PlayersFile, Path.Combine(options.DataFolder!, "players.mended.db"));
        await Play(4600);

        // Or the damaged one was still there, and there was more in the mended one than in it and its copy.
        File.Copy(older, Copy, overwrite: true);
        File.Copy(PlayersFile, Path.Combine(options.DataFolder!, "players.mended.db"));
        File.WriteAllText(PlayersFile, "What a mess!");
        await Play(4600);

        // The copy may also be newer than a file that is damaged.
        File.WriteAllBytes(PlayersFile, [.. File.ReadAllBytes(older)[..^Page], .. new byte[Page]]);
        await Play(4600);

        async Task Play(int chips, bool isEarned = false)
        {
            await using var test = await TestServer.Start(options);
            using var marta = await test.SignIn("marta");
            if (isEarned) test.Backstage.SetBalance("chips", chips);
            test.Errors.Clear();
            Assert.Equal(chips, await marta.Chips());
            Assert.All(Enumerable.Range(1000020, 20), id => Assert.NotNull(test.World.Transact(() => test.World.Players.Find(id))));
        }
    }

    [Fact]
    public async Task A_damaged_byte_in_a_record_costs_nothing()
    {
        var time = new FakeTimeProvider(new(2026, 3, 4, 12, 0, 0, TimeSpan.Zero));
        await Play(marta => marta.Post("/store/purchase", new { productId = "gems_1", transactionId = "one" }));
        var before = Records();
        Assert.All([nameof(Player), nameof(Device), nameof(Club), nameof(ClubHouse), nameof(GivenAnswers), nameof(Receipt)],
            kind => Assert.Contains(before, record => record.Kind == kind));
        foreach (var (kind, key, state) in before.DistinctBy(record => record.Kind))
        {
            // A bracket that is missing is noticed by everybody, another letter or digit only by its checksum.
            foreach (var at in new[] { 0, state.Length / 2, state.Length - 20 }) await Damage(kind, key, state: Changed(state, at));
            await Damage(kind, key, newKey: "elsewhere");
        }

        // What is damaged while the server runs doesn't get into the copy.
        await using (var test = await TestServer.Start(options with { Time = time }))
        {
            using var marta = await test.SignIn("marta");
            test.Backstage.SetBalance("chips", 4500);
            test.World.Transact(() => test.World.Database.Run("UPDATE records SET state = '{' WHERE kind = 'ClubHouse'"));
        }
        Assert.Contains("damaged", Assert.Single(await Play()));
        Assert.Contains(before.Single(record => record.Kind == nameof(ClubHouse)), Records());

        // Without a copy, answers begin anew. If a player is lost, the server says so before it makes another one.
        File.Delete(Copy);
        Run("UPDATE records SET state = '{' WHERE kind = 'GivenAnswers'");
        Assert.Contains("GivenAnswers", Assert.Single(await Play()));
        File.Delete(Copy);
        Run("UPDATE records SET state = '{' WHERE kind = 'Player' AND key = '1'");
        await Assert.ThrowsAsync<InvalidDataException>(() => TestServer.Start(options));
        Assert.Empty(await Play());

        async Task Damage(string kind, string key, string? state = null, string? newKey = null)
        {
            Run("UPDATE records SET state = coalesce($state, state), key = coalesce($newKey, key) WHERE kind = $kind AND key = $key", null,
                ("$state", state), ("$newKey", newKey), ("$kind", kind), ("$key", key));
            Assert.Contains("damaged", Assert.Single(await Play()));
            Assert.Equal(before, Records());
        }

        async Task<string[]> Play(Func<Client, Task>? act = null)
        {
            await using var test = await TestServer.Start(options with { Time = time });
            using var marta = await test.SignIn("marta");
            marta.Http.DefaultRequestHeaders.Add("X-Request-ID", "one");
            if (act != null) await act(marta);
            await marta.UserId();
            var errors = test.Errors.ToArray();
            test.Errors.Clear();
            return errors;
        }

        static string Changed(string state, int at) => $"{state[..at]}{(char)(state[at] ^ 1)}{state[(at + 1)..]}";

        List<(string Kind, string Key, string State)> Records()
        {
            var records = new List<(string, string, string)>();
            Run("SELECT kind, key, CAST(state AS TEXT) FROM records",
                rows => records.Add((rows.GetString(0), rows.GetString(1), rows.GetString(2))));
            return records;
        }
    }

    [Theory]
    [InlineData(nameof(Player), "1"), InlineData(nameof(Player), "1000001"), InlineData(nameof(ClubHouse), "")]
    public async Task A_club_goes_on_when_a_record_is_lost(string kind, string key)
    {
        var card = new ClubCard("The Survivors", "", "English", ClubCard.Public, new("ruby", "shield", "heart"));
        await using (var test = await TestServer.Start(options))
        {
            using var marta = await test.SignIn("marta");
            using var paul = await test.SignIn("paul");
            test.World.Transact(() =>
            {
                test.World.Players.Find("2")!.Level = 6;
                var club = test.World.Membership.Found(test.World.Players.Find(kind == nameof(Player) ? key : "1")!, card);
                Assert.Equal("SUCCESS", test.World.Membership.Join(test.World.Players.Find("2")!, club));
            });
        }
        File.Delete(Copy);
        Run("UPDATE records SET state = '{' WHERE kind = $kind AND key = $key", null, ("$kind", kind), ("$key", key));
        if (key == "1") await Assert.ThrowsAsync<InvalidDataException>(() => TestServer.Start(options));

        await using (var test = await TestServer.Start(options))
        {
            using var paul = await test.SignIn("paul");
            var clubs = await paul.Get<JsonNode>("{me {clubs {clubInfoList {name} membership {members {user {userId}}}}}}");
            Assert.Equal(2, clubs["membership"]!["members"]!.AsArray().Count);
            test.World.Transact(() => test.World.Membership.Found(test.World.Players.Find("2")!, card));
            Assert.DoesNotContain(test.Errors, error => !error.Contains("damaged", StringComparison.Ordinal));
            test.Errors.Clear();
        }
    }

    [Theory]
    [InlineData(nameof(Club)), InlineData(nameof(LeagueGroup))]
    public async Task A_player_who_is_missing_in_an_older_record_can_go_on(string kind)
    {
        var older = Path.Combine(options.DataFolder!, "older");
        await Play("1");
        File.Copy(Copy, older);
        await Play("2");
        File.Move(older, Copy, overwrite: true);
        Run("UPDATE records SET state = '{' WHERE kind = $kind", null, ("$kind", kind));
        await Play("2");

        async Task Play(string id)
        {
            await using var test = await TestServer.Start(options);
            using var marta = await test.SignIn("marta");
            using var paul = await test.SignIn("paul");
            var world = test.World;
            world.Transact(() =>
            {
                var player = world.Players.Find(id)!;
                player.Level = 6;
                world.Membership.Join(player, world.Records.All<Club>().First(club => club.IsPublic));
                world.WinTrophies(player, 9);
            });
            var me = await (id == "1" ? marta : paul).Get<JsonNode>(
                "{me {clubs {membership {memberInfo {leaderboardScore}}} leagues {divisionInstanceInfo {points}} leaguesDivisionGlobalRanking(limit: 9) {status}}}");
            Assert.NotNull(me["clubs"]!["membership"]);
            Assert.NotNull(me["leagues"]!["divisionInstanceInfo"]);
            Assert.DoesNotContain(test.Errors, error => !error.Contains("damaged", StringComparison.Ordinal));
            test.Errors.Clear();
        }
    }

    /// <summary>Looks into the players' file, or changes it behind the server's back.</summary>
    void Run(string sql, Action<SqliteDataReader>? read = null, params (string Name, string? Value)[] parameters)
    {
        using var database = new SqliteConnection($"Data Source={PlayersFile};Pooling=False");
        database.Open();
        using var command = new SqliteCommand(sql, database);
        foreach (var (name, value) in parameters) command.Parameters.AddWithValue(name, (object?)value ?? DBNull.Value);
        using var rows = command.ExecuteReader();
        while (rows.Read()) read?.Invoke(rows);
    }

    [Fact]
    public async Task A_file_that_cannot_be_opened_is_named()
    {
        Directory.CreateDirectory(PlayersFile);
        var error = await Assert.ThrowsAsync<UnauthorizedAccessException>(() => TestServer.Start(options));
        Assert.Contains(PlayersFile, error.Message);
    }

    [Fact]
    public async Task A_file_that_another_program_has_open_is_named_too()
    {
        await using (await TestServer.Start(options)) { }
        using var viewer = new SqliteConnection($"Data Source={PlayersFile};Pooling=False");
        viewer.Open();
        using var look = new SqliteCommand("SELECT count(*) FROM records", viewer);
        look.ExecuteScalar();
        var error = await Assert.ThrowsAsync<IOException>(() => TestServer.Start(options));
        Assert.Contains(PlayersFile, error.Message);
    }

    [Fact]
    public async Task A_folder_that_cannot_be_written_to_is_not_taken_for_one_in_use()
    {
        if (OperatingSystem.IsWindows()) return;
        // A game that was killed has left its address behind, and somebody else is listening there now.
        File.WriteAllText(Path.Combine(options.DataFolder!, "server.address"), "http://127.0.0.1:9");
        var file = Path.Combine(options.DataFolder!, "server.lock");
        File.CreateSymbolicLink(file, file);
        await Assert.ThrowsAsync<UnauthorizedAccessException>(() => TestServer.Start(options));
    }
}
