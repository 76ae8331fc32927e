using System.Text.Json.Serialization;

namespace GinRummy.Game;

/// <summary>A thing, whoever has it.</summary>
record InventoryItem
{
    public const string Fields = "name type amount clientConfig";

    public string name = "";

    /// <summary>The category that lists it.</summary>
    public string type = "";

    /// <summary>0: not owned.</summary>
    public long amount;

    /// <summary>How it looks and what it does, under any names.</summary>
    [JsonConverter(typeof(TextsConverter))]
    public Dictionary<string, string> clientConfig = [];
}
