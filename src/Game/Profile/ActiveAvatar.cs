namespace GinRummy.Game;

/// <summary>Keeps the picture in use the same as the one on the profile.</summary>
sealed class FollowProfileAvatarCommand(InventoryService inventory, ActivateInventoryItemProcess activation) : ICommand<UserDataTakenAction>
{
    public void Execute(AppState state, UserDataTakenAction action)
    {
        var (active, url) = (AvatarHelper.GetActiveAvatarItem(inventory), state.userProfile?.avatarUrl);
        var wanted = AvatarHelper.IsFacebookAvatar(url)
            ? AvatarHelper.GetFacebookAvatarItem(inventory) : AvatarHelper.FindAvatarItemByLegacyUrl(inventory, url);
        if (wanted != null && wanted != active && !activation.IsRunning) activation.Execute(wanted, active).Forget();
        ProfileUtil.UpdateFacebookAvatarItemUrl(inventory, state);
    }
}

/// <summary>Puts a new face on the player's profile as well.</summary>
sealed class ActiveFaceReducer : IReducer<ActivateInventoryItemAction>
{
    public AppState Reduce(AppState state, ActivateInventoryItemAction action)
    {
        var face = state.inventory?.GetItem(action.activatedItems.Find(item => item.type == InventoryItemType.Avatar)?.name);
        if (face?.clientConfig.GetValueOrDefault(ItemProperties.LegacyAvatarUrl) is { } url && state.userProfile is { } profile)
            profile.avatarUrl = url;
        return state;
    }
}

/// <summary>A reloaded inventory doesn't know where the picture of a linked account is.</summary>
sealed class FindLinkedFaceCommand(InventoryService inventory) : ICommand<UpdateInventoryAction>
{
    public void Execute(AppState state, UpdateInventoryAction action) => ProfileUtil.UpdateFacebookAvatarItemUrl(inventory, state);
}
