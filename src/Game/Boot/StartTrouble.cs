namespace GinRummy.Game;

/// <summary>
/// Tells the player why the game can't start, and lets them try again or quit. It needs nothing from the game except its texts.
/// </summary>
static class StartTrouble
{
    /// <summary>Completes when the player wants to try again.</summary>
    public static async Task Show(SceneObject canvas, Exception error)
    {
        var texts = new LocalizationService();
        texts.LoadAppLocale("");
        var (message, again) = (canvas.Add("Trouble").Fill(), new TaskCompletionSource());
        var panel = message.AddDialog(460);
        panel.AddTitle(Text("title"));
        var reason = ReasonOf(error);
        panel.AddBody(Text(reason));
        panel.AddText(error.Message, Look.Note);
        var (quit, retry) = panel.AddChoice(Text("quit"), Text(reason == "lost" ? "anew" : "again"));
        quit.OnClick(canvas.Stage.Quit);
        retry.OnClick(again.SetResult);
        await again.Task;
        message.Destroy();

        string Text(string key) => texts.LocalizeString("boot.trouble." + key) ?? "";
    }

    /// <summary>Begins the numbers of Windows' errors. Linux and macOS number theirs from 1.</summary>
    const int OfWindows = unchecked((int)0x80070000);

    static readonly int[] ReadOnlyDisk = [30, OfWindows | 19],
        // A user may have used up their share of a disk that has room for others. Linux and macOS don't agree on a number for that.
        FullDisk = [28, 122, 69, OfWindows | 39, OfWindows | 112, OfWindows | 1295];

    static string ReasonOf(Exception error) => error switch
    {
        UnauthorizedAccessException => "denied",
        IOException when ReadOnlyDisk.Contains(error.HResult) => "denied",
        InvalidDataException when error.Data.Contains("IsPlayerLost") => "lost",
        InvalidDataException when error.Data.Contains("IsSetting") => "setting",
        InvalidDataException => "damaged",
        IOException when FullDisk.Contains(error.HResult) => "full",
        // If the disk gets full a moment later, the server's database says so only in words.
        _ when error.Message.Contains("disk is full") => "full",
        _ => "other",
    };
}
