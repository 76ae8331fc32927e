using GinRummy.SelfPlay;

// The game plays itself in its window: dotnet run --project src/SelfPlay -- [evening] [lesson] [absence] [--results FILE]
Log.SetFilter(".", LogLevel.Warn, LogTarget.Console);
EngineConsole.Least = Severity.Warning;
(string Name, Func<Guest, Task> Play)[] tests =
[
    ("evening", guest => new BasicGamePlayTest(guest).Test()),
    ("lesson", guest => new FTUETest(guest).FirstGameplayTest()),
    ("absence", guest => new OpponentDisconnectedAfterAutomatch(guest).OpponentLeftAfterAutomatchTest()),
];
var lab = new TestLab(args is [.., "--results", var file] ? file : null);
// Or it shows the result of a match as described, and leaves the window open: … -- result lost streak level cards
if (args is ["result", .. var words])
{
    lab.Show(guest => new MadeUpResult(guest, words).Show());
    return lab.Failures;
}
lab.Reboot();
if (lab.Failures > 0) return lab.Failures;
foreach (var (name, play) in tests)
    if (args.Contains(name) || !tests.Any(test => args.Contains(test.Name))) lab.Play(name, play);
return lab.Failures;
