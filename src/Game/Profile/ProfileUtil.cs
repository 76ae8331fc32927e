namespace GinRummy.Game;

static class ProfileUtil
{
    /// <summary>A player's name as others see it. Players without one are guests.</summary>
    public static string NameOf(this LocalizationService texts, string? name) =>
        string.IsNullOrEmpty(name) ? texts.Say("guest") : name;

    /// <summary>Tells the item that stands for a linked account's picture where that picture is.</summary>
    public static void UpdateFacebookAvatarItemUrl(InventoryService inventory, AppState state)
    {
        var onProfile = AvatarHelper.IsFacebookAvatar(state.userProfile?.avatarUrl) ? state.userProfile.avatarUrl : null;
        var url = string.IsNullOrWhiteSpace(state.facebook.avatarUrl) ? onProfile : state.facebook.avatarUrl;
        if (url != null) inventory.SetParameter(AvatarHelper.GetFacebookAvatarItem(inventory), ItemProperties.Url, url);
    }
}
