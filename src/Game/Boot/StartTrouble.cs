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

    static string ReasonOf(Exception error) => error switch
    {
        UnauthorizedAccessException => "denied",
        InvalidDataException when error.Data.Contains("IsPlayerLost") => "lost",
        InvalidDataException => "damaged",
        _ when IsDiskFull(error) => "full",
        _ => "other",
    };

    /// <summary>Linux and Windows report a full disk with an error number, the server's database only in words.</summary>
    static bool IsDiskFull(Exception error) =>
        error is IOException && (error.HResult & 0xFFFF) is 28 or 112 || error.Message.Contains("disk is full");
}
