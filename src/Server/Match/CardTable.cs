namespace GinRummy.Server;

/// <summary>A table where a match is played, with people and computer players.</summary>
sealed class CardTable : ITable
{
    readonly World world;
    readonly Action<Verdict> ended;
    readonly Seat?[] seats = new Seat?[2];
    readonly Opponent?[] opponents = new Opponent?[2];
    readonly Match match;
    readonly TaskCompletionSource booked = new(TaskCreationOptions.RunContinuationsAsynchronously);

    public CardTable(World world, RunningMatch running, Action<Verdict> ended)
    {
        (this.world, this.ended) = (world, ended);
        var settings = world.Settings;
        match = new Match(running.Variant, settings.Rules[running.Variant], settings.Waits, world.NewShuffler(), this);
        for (var index = 0; index < 2; index++)
        {
            var (player, other) = (world.Players.Find(running.Entrants[index].Player)!,
                world.Players.Find(running.Entrants[1 - index].Player)!);
            if (player.Computer == null) seats[index] = new(world, match, index, player.Id);
            else opponents[index] = world.Computers.Seat(player, other, match, index, this);
        }
        for (var index = 0; index < 2; index++)
            if (opponents[index] != null) match.Ready(index);
    }

    /// <summary>Done once the winnings are booked, or the fees given back.</summary>
    public Task Booked => booked.Task;

    public IEnumerable<Seat> Seats => seats.OfType<Seat>();

    /// <inheritdoc cref="Match.Cards"/>
    public IReadOnlyList<Card>[] Cards => match.Cards;

    public void Leave(int seat) => match.Leave(seat);

    public void Tell(int seat, string key, object? value)
    {
        seats[seat]?.Tell(key, value);
        opponents[seat]?.Hear(value);
    }

    public IDisposable Later(double seconds, Action act) => world.Timers.Set(TimeSpan.FromSeconds(seconds), act);

    /// <summary>The players hear of the end once it is booked.</summary>
    public void End(Verdict verdict)
    {
        foreach (var seat in Seats) seat.IsHeldBack = true;
        ended(verdict);
    }

    public void Release()
    {
        foreach (var seat in Seats)
        {
            seat.IsHeldBack = false;
            seat.Flush();
        }
        booked.TrySetResult();
    }
}
