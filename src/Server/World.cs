using System.Text.Json.Nodes;
using Microsoft.AspNetCore.Http;
using Microsoft.Data.Sqlite;

namespace GinRummy.Server;

/// <summary>
/// What all requests share. Players are only read and changed in a <see cref="Transact"/>, one transaction after the other, so that no
/// feature has to think about threads.
/// </summary>
sealed partial class World : IDisposable
{
    /// <summary>In seconds.</summary>
    public const int Day = 24 * 60 * 60;

    static readonly TimeSpan Second = TimeSpan.FromSeconds(1), Minute = TimeSpan.FromMinutes(1);

    readonly Lock transaction = new(), copier = new();
    readonly Queue<Action> afterwards = new();
    readonly Feature[] features;
    readonly bool isRepeatable;

    ITimer? clock, copying;
    bool ended, toldOfTrouble, isCopyDue;

    public World(ServerOptions options)
    {
        Time = options.Time;
        TokenLifetime = options.TokenLifetime;
        SocketPatience = options.SocketPatience;
        Random = options.Seed is { } seed ? new(seed) : new();
        isRepeatable = options.Seed != null;
        Log = new(options.Requests, options.Errors);
        var files = new SettingsFiles(Path.Combine(options.AssetFolder, "server"), options.SettingsFile);
        // Reading them takes a while, so they are read in parallel, while the database is opened.
        var settings = Task.Run(() => files.Read<Settings>("settings"));
        var configuration = Task.Run(() => files.Read<JsonObject>("configuration"));
        var items = Task.Run(() => files.Read<Dictionary<string, Category>>("items"));
        Database = new(options.DataFolder, Log.Error);
        try
        {
            Settings = settings.GetAwaiter().GetResult();
            Configuration = configuration.GetAwaiter().GetResult();
            Catalogue = new(items.GetAwaiter().GetResult());
            Computers.Check(Settings, Catalogue);
            Records = new(Database, Log.Error);
            NoteTime();
            Players = new(this);
            Tokens = new(Database.Secret);
            Timers = new(this);
            Connections = new(this);
            Pushes = new(this);
            Tracking = new(this, isKept: options.OpenBackstage);
            features = options.Features(this);
        }
        catch
        {
            // Perhaps a setting is wrong. As long as the file is open, Windows lets nobody move or delete it.
            Database.Dispose();
            throw;
        }
    }

    public TimeProvider Time { get; }
    public TimeSpan TokenLifetime { get; }
    public TimeSpan SocketPatience { get; }

    /// <summary>Everything random comes from here, so that tests can repeat it. Only to be used in transactions.</summary>
    public Random Random { get; }

    /// <summary>
    /// Shuffles the cards of a match. Nobody can work out from their own cards where the others lie, unless a test has named a seed.
    /// </summary>
    public Random NewShuffler() => isRepeatable ? new Random(Random.Next()) : new SecureRandom();

    public ServerLog Log { get; }
    public Settings Settings { get; }

    /// <summary>What the client is told about itself: its layout, texts, prices and time limits.</summary>
    public JsonObject Configuration { get; }

    public Catalogue Catalogue { get; }
    public Records Records { get; }
    public Database Database { get; }
    public Players Players { get; }
    public Tokens Tokens { get; }
    public Timers Timers { get; }
    public Pushes Pushes { get; }
    public Tracking Tracking { get; }
    public Faults Faults { get; } = new();
    public Connections Connections { get; }
    public IReadOnlyList<Feature> Features => features;

    public void Transact(Action act) => Transact(() => { act(); return true; });

    /// <summary>
    /// Runs while no other transaction does, and takes effect completely or not at all: if it fails or can't be saved, all
    /// <see cref="Records"/> are as before, and nothing is sent. A transaction within another is part of the outer one.
    /// </summary>
    public T Transact<T>(Func<T> act)
    {
        if (transaction.IsHeldByCurrentThread) return act();
        lock (transaction)
        {
            ObjectDisposedException.ThrowIf(ended, this);
            T answer;
            try
            {
                answer = act();
                if (Records.Save()) toldOfTrouble = false;
            }
            catch (Exception error)
            {
                Records.Undo();
                afterwards.Clear();
                if (error is SqliteException && !toldOfTrouble) Pushes.Announce("changes_not_saved");
                toldOfTrouble |= error is SqliteException;
                Finish();
                throw;
            }
            Finish();
            return answer;
        }
    }

