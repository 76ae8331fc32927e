using System.Collections.Concurrent;

namespace GinRummy.PlayThrough.Tests;

/// <summary>Many players at once, each with a game and a server of their own, for whom time flies.</summary>
static class Crowd
{
    /// <param name="players">How many ("100"), or which ones ("100..200").</param>
    public static Range Read(string players) =>
        players.Split("..") is [var first, var end] ? int.Parse(first)..int.Parse(end) : ..int.Parse(players);

    /// <param name="play">The random numbers are different for each player, and the same in every run.</param>
    public static void Play(Range players, Action<Evening, Random> play, string? settings = null, params string[] opened)
    {
        var failures = new ConcurrentQueue<string>();
        var (next, end) = (players.Start.Value - 1, players.End.Value);
        // The players wait a lot. On their own threads they don't hold up the servers.
        var threads = Enumerable.Range(0, Math.Min(end - next - 1, 2 * Environment.ProcessorCount)).Select(_ => new Thread(() =>
        {
            for (int seed; (seed = Interlocked.Increment(ref next)) < end;)
                try { Play(seed); }
                catch (Exception error) { failures.Enqueue($"Player {seed}: {error}"); }
        })).ToList();
        threads.ForEach(thread => thread.Start());
        threads.ForEach(thread => thread.Join());
        if (!failures.IsEmpty) Assert.Fail(string.Join("\n", failures));

        void Play(int seed)
        {
            var evening = new Evening
            {
                Seed = seed,
                HasOwnNumbers = true,
                Step = 1 / 20.0,
                IsHasty = true,
                Waits = """ "search": 0.2, "seating": 0.1, "result": 1, "draw": 1, "thinking": [0.1, 0.6] """,
                Settings = settings,
                Opened = opened,
            };
            try
            {
                evening.OpenServer().Wait();
                play(evening.Start(), new(seed));
            }
            finally { evening.DisposeAsync().AsTask().Wait(); }
        }
    }
}
