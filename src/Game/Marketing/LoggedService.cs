namespace GinRummy.Game;

/// <summary>
/// An outside service that wants to know what players do. This version of the game isn't connected to it: what it would be told is only
/// written to the log.
/// </summary>
sealed class LoggedService(string name)
{
    /// <param name="keys">From the settings. Without them the service would turn the game away.</param>
    public void Start(params string[] keys) => Tell(keys.Contains("") ? "started without its keys" : "started");

    public void Tell(string what, Dictionary<string, object?>? details = null) =>
        Log.Info($"Not sent to {name}: {what}{string.Concat((details ?? []).Select(detail => $", {detail.Key} {detail.Value}"))}");
}
