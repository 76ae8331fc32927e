namespace GinRummy.Server;

/// <summary>Everything that a player can own, as written in assets/server/items.json.</summary>
sealed class Catalogue(Dictionary<string, Category> categories)
{
    readonly Dictionary<string, Item> items = categories
        .SelectMany(category => category.Value.Items.Select(item => new Item(item.Key, category.Key, category.Value.ConfigOf(item.Value))))
        .ToDictionary(item => item.Name);

    public IEnumerable<string> Types => categories.Keys;

    public Item? Find(string? name) => name == null ? null : items.GetValueOrDefault(name);

    public IEnumerable<Item> Boosters => items.Values.Where(item => item.IsBooster);

    public IEnumerable<Item> Of(string type) => items.Values.Where(item => item.Type == type);

    public string ActivationOf(string type) => categories[type].ActivationGroup;
}

/// <param name="ActivationGroup">"SINGLE" if only one of its items can be in use, "NONE" if they aren't put to use at all.</param>
/// <param name="All">What the client has to know about every item of this type.</param>
/// <param name="Items">The items, with what else the client has to know about each.</param>
sealed record Category(string ActivationGroup, Dictionary<string, string> All, Dictionary<string, Dictionary<string, string>> Items)
{
    public Dictionary<string, string> ConfigOf(Dictionary<string, string> item) =>
        new([.. All.ExceptBy(item.Keys, entry => entry.Key), .. item]);
}

sealed record Item(string Name, string Type, Dictionary<string, string> ClientConfig)
{
    /// <summary>Whether players take it into a match.</summary>
    public bool IsBooster => ClientConfig.GetValueOrDefault("category") == "booster";

    /// <summary>What clients are told about the item.</summary>
    public OwnedItem OwnedBy(Player player) => new(Name, player.Has(Name), Type, ClientConfig);
}
