using System.Text.Json.Serialization;

namespace GinRummy.Game;

/// <summary>The player's things, as the server lists them.</summary>
sealed record Inventory
{
    public Currencies currencies = new();
    public List<InventoryCategoryWithItems> inventoryCategories = [];
}

sealed record Currencies(long chips = 0, long gems = 0);

sealed record InventoryCategoryWithItems
{
    public string category = "";

    [JsonConverter(typeof(WireText<ActivationGroup>))]
    public ActivationGroup activationGroup;

    public List<OwnedItem> items = [];
}

/// <summary>How many items of a category can be in use. Only <see cref="SINGLE"/> takes the others out of use.</summary>
enum ActivationGroup { SINGLE, MULTIPLE, SINGLE_STACKABLE, MULTIPLE_STACKABLE, NONE, UNKNOWN }

/// <summary>An item that the player has, or could have.</summary>
sealed record OwnedItem : InventoryItem
{
    /// <summary>When the item expires, in Unix seconds; 0: never.</summary>
    public long expireTs;

    public PropertiesForActiveItems? active;
}

/// <summary>"ACTIVE" while the item is in use.</summary>
sealed record PropertiesForActiveItems(string? status = null);

/// <summary>The order in which the player sees the things.</summary>
sealed record InventoryClientConfig
{
    public List<string> inventoryCategoryOrder = [], inventoryItemOrder = [], inventoryTabOrder = [];
    public List<InventoryTab> inventoryTabs = [];
}

sealed record InventoryTab
{
    public string name = "";
    public List<string> categories = [];
}

partial record VelloranUserData
{
    [Asks($$"""
        currencies {chips gems} inventoryCategories {activationGroup category items { {{InventoryItem.Fields}} expireTs active {status} } }
        """)]
    public Inventory? inventory;
}

partial record GameResult { public MatchInventory? inventory; }

/// <summary>How much the player has of each thing after a match.</summary>
sealed record MatchInventory { public List<MatchInventoryCategory> inventoryCategories = []; }

sealed record MatchInventoryCategory(string category = "") { public List<Reward> items = []; }

partial record VelloranConfiguration { public InventoryClientConfig? inventory_client_config; }

partial struct AppState
{
    /// <summary>The same object that <see cref="InventoryService"/> works on.</summary>
    public UserInventory? inventory;

    /// <summary>Chips.</summary>
    public long softCurrencyBalance;

    /// <summary>Gems.</summary>
    public long hardCurrencyBalance;

    /// <summary>The inventory is out of date, and has to be reloaded.</summary>
    public bool inventoryUpdateNeeded;

    public InventoryClientConfig? inventoryClientConfig;

    public void SetInventory(Inventory things, List<Message>? inbox = null)
    {
        (softCurrencyBalance, hardCurrencyBalance) = (things.currencies.chips, things.currencies.gems);
        inventory = UserInventory.From(things, inbox);
    }
}
