namespace GinRummy.Game;

/// <summary>Shows the latest lines of the log on top of the game.</summary>
sealed class LogConsole(Stage stage) : IDisposable
{
    const int Lines = 12, Longest = 160;

    readonly CircularQueue<string> lines = new(Lines);
    Label? label;

    /// <summary>Shows or hides the lines.</summary>
    public void Toggle()
    {
        EngineConsole.Written -= Write;
        if (label != null)
        {
            label.Object.Parent!.Destroy();
            label = null;
            return;
        }
        var panel = stage.Overlay.Canvas.Add<Shade>("Log").Along(Edge.Bottom, 230);
        panel.Colour = new(4, 8, 20, 190);
        panel.Object.Touchable = false;
        label = panel.Object.AddPlayersText("", Look.Note with { Size = 13 }, Corner.BottomLeft).Fill(10, 6, 10, 6);
        EngineConsole.Written += Write;
    }

    public void Dispose() => EngineConsole.Written -= Write;

    void Write(ConsoleLine line) => stage.Post(() =>
    {
        lines.Enqueue(line.Text.Split('\n')[0] is var text && text.Length > Longest ? text[..Longest] : text);
        label?.Text = string.Join('\n', lines);
    });
}
