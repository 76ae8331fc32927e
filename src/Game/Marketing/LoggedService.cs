namespace GinRummy.Game;

/// <summary>
/// A service elsewhere that wants to hear what players do. This version of the game has no line to it: what it
/// would hear stands in the log.
/// </summary>
sealed class LoggedService(string name)
{
    /// <param name="keys">From the settings. Without them the service wouldn't let the game in.</param>
    public void Start(params string[] keys) => Tell(keys.Contains("") ? "starts without its keys" : "starts");

    public void Tell(string what, Dictionary<string, object?>? details = null) =>
        Log.Info($"{name} {what}{string.Concat((details ?? []).Select(detail => $", {detail.Key} {detail.Value}"))}");
}
