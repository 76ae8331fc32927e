namespace GinRummy.Game;

/// <summary>Keeps the picture in use the same as the one on the profile, which may have been changed on another device.</summary>
sealed class FollowProfileAvatarCommand(InventoryService inventory, ActivateInventoryItemProcess activation) : ICommand<UserDataTakenAction>
{
    public void Execute(AppState state, UserDataTakenAction action)
    {
        var (active, url) = (AvatarHelper.GetActiveAvatarItem(inventory), state.userProfile?.avatarUrl);
        var wanted = AvatarHelper.IsFacebookAvatar(url)
            ? AvatarHelper.GetFacebookAvatarItem(inventory) : AvatarHelper.FindAvatarItemByLegacyUrl(inventory, url);
        if (wanted != null && wanted != active) activation.Execute(wanted, active).Forget();
        ProfileUtil.UpdateFacebookAvatarItemUrl(inventory, state);
    }
}
