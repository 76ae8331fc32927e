namespace GinRummy.Server;

/// <summary>How texts travel on the sockets of the lobby and of the tables.</summary>
static class Frame
{
    /// <summary>The length, a "|", and the text. A "|" within the text would end it too early, so it is written as a code.</summary>
    public static string Of(string json)
    {
        json = json.Replace("|", "\\u007c", StringComparison.Ordinal);
        return $"{json.Length}|{json}";
    }

    /// <summary>The first frame of every socket.</summary>
    public static string Greeting(string id, World world) => $"{id}|{world.Time.GetUtcNow().ToUnixTimeMilliseconds()}";
}
