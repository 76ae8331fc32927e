namespace GinRummy.Game;

/// <summary>Leads to the player's things, and counts the new ones.</summary>
sealed class InventoryShortcut(InventoryService inventory, LocalizationService texts, Stage stage) : IHomeShortcut
{
    public string Name => "Inventory";

    public HomeItem? Find(AppState state)
    {
        var news = inventory.GetNewItems().Length;
        texts.SetLocaleData(LocaleDataKeys.InventoryNewItemsAmount, news);
        return stage.Scenes.Knows(SceneNames.Inventory)
            ? new("Reward_Bundle", "home.shortcuts.inventory.label", "home.shortcuts.inventory.note", new TakeShortcutAction(SceneNames.Inventory)) { Tracked = "open_inventory", Badge = $"{news}" }
            : null;
    }
}

/// <summary>Calls the player home when new things have come while he was elsewhere.</summary>
sealed class NewItemsBadge(InventoryService inventory, Stage stage) : IBottomBarBadge
{
    readonly HashSet<string> seen = [];

    public BottomBarNotification? GetNotification(AppState state)
    {
        var news = inventory.GetNewItems().Select(item => item.name);
        if (state.currentScene == SceneNames.Home) seen.UnionWith(news);
        return stage.Scenes.Knows(SceneNames.Inventory) && !seen.IsSupersetOf(news) ? new("home", "!") : null;
    }
}
