using System.Collections.Concurrent;
using System.Diagnostics;
using GinRummy.Server;
using GinRummy.Server.Tests;

// Matches without a server, on a clock that jumps ahead: whether they keep to the rules, how many can be played in a second, and how well
// and how much like a person the computer plays.
const int Checked = 10_000, Compared = 5_000, Watched = 3_000;

var settings = new SettingsFiles(Path.Combine(AppContext.BaseDirectory, "assets", "server"), null).Read<Settings>("settings");

Console.WriteLine($"without a referee {Measure(Checked, Play):0} matches a second");
var rounds = 0;
Console.WriteLine($"with a referee    {Measure(Checked, Watch):0} matches a second, {rounds} rounds, all by the rules");

Console.WriteLine($"""

    won against a plain player ({string.Join(", ", settings.Variants)}), and what no person would do:
    - sets       third and fourth cards of a rank that were left on the pile, though they would have saved points
    - runs       hands laid open that still lacked a card which the player had left on the pile, in 100 rounds
    - useless    cards of seven or more among those taken, which joined no meld and allowed no knock
    - back       cards thrown back within three turns, in 100 rounds
    - low        aces and twos thrown while a face card was kept that lay in no meld, in 100 rounds
    - pairs      pairs torn apart while a single card was kept that counted at least as much, in 100 rounds
    - fed        cards thrown that went with one that the other had taken, while a safe single one was kept, in 100 rounds

    skill  won                     sets    runs   useless  back   low    pairs  fed
    """);
foreach (var skill in new[] { 0, 0.125, 0.25, 0.5, 1 })
{
    var won = string.Concat(settings.Variants.Select(variant => $"{Compare(skill, variant),-8:0.0 %}"));
    var players = new ConcurrentBag<Onlooker>();
    Parallel.For(0, Watched, seed =>
    {
        var table = Open(seed, skill, skill);
        for (var seat = 0; seat < 2; seat++) players.Add(new(table, seat));
        table.Play();
    });
    Console.WriteLine($"{skill,-7}{won}{Share(one => one.Missed, one => one.Offered),-8:0.0 %}"
        + $"{100 * Share(one => one.Overlooked, one => one.Rounds),-7:0.0}{Share(one => one.Useless, one => one.Taken),-9:0.0 %}"
        + $"{100 * Share(one => one.ThrownBack, one => one.Rounds),-7:0.0}{100 * Share(one => one.LowThrown, one => one.Rounds),-7:0.0}"
        + $"{100 * Share(one => one.PairsTorn, one => one.Rounds),-7:0.0}{100 * Share(one => one.Fed, one => one.Rounds):0.0}");

    double Share(Func<Onlooker, int> part, Func<Onlooker, int> whole) => (double)players.Sum(part) / players.Sum(whole);
}

double Measure(int matches, Action<int> play)
{
    var start = Stopwatch.GetTimestamp();
    Parallel.For(0, matches, play);
    return matches / Stopwatch.GetElapsedTime(start).TotalSeconds;
}

JumpingTable Open(int seed, double skill, double other)
{
    var variant = settings.Variants[seed % settings.Variants.Length];
    var table = new JumpingTable(variant, settings.Rules[variant], settings.Waits, seed);
    table.Seat(0, (match, random) => new CardSharp(match, 0, random, table, settings.Waits.Thinking, skill));
    table.Seat(1, (match, random) => new CardSharp(match, 1, random, table, settings.Waits.Thinking, other));
    return table;
}

void Play(int seed) => Open(seed, 1, 0.5).Play();

void Watch(int seed)
{
    var table = Open(seed, 1, 0.5);
    var referee = new Referee(table, settings.Rules[settings.Variants[seed % settings.Variants.Length]]);
    referee.CheckEnd(table.Play(referee.CheckCards));
    Interlocked.Add(ref rounds, referee.Rounds);
}

double Compare(double skill, string variant)
{
    var wins = 0;
    Parallel.For(0, Compared, seed =>
    {
        var (table, seat) = (new JumpingTable(variant, settings.Rules[variant], settings.Waits, seed), seed % 2);
        table.Seat(seat, (match, random) => new CardSharp(match, seat, random, table, settings.Waits.Thinking, skill));
        table.Seat(1 - seat, (match, random) => new PlainPlayer(match, 1 - seat, random, table));
        if (table.Play().Winner == seat) Interlocked.Increment(ref wins);
    });
    return (double)wins / Compared;
}
