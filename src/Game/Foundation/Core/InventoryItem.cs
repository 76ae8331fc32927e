using System.Text.Json.Serialization;

namespace GinRummy.Game;

/// <summary>Something that players can own or win; chips and gems are items too.</summary>
record InventoryItem
{
    public const string Fields = "name type amount clientConfig";

    public string name = "";

    /// <summary>The category that it is listed in.</summary>
    public string type = "";

    /// <summary>0 if the player doesn't own it.</summary>
    public long amount;

    /// <summary>How the item looks and what it does. The keys depend on the kind of item.</summary>
    [JsonConverter(typeof(TextsConverter))]
    public Dictionary<string, string> clientConfig = [];
}
