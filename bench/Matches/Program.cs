using System.Diagnostics;
using GinRummy.Server;
using GinRummy.Server.Tests;

var rules = new MatchRules(100, 10, 25, 31, 25, 0);
var waits = new Waits(3, 30, 2.5, 30, 45, 30, 4, 15, 4, 60, 60, [1, 3]);
var n = args.Length > 0 ? int.Parse(args[0]) : 2000;
for (int i = 1; i + 1 < args.Length; i += 2) typeof(CardSharp).GetField(args[i])!.SetValue(null, double.Parse(args[i + 1]));
var start = Stopwatch.GetTimestamp();
var (wins, rounds) = (0, 0);
Parallel.For(0, n, seed =>
{
    var table = new JumpingTable("target", rules, waits, seed);
    var me = seed % 2;
    var random = new Random(seed);
    var a = new CardSharp(table.Match, me, random, table, waits.Thinking, 1);
    var b = new PlainPlayer(table.Match, 1 - me, random, table);
    table.Players[me] = (_, v) => { if (v is RoundSetup) Interlocked.Increment(ref rounds); a.Hear(v); };
    table.Players[1 - me] = (_, v) => b.Hear(v);
    if (table.Play().Winner == me) Interlocked.Increment(ref wins);
});
Console.WriteLine($"{100.0 * wins / n:0.0} %  {n / Stopwatch.GetElapsedTime(start).TotalSeconds:0} matches/s {(double)rounds / n:0.0} rounds");
