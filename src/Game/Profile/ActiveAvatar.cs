namespace GinRummy.Game;

/// <summary>Keeps the picture in use the same as the one on the profile, which may have been changed on another device.</summary>
sealed class FollowProfileAvatarCommand(InventoryService inventory, ActivateInventoryItemProcess activation) : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        var (active, url) = (AvatarHelper.GetActiveAvatarItem(inventory), state.userProfile?.avatarUrl);
        var wanted = AvatarHelper.IsFacebookAvatar(url)
            ? AvatarHelper.GetFacebookAvatarItem(inventory) : AvatarHelper.FindAvatarItemByLegacyUrl(inventory, url);
        if (wanted != null && wanted != active && !activation.IsRunning) activation.Execute(wanted, active).Forget();
        ProfileUtil.UpdateFacebookAvatarItemUrl(inventory, state);
    }
}
