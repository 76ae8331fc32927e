using System.Text.RegularExpressions;

namespace GinRummy.Game;

/// <summary>
/// The text of a countdown. It refers to a time format that many countdowns share, such as "{{timeFormat.short}}". Each countdown gets a
/// copy of the format that shows its own values.
/// </summary>
sealed partial class CountdownText
{
    readonly string id;
    readonly LocalizationService texts;

    public CountdownText(string id, LocalizationService texts)
    {
        (this.id, this.texts) = (id, texts);
        CreateTimeFormatKeyById();
    }

    void CreateTimeFormatKeyById()
    {
        if (!texts.HasContent(id))
        {
            EngineConsole.Warn($"CountdownTask: timer key with id: '{id}' was not defined in localization file.");
            return;
        }
        if (NamedFormat().Match(texts.GetRawDataById(id) ?? "") is not { Success: true } named) return;
        var format = named.Groups[1].Value;
        if (!texts.HasContent(format))
        {
            EngineConsole.Warn($"CountdownTask: time format with id: '{format}' does not exists.");
            return;
        }
        texts.ParseAndUpdate(ReplaceTimeIndicatorKeys(texts.GetRawDataById(format) ?? "", id), "");
        EngineConsole.Info($"CountdownTask: timer key with id '{id}' successfully created with time format: '{format}'");
    }

    /// <summary>Puts a countdown's id into a time format: "{hours:00}" becomes "{id.hours:00}".</summary>
    public static string ReplaceTimeIndicatorKeys(string xmlString, string key)
    {
        var content = FormatTag().Replace(xmlString, "").Replace("{textKey}", key).Replace("{conditionVar}", key + ".timeformat");
        return Unit().Replace(content, unit => $"{{{key}.{unit.Groups[1]}}}");
    }

    public void Show(TimeSpan remaining, long wholeSeconds)
    {
        Set("timeformat",
            remaining switch { { Days: > 0 } => "days", { Hours: > 0 } => "hours", { Minutes: > 0 } => "minutes", _ => "seconds" });
        Set("days", remaining.Days);
        Set("hours", remaining.Hours);
        Set("minutes", remaining.Minutes);
        Set("seconds", remaining.Seconds);
        Set("countdownseconds", wholeSeconds);
    }

    public void Finish() => Set("timeformat", "finished");

    void Set(string part, string value) => texts.SetLocaleData($"{id}.{part}", value);
    void Set(string part, long value) => texts.SetLocaleData($"{id}.{part}", value);

    [GeneratedRegex("{{(.+?)}}")]
    private static partial Regex NamedFormat();

    [GeneratedRegex("</*timeFormat>")]
    private static partial Regex FormatTag();

    [GeneratedRegex("{((?:days|hours|minutes|seconds)[^}]*)}")]
    private static partial Regex Unit();
}
