namespace GinRummy.Game.Tests;

public sealed class EngineLogForwarderTests : IDisposable
{
    readonly GameStage game = new(bindings => bindings.Single<EngineLogForwarder>());

    public void Dispose() => game.Dispose();

    /// <summary>The forwarded lines that contain this word. Other tests write to the same console.</summary>
    List<(string Type, string Message, string Source)> Forwarded(string word)
    {
        game.Test.Frame();
        return
        [
            .. from tracked in game.Tracking.Events.ToArray()
               where tracked.Name == "Error_Tracing" && ((string)tracked.Parameters!["message"]!).Contains(word)
               select ((string)tracked.Parameters!["type"]!, (string)tracked.Parameters["message"]!,
                   (string?)tracked.Parameters.GetValueOrDefault("src") ?? ""),
        ];
    }

    [Fact]
    public void Warnings_and_errors_are_told_with_their_place()
    {
        EngineConsole.Info("Forwarded plain line");
        EngineConsole.Warn("Game/Boot/Boot.cs:42 Forwarded\nin two lines");
        EngineConsole.Error("Forwarded error");
        EngineConsole.Error(new InvalidOperationException("Forwarded exception"));
        var told = Forwarded("Forwarded");
        Assert.Equal(("Warning", "Forwarded\nin two lines", "Game/Boot/Boot.cs:42"), told[0]);
        Assert.Equal(("Error", "Forwarded error"), (told[1].Type, told[1].Message));
        Assert.Contains(nameof(Warnings_and_errors_are_told_with_their_place), told[1].Source);
        Assert.Equal(("Exception", "InvalidOperationException: Forwarded exception", "InvalidOperationException: "), told[2]);
        Assert.Equal(3, told.Count);
    }

    [Fact]
    public void Some_lines_are_not_reported()
    {
        game.Game.Resolve<EngineLogForwarder>().AddWordFilter("secretive");
        EngineConsole.Warn("A secretive line");
        EngineConsole.Warn("Tracking event size exceeds the limit (category=dev, event=Error_Tracing)");
        Assert.Empty(Forwarded("secretive"));
        Assert.Empty(Forwarded("event size"));
    }
}
