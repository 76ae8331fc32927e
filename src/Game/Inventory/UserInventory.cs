namespace GinRummy.Game;

/// <summary>One of the player's things, or one that the player could have.</summary>
sealed class UserInventoryItem
{
    const string Active = "ACTIVE";

    public string name = "", type = "";
    public long amount, expireTs;
    public PropertiesForActiveItems active = new();
    public Dictionary<string, string> clientConfig = [];

    /// <summary>The message that announced it; null once the player has seen it.</summary>
    public string? inboxId;

    /// <summary>The item's place in the order in which things are shown.</summary>
    public int priority;

    public static UserInventoryItem FromInventoryItem(InventoryItem item) =>
        new() { name = item.name, type = item.type, amount = item.amount, clientConfig = new(item.clientConfig) };

    public static UserInventoryItem FromOwnedItem(OwnedItem item)
    {
        var own = FromInventoryItem(item);
        (own.expireTs, own.active) = (item.expireTs, item.active ?? new());
        return own;
    }

    /// <summary>Whether the item is in use.</summary>
    public bool IsActive
    {
        get => active.status == Active;
        set => active = new(value ? Active : null);
    }

    public bool IsNew() => inboxId != null;

    /// <summary>Players are only ever lent it.</summary>
    public bool IsTemporary => bool.TryParse(clientConfig.GetValueOrDefault(ItemProperties.IsTemporary), out var isTemporary) && isTemporary;

    public bool IsBooster => type is InventoryItemType.XpBoost or InventoryItemType.TrophyBoost;

    /// <summary>The player can have many of this item, and each can be used once.</summary>
    public bool IsUsedUp => IsBooster || type is InventoryItemType.NoEntryFee or InventoryItemType.EventTicket or InventoryItemType.Joker
        || clientConfig.GetValueOrDefault(ItemProperties.Consumable) == "true";

    /// <summary>One of this item is being used up right now.</summary>
    public bool inProgress;
}

/// <summary>All of the player's things, by category. The state and <see cref="InventoryService"/> share it.</summary>
sealed class UserInventory
{
    public readonly OrderedDictionary<string, List<UserInventoryItem>> inventory = [];
    public readonly Dictionary<string, ActivationGroup> activationGroups = [];

    /// <param name="inbox">The server's messages, some of which announce new items.</param>
    public static UserInventory From(Inventory things, List<Message>? inbox = null)
    {
        var result = new UserInventory();
        foreach (var category in things.inventoryCategories)
        {
            result.Category(category.category).AddRange(category.items.Select(UserInventoryItem.FromOwnedItem));
            result.activationGroups[category.category] = category.activationGroup;
        }
        result.UpdateInboxFlag(inbox ?? []);
        return result;
    }

    public IEnumerable<UserInventoryItem> Items => inventory.Values.SelectMany(items => items);

    public UserInventoryItem? GetItem(string? name) =>
        string.IsNullOrWhiteSpace(name) ? null : Items.FirstOrDefault(item => item.name == name);

    public List<UserInventoryItem> GetItemsOf(string category) => inventory.GetValueOrDefault(category) ?? [];

    /// <summary>Marks the items that a message names as new. Items that a message only mentions count as seen.</summary>
    public void UpdateInboxFlag(List<Message> inbox)
    {
        foreach (var message in inbox.Where(message => message.type != TablesService.OpeningMessage))
            foreach (var attribute in message.attributes)
                if (GetItem(attribute.value) is { } item)
                    item.inboxId = attribute.name == "name" ? message.messageId : null;
    }

    /// <summary>Only one item of the category can be in use. Such things aren't used up, so one of each is enough.</summary>
    public bool IsSingle(string category) => activationGroups.TryGetValue(category, out var group) && group == ActivationGroup.SINGLE;

    /// <summary>Puts the category's items out of use if only one of them can be in use.</summary>
    public void ClearSelection(string category)
    {
        if (!IsSingle(category)) return;
        foreach (var item in GetItemsOf(category)) item.IsActive = false;
    }

    /// <summary>Sets an item's amount; one that is not listed yet is added to the category.</summary>
    public UserInventoryItem UpdateBalance(string itemName, long newAmount, string category, out long oldBalance)
    {
        if (SuitcaseUtil.IsSuitcase(category)) category = InventoryItemType.Box;
        var items = Category(category);
        var item = items.Find(item => item.name == itemName);
        if (item == null) items.Add(item = new() { name = itemName, type = category });
        oldBalance = item.amount;
        item.amount = newAmount;
        return item;
    }

    List<UserInventoryItem> Category(string name)
    {
        if (!inventory.TryGetValue(name, out var items)) inventory.Add(name, items = []);
        return items;
    }
}
