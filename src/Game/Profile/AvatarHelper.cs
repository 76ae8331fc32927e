namespace GinRummy.Game;

/// <summary>Which picture and frame a player has chosen.</summary>
static partial class AvatarHelper
{
    /// <summary>The player's own picture and frame.</summary>
    public static ProfileUrls GetProfileUrls(InventoryService inventory) =>
        new(GetAvatarUrl(inventory), GetActiveItemUrl(inventory, InventoryItemType.AvatarFrame));

    public static string? GetAvatarUrl(InventoryService inventory) => GetActiveItemUrl(inventory, InventoryItemType.Avatar);

    public static string? GetActiveItemUrl(InventoryService inventory, string itemType) =>
        inventory.GetActiveItem(itemType) is { } item ? inventory.GetParameter(item, ItemProperties.Url) : null;

    /// <summary>
    /// Another player's picture and frame. The address on the profile counts, unless it only repeats the item in use: then the
    /// item's own picture is shown.
    /// </summary>
    public static ProfileUrls GetPublicProfile(PublicFace? face, string? avatarUrl)
    {
        var item = face?.activeAvatar?.clientConfig ?? [];
        var itemUrl = item.GetValueOrDefault(ItemProperties.Url, GenericImage);
        var isItem = !IsFacebookAvatar(itemUrl) && item.GetValueOrDefault(ItemProperties.LegacyAvatarUrl, GenericImage) == avatarUrl;
        var frame = face?.activeAvatarFrame?.clientConfig ?? [];
        return new(isItem ? itemUrl : avatarUrl, frame.GetValueOrDefault(ItemProperties.Url, DefaultFrame));
    }

    /// <summary>The pictures that the player can choose from, in the order in which they are shown.</summary>
    public static List<UserInventoryItem> GetAvatarItems(InventoryService inventory) =>
        inventory.GetInventoryItemsSorted(inventory.GetInventoryItemsByType(InventoryItemType.Avatar));

    public static UserInventoryItem? GetActiveAvatarItem(InventoryService inventory) =>
        GetAvatarItems(inventory).Find(item => item.IsActive);

    /// <summary>The picture of a linked account.</summary>
    public static UserInventoryItem? GetFacebookAvatarItem(InventoryService inventory) =>
        GetAvatarItems(inventory).Find(IsFacebookAvatarItem);

    public static bool IsFacebookAvatarItem(UserInventoryItem item) => item.name == "avatar_facebook";

    /// <summary>The item behind an address on a profile.</summary>
    public static UserInventoryItem? FindAvatarItemByLegacyUrl(InventoryService inventory, string? legacyAvatarUrl) =>
        GetAvatarItems(inventory).Find(
            item => inventory.TryGetParameter(item, ItemProperties.LegacyAvatarUrl, out var url) && url == legacyAvatarUrl);

    /// <summary>The face of players who haven't chosen one.</summary>
    public static UserInventoryItem? GetDefaultAvatarItem(InventoryService inventory) => FindAvatarItemByLegacyUrl(inventory, "generic");
}