    void Finish()
    {
        while (afterwards.TryDequeue(out var next)) next();
    }

    /// <summary>
    /// For actions that can't be taken back, such as telling a client: they happen once the transaction is saved, or never. Outside of
    /// transactions they happen at once.
    /// </summary>
    public void AfterSave(Action act)
    {
        var isInTransaction = transaction.IsHeldByCurrentThread;
        lock (transaction)
        {
            afterwards.Enqueue(act);
            if (!isInTransaction) Finish();
        }
    }

    /// <summary>Answers a player's call that may change something. The change is made only once, however often the client asks.</summary>
    public ReadOnlyMemory<byte> Change(HttpContext context, long player, Func<Visit, ReadOnlyMemory<byte>> act) => Transact(() =>
    {
        var visit = Visit(context, player);
        return GivenAnswers.Once(this, visit.Player, context.Request, () => act(visit));
    });

    public Visit Visit(HttpContext context, long player) => new(this, Players.Find(player)!, context.Request.Host.Value!);

    /// <summary>The id of the player whose token comes with the request, if it is valid.</summary>
    public long? Identify(HttpContext context) => Identify(context, Tokens.In(context.Request));

    /// <summary>
    /// The id of the player whose token this is, if it is valid: a device may have another player since, who signed in there in another
    /// window. Features first do what is due for the player.
    /// </summary>
    public long? Identify(HttpContext context, string token)
    {
        if (Tokens.Read(token, Now) is not var (id, device) || Transact(() => Players.FindByDigest(device)?.Id) != id) return null;
        context.Note($"player {id}");
        ConnectionLimit.Recognise(context, id);
        CatchUp(feature => feature.CatchUp(Players.Find(id)!));
        return id;
    }

    /// <summary>
    /// Has all features do what is due, now and every minute. The first copy is made soon: the game may have been killed a moment after
    /// somebody paid, and may be killed again.
    /// </summary>
    public void Begin()
    {
        CatchUp(feature => feature.CatchUp());
        clock = Time.CreateTimer(_ => CatchUp(feature => feature.CatchUp()), null, Minute, Minute);
        copying = Time.CreateTimer(_ => Copy(), null, 3 * Second, 5 * Minute);
    }

    /// <summary>Makes a copy in a moment, since it should hold what has just been paid for. Whoever goes on paying doesn't put it off.</summary>
    public void CopySoon() => AfterSave(() =>
    {
        if (isCopyDue) return;
        isCopyDue = true;
        copying?.Change(Second, 5 * Minute);
    });

    /// <summary>Copies the players' file. Players can go on meanwhile: if there are many, it takes a second.</summary>
    void Copy()
    {
        lock (copier)
            try
            {
                Action? finish;
                lock (transaction)
                {
                    isCopyDue = false;
                    finish = ended ? null : Database.BeginCopy();
                }
                finish?.Invoke();
            }
            catch (Exception error) when (error is SqliteException or IOException or UnauthorizedAccessException or InvalidDataException)
            {
                Log.Error($"The players' file can't be copied: {error.Message}");
            }
    }

    /// <summary>A feature that fails stops neither the others nor the player's call.</summary>
    void CatchUp(Action<Feature> ask)
    {
        try { Transact(() => Array.ForEach(features, ask)); }
        catch (ObjectDisposedException) { }
        catch (Exception)
        {
            foreach (var feature in features)
                try { Transact(() => ask(feature)); }
                catch (Exception error) { Log.Error($"{feature.GetType().Name} can't catch up: {error}"); }
        }
    }

    public void Dispose()
    {
        clock?.Dispose();
        copying?.Dispose();
        Timers.Dispose();
        lock (copier)
            lock (transaction)
            {
                // The last copy. Nobody can pay for anything after it.
                Copy();
                Database.Dispose();
                ended = true;
            }
    }
}
