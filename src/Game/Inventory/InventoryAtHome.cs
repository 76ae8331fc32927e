namespace GinRummy.Game;

/// <summary>Leads to the player's things, and counts the new ones.</summary>
sealed class InventoryShortcut(InventoryService inventory, LocalizationService texts, Stage stage) : IHomeShortcut
{
    public string Name => "Inventory";

    public HomeItem? Find(AppState state)
    {
        if (!stage.Scenes.Knows(SceneNames.Inventory)) return null;
        var news = inventory.GetNewItems().Length;
        texts.SetLocaleData(LocaleDataKeys.NewItems, news);
        return new("Reward_Bundle", "home.shortcuts.inventory.label", "home.shortcuts.inventory.note",
            new TakeShortcutAction(SceneNames.Inventory))
        {
            Tracked = "open_inventory", Badge = news > 0 ? texts.Say("home.shortcuts.inventory.notification.badge") : "",
        };
    }
}

/// <summary>
/// Says how many things are new. If the bottom bar doesn't lead to the inventory, home is marked when new
/// things have arrived while the player was elsewhere.
/// </summary>
sealed class NewItemsBadge(InventoryService inventory, LocalizationService texts, Stage stage) : IBottomBarBadge
{
    readonly HashSet<string> seen = [];

    public BottomBarNotification? GetBadge(AppState state)
    {
        var news = inventory.GetNewItems().Select(item => item.name).ToArray();
        texts.SetLocaleData(LocaleDataKeys.NewItems, news.Length);
        seen.IntersectWith(news);
        if (news.Length == 0 || !stage.Scenes.Knows(SceneNames.Inventory)) return null;
        if (state.bottomBarConfig?.Contains("inventory") == true) return new("inventory", $"{news.Length}");
        if (state.currentScene == SceneNames.Home) seen.UnionWith(news);
        return seen.IsSupersetOf(news) ? null : new("home", "!");
    }
}

partial class LocaleDataKeys { public const string NewItems = "inventoryNewItemsAmount"; }
