using System.Diagnostics;
using GinRummy.Server;
using GinRummy.Server.Tests;

// Matches without a server, on a clock that jumps ahead: whether they keep to the rules, how many can be played in a second, and how well
// the computer plays.
const int Checked = 10_000, Compared = 5_000;

var settings = new Blocks(Path.Combine(AppContext.BaseDirectory, "assets", "server"), null).Read<Settings>("settings");

Console.WriteLine($"without a referee {Measure(Checked, Play):0} matches a second");
var (rounds, regrets) = (0, 0);
Console.WriteLine(
    $"with a referee    {Measure(Checked, Watch):0} matches a second, {rounds} rounds, all by the rules; {regrets} cards were taken and soon thrown away");
foreach (var skill in new[] { 1, 0.75, 0.5, 0.25, 0 })
    Console.WriteLine($"skill {skill,-4}        wins {Compare(skill):0.0 %} of {Compared} matches against a plain player");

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
    Interlocked.Add(ref regrets, referee.Regrets);
}

double Compare(double skill)
{
    var wins = 0;
    Parallel.For(0, Compared, seed =>
    {
        var (table, seat) = (new JumpingTable("target", settings.Rules["target"], settings.Waits, seed), seed % 2);
        table.Seat(seat, (match, random) => new CardSharp(match, seat, random, table, settings.Waits.Thinking, skill));
        table.Seat(1 - seat, (match, random) => new PlainPlayer(match, 1 - seat, random, table));
        if (table.Play().Winner == seat) Interlocked.Increment(ref wins);
    });
    return (double)wins / Compared;
}
