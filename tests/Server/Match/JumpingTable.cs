namespace GinRummy.Server.Tests;

/// <summary>A table without a server, whose clock jumps to the next thing that happens: a match takes no time.</summary>
sealed class JumpingTable : ITable
{
    readonly PriorityQueue<Alarm, (double, int)> ahead = new();
    readonly int seed;
    int count;

    /// <param name="deck">Shuffles the cards. Null: the seed does.</param>
    public JumpingTable(string variant, MatchRules rules, Waits waits, int seed, Random? deck = null)
    {
        this.seed = seed;
        Match = new(variant, rules, waits, deck ?? new(seed), this);
    }

    public Match Match { get; }
    public double Time { get; private set; }
    public Verdict? Verdict { get; private set; }

    /// <summary>The players at the table.</summary>
    public Action<string, object?>[] Players { get; } = [(_, _) => { }, (_, _) => { }];

    /// <param name="make">Makes the player from the match and their own random generator.</param>
    public void Seat(int seat, Func<Match, Random, Opponent> make)
    {
        var player = make(Match, new(2 * seed + seat));
        Players[seat] = (_, message) => player.Hear(message);
    }

    public void Tell(int seat, string key, object? value) => Players[seat](key, value);

    public IDisposable Later(double seconds, Action act)
    {
        var alarm = new Alarm(act);
        ahead.Enqueue(alarm, (Time + seconds, count++));
        return alarm;
    }

    public void End(Verdict verdict) => Verdict = Verdict == null ? verdict : throw new InvalidOperationException("The match ends twice.");

    /// <returns>False if nothing will ever happen again.</returns>
    public bool Step()
    {
        if (!ahead.TryDequeue(out var alarm, out var due)) return false;
        Time = due.Item1;
        alarm.Ring();
        return true;
    }

    /// <summary>Lets time pass, with all that happens meanwhile.</summary>
    public void Pass(double seconds)
    {
        var isOver = false;
        Later(seconds, () => isOver = true);
        while (!isOver) Step();
    }

    public Verdict Play(Action? afterEachStep = null)
    {
        Match.Ready(0);
        Match.Ready(1);
        while (Verdict == null)
        {
            if (!Step()) throw new InvalidOperationException("The match hangs.");
            afterEachStep?.Invoke();
        }
        return Verdict;
    }

    sealed class Alarm(Action act) : IDisposable
    {
        bool isOff;

        public void Ring()
        {
            if (!isOff) act();
        }

        public void Dispose() => isOff = true;
    }
}
