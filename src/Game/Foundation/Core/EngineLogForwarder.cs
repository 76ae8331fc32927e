using System.Text.RegularExpressions;

namespace GinRummy.Game;

/// <summary>Reports every warning and error that players run into.</summary>
sealed partial class EngineLogForwarder(Stage stage, ITrackingService tracking, Device device) : IInitializable, IDisposable
{
    const string EventName = "Error_Tracing";

    readonly LoggerConfiguration filter = new();
    volatile bool isForwarding;

    public void Initialize() => EngineConsole.Written += OnWritten;
    public void Dispose() => EngineConsole.Written -= OnWritten;

    /// <summary>Lines that contain this word aren't sent.</summary>
    public void AddWordFilter(string word) => filter.AddToWordFilter(word);

    void OnWritten(ConsoleLine line)
    {
        // Warnings about a forwarded event, for example that it is too long, would be forwarded in turn, and so on for ever.
        if (line.Severity == Severity.Info || isForwarding || line.Text.Contains(EventName) || !filter.ShouldBeLogged(line.Text)) return;
        stage.Post(() => Forward(line));
    }

    void Forward(ConsoleLine line)
    {
        var (source, message) = FindSource(line.Text, line.Stack);
        var parameters = new Dictionary<string, object?>
        {
            ["type"] = line.Severity.ToString(),
            ["message"] = message,
            ["device_model"] = device.Model,
            ["app_version"] = device.AppVersion,
            ["platform"] = TrackingUtility.GetPlatform(),
        };
        if (source != null) parameters["src"] = source;
        isForwarding = true;
        try { tracking.TrackDev(EventName, parameters); }
        finally { isForwarding = false; }
    }

    /// <summary>
    /// The log's own lines begin with their place in the source. Others are identified by their first word and the last call.
    /// </summary>
    static (string? Source, string Text) FindSource(string text, string? stack)
    {
        if (Place().Match(text) is { Success: true } place) return (place.Groups[1].Value, place.Groups[2].Value);
        var call = stack?[..(stack.IndexOf(')') + 1)];
        var source = FirstWord().Match(text).Value + call;
        return (source == "" ? null : source, text);
    }

    [GeneratedRegex(@"^([A-Z]\S*\.cs:\d+) (.*)$", RegexOptions.Singleline)]
    private static partial Regex Place();

    [GeneratedRegex("^[A-Z][A-Za-z]*: ")]
    private static partial Regex FirstWord();
}
