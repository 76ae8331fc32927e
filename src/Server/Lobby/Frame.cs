namespace GinRummy.Server;

/// <summary>How texts are sent over the sockets of the lobby and the tables.</summary>
static class Frame
{
    /// <summary>The length, a "|", and the text. A "|" within the text would end it too early, so it is escaped.</summary>
    public static string Of(string json)
    {
        json = json.Replace("|", "\\u007c", StringComparison.Ordinal);
        return $"{json.Length}|{json}";
    }

    /// <summary>The first frame of every socket.</summary>
    public static string Greeting(string id, World world) => $"{id}|{world.UtcNow.ToUnixTimeMilliseconds()}";
}
