namespace GinRummy.Framework.Tests;

/// <summary>The log and its rules are shared by the whole program, so no other tests run at the same time as these.</summary>
[CollectionDefinition(DisableParallelization = true), Collection(typeof(LogTests))]
public sealed class LogTests : IDisposable
{
    readonly List<(Severity, string)> console = [];
    readonly string folder = Directory.CreateTempSubdirectory().FullName;

    public LogTests()
    {
        EngineConsole.Written += Listen;
        Log.File.Path = Path.Combine(folder, "logs", "app.log");
    }

    void Listen(ConsoleLine line)
    {
        if (line.Text.Contains("LogTests")) console.Add((line.Severity, line.Text));
    }

    public void Dispose()
    {
        EngineConsole.Written -= Listen;
        Log.RemoveFilter();
        Directory.Delete(folder, recursive: true);
    }

    [Fact]
    public void Lines_go_to_the_console_with_their_source_unless_they_contain_a_filtered_word()
    {
        Log.AddWordFilter("Noise");
        Log.Trace("hi", "/usr/src/gin/src/Game/LogTests.cs", 42);
        Log.Warn("more noise", "LogTests.cs", 1);
        Log.Fatal("Noise!", "LogTests.cs", 2);
        new Log.Delegate("LogTests.cs", 3).Log("delegated");
        Log.Add(LogLevel.Off, "nothing", "LogTests.cs", 4);
        Assert.Equal([(Severity.Info, "Game/LogTests.cs:42 hi"), (Severity.Warning, "LogTests.cs:1 more noise"),
            (Severity.Info, "LogTests.cs:3 delegated")], console);
    }

    [Fact]
    public void The_last_rule_that_matches_decides_and_lines_without_one_are_dropped()
    {
        Log.SetFilter("Foo", LogLevel.Warn, LogTarget.File);
        Log.SetFilter("x*", LogLevel.Trace, LogTarget.Console);
        Log.SetFilter("FooBar", LogLevel.Error, LogTarget.None);
        Log.Info("1", "LogTests/Foo.cs", 1);
        Log.Warn("2", "LogTests/Foo.cs", 1);
        Log.Error("3", "LogTests/Bar.cs", 1);
        Log.Error("4", "LogTests/FooBar.cs", 1);
        Log.Warn("5", "LogTests/FooBar.cs", 1);
        Assert.Equal(["LogTests/Foo.cs:1 2", "LogTests/FooBar.cs:1 5"], console.Select(line => line.Item2));
        Assert.Equal(["LogTests/Foo.cs:1 2", "LogTests/FooBar.cs:1 5"], File.ReadAllLines(Log.File.Path));
    }

    [Fact]
    public void What_the_engine_reports_is_in_the_file_once()
    {
        EngineConsole.Warn("before there are rules");
        Log.SetFilter(".", LogLevel.Info, LogTarget.File);
        Log.Warn("1", "LogTests.cs", 1);
        EngineConsole.Info("2");
        EngineConsole.Warn("3");
        EngineConsole.Crash(new InvalidOperationException("4", new IOException("the cause")));
        var lines = File.ReadAllLines(Log.File.Path);
        Assert.Equal(["LogTests.cs:1 1", "2", "3"], lines[..3]);
        Assert.Contains(lines[3..], line => line.Contains("the cause"));
    }

    [Fact]
    public void The_file_rotates_when_it_exceeds_its_size()
    {
        var path = Log.File.Path;
        Log.File.Output(LogLevel.Info, "");
        File.WriteAllBytes(path, new byte[102_400]);
        Log.File.Output(LogLevel.Info, "last");
        Assert.False(File.Exists(path + ".1"));
        Log.File.Output(LogLevel.Info, "first");
        Log.File.Output(LogLevel.Info, "zweite Zeile: ä");
        Assert.Equal(["first", "zweite Zeile: ä"], File.ReadAllLines(path));
        Assert.Equal(102_400 + 4 + Environment.NewLine.Length, new FileInfo(path + ".1").Length);
    }

    [Fact]
    public async Task Threads_lose_no_lines_and_a_file_that_cannot_be_written_throws_nothing()
    {
        await Task.WhenAll(Enumerable.Range(0, 8).Select(thread => Task.Run(() =>
        {
            for (var i = 0; i < 100; i++) Log.File.Output(LogLevel.Info, $"{thread} {i}");
        })));
        Assert.Equal(800, File.ReadAllLines(Log.File.Path).Distinct().Count());

        Log.File.Path = Path.Combine(Log.File.Path, "below a file", "app.log");
        Log.File.Output(LogLevel.Info, "nowhere");
    }
}
