using System.Diagnostics;

namespace GinRummy.PlayThrough.Tests;

/// <summary>The real program, started more than once, in windows that nobody sees.</summary>
public sealed class RunningGameTests : IDisposable
{
    const string Link = "com.velloran.cardgame://?goto=shop";

    readonly string folder = Directory.CreateTempSubdirectory("gin-running").FullName;
    readonly List<Process> games = [];

    Process Start(params string[] link)
    {
        var program = Path.Combine(AppContext.BaseDirectory, "GinRummy.Desktop");
        var start = new ProcessStartInfo(program, ["--player", "anna", .. link]);
        foreach (var place in new[] { "XDG_DATA_HOME", "TMPDIR" }) start.Environment[place] = folder;
        start.Environment["SDL_VIDEO_DRIVER"] = "dummy";
        foreach (var screen in new[] { "DISPLAY", "WAYLAND_DISPLAY" }) start.Environment.Remove(screen);
        games.Add(Process.Start(start)!);
        return games[^1];
    }

    async Task UntilFollowed()
    {
        var log = Path.Combine(folder, "GinRummy", "players", "anna", "app.log");
        while (!File.Exists(log) || !File.ReadAllText(log).Contains($"Deeplink followed: {Link}"))
            await Task.Delay(100, TestContext.Current.CancellationToken);
        File.Delete(log);
    }

    public void Dispose()
    {
        foreach (var game in games)
        {
            game.Kill();
            game.WaitForExit();
        }
        Directory.Delete(folder, true);
    }

    [Fact(Timeout = 60_000)]
    public async Task Starting_the_game_again_hands_the_link_to_the_first_one_unless_that_was_killed()
    {
        Assert.SkipUnless(OperatingSystem.IsLinux(), "Elsewhere, the server would use the player's own files");
        var cancel = TestContext.Current.CancellationToken;
        var first = Start(Link);
        await UntilFollowed();
        var second = Start(Link);
        await second.WaitForExitAsync(cancel);
        Assert.Equal(0, second.ExitCode);
        await UntilFollowed();

        first.Kill();
        await first.WaitForExitAsync(cancel);
        Start(Link);
        await UntilFollowed();
    }

    [Fact(Timeout = 60_000)]
    public async Task Nobody_else_can_open_the_folder_any_more_that_an_earlier_version_has_made()
    {
        if (!OperatingSystem.IsLinux()) return;
        const UnixFileMode Private = UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute;
        var made = Directory.CreateDirectory(Path.Combine(folder, "GinRummy"), Private | UnixFileMode.OtherExecute);
        Start(Link);
        await UntilFollowed().WaitAsync(TestContext.Current.CancellationToken);
        Assert.Equal(Private, File.GetUnixFileMode(made.FullName));
    }

    [Theory(Timeout = 60_000)]
    [InlineData("--help", 0), InlineData("--version", 0), InlineData("--setings", 2), InlineData("--settings", 2)]
    public async Task A_question_or_a_mistake_in_the_terminal_is_answered_without_opening_a_game(string option, int exitCode)
    {
        var game = Start(option);
        await game.WaitForExitAsync(TestContext.Current.CancellationToken);
        Assert.Equal(exitCode, game.ExitCode);
        Assert.Empty(Directory.GetFileSystemEntries(folder));
    }
}
