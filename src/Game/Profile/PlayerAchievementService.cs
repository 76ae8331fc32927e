namespace GinRummy.Game;

/// <summary>The kinds of things that can only be won.</summary>
enum AchievementItemCategoryType { Cardback, IngameBackground, AvatarFrame, TemporaryAvatarFrame }

/// <param name="amount">How often it was won.</param>
sealed record AchievementItemData(UserInventoryItem item, int amount)
{
    public string name => item.name;
    public string? url => ItemProperties.PictureOf(item);
}

/// <summary>What the player has won, as the server last sent it with their document.</summary>
sealed class PlayerAchievementService
{
    public OrderedDictionary<AchievementItemCategoryType, AchievementItemData[]> achievementCategories { get; private set; } = [];

    /// <summary>The player's own frames are one kind, those for a time after the others.</summary>
    public void SetData(AchievementItemsDTO? items)
    {
        var kinds = FromPublicAchievementItems(items);
        kinds[AchievementItemCategoryType.AvatarFrame] =
            [.. kinds[AchievementItemCategoryType.AvatarFrame], .. kinds[AchievementItemCategoryType.TemporaryAvatarFrame]];
        kinds.Remove(AchievementItemCategoryType.TemporaryAvatarFrame);
        achievementCategories = kinds;
    }

    /// <summary>What a profile says that its player has won.</summary>
    public static OrderedDictionary<AchievementItemCategoryType, AchievementItemData[]> FromPublicAchievementItems(
        AchievementItemsDTO? items)
    {
        return new()
        {
            [AchievementItemCategoryType.Cardback] = Read(items?.cardbacks),
            [AchievementItemCategoryType.IngameBackground] = Read(items?.tableBackgrounds),
            [AchievementItemCategoryType.AvatarFrame] = Read(items?.avatarFramesPermanent),
            [AchievementItemCategoryType.TemporaryAvatarFrame] = Read(items?.avatarFramesTemporary),
        };

        static AchievementItemData[] Read(AchievementItemDTO[]? won) =>
            [.. (won ?? []).Select(one => new AchievementItemData(UserInventoryItem.FromInventoryItem(one.item), one.itemCounter))];
    }
}

sealed class KeepAchievementsCommand(PlayerAchievementService achievements) : ICommand<UserDataReadyAction>
{
    public void Execute(AppState state, UserDataReadyAction action) => achievements.SetData(action.userData.achievementItems);
}
