namespace GinRummy.Game;

/// <summary>The player leaves the name and the picture as they were.</summary>
sealed record PlayerEditingCancelAction : Action;

/// <summary>The player has chosen a name and a picture, perhaps the old ones.</summary>
/// <param name="avatarUrl">As the server stores it; see <see cref="AvatarHelper"/>.</param>
sealed record SaveProfileToBackendAction(string name, string avatarUrl, UserInventoryItem? avatarItem) : Action;

sealed record SaveProfileToAppStateAction(string name, string avatarUrl) : Action;

static class ProfileNameValidator
{
    const int Least = 3;

    /// <summary>What can be typed into a name.</summary>
    const string AllowedChars =
        " AÁĂÂÄÀĀĄÅÃÆǼBCĆČÇĊDÐĎĐEÉĚÊËĖÈĒĘẼFGĞĢĠHĦIĲÍÎÏİÌĪĮĨJKĶLĹĽĻĿŁMNŃŇŅŊÑOÓÔÖÒŐŌǪØǾÕŒPÞQRŔŘŖSŚŠŞȘẞTŦŤŢȚUÚÛÜÙŰŪŲŮŨVWẂŴẄẀXYÝŶŸỲỸZŹŽŻ"
        + "aáăâäàāąåãæǽbcćčçċdðďđeéěêëėèēęẽfgğģġhħiıíîïìĳīįĩjȷkĸlĺľļõǿøǫōőòöôóoñŋņňŉńnmłŀœpþqrŕřŗsśšşșßtŧťţțuúûüùűūųůũvwẃŵẅẁxyýŷÿỳỹzźžżķﬁﬂ0123456789";

    public static bool IsAllowed(char letter) => AllowedChars.Contains(letter);
    public static bool IsValid(string? name) => !string.IsNullOrWhiteSpace(name) && name.Length >= Least;
}

sealed class EditProfileCommand(ProfileView view, InventoryService inventory, ITrackingService tracking) : ICommand<ProfileCardClickAction>, ICommand<PlayerEditingCancelAction>
{
    public void Execute(AppState state, ProfileCardClickAction action)
    {
        view.Editor.Show(state.userProfile?.name ?? "", AvatarHelper.GetAvatarItems(inventory), AvatarHelper.GetActiveAvatarItem(inventory));
        view.IsEditing = true;
        tracking.Track("Change_Profile", 1, null);
    }

    public void Execute(AppState state, PlayerEditingCancelAction action) => view.IsEditing = false;
}

/// <summary>Puts the picture into use, and tells the server what is new.</summary>
sealed class SaveProfileToBackendCommand(
    ProfileService profiles, InventoryService inventory, ActivateInventoryItemProcess activation, ITrackingService tracking, IEventStreamDispatcher events)
    : ICommand<SaveProfileToBackendAction>
{
    public void Execute(AppState state, SaveProfileToBackendAction action)
    {
        if ((action.avatarItem ?? AvatarHelper.GetDefaultAvatarItem(inventory)) is { } item) activation.Execute(item, inventory.GetActiveItem(item.type)).Forget();
        if ((state.userProfile?.name ?? "", state.userProfile?.avatarUrl ?? "") != (action.name, action.avatarUrl))
        {
            profiles.SaveProfile(action.name, action.avatarUrl, false);
            tracking.Track("Save_Profile", 1, new() { ["profile_avatar"] = AvatarHelper.GetTechnicalName(action.avatarUrl) });
        }
        events.Enqueue(new SaveProfileToAppStateAction(action.name, action.avatarUrl));
    }
}

sealed class SaveProfileToAppStateReducer : IReducer<SaveProfileToAppStateAction>
{
    public AppState Reduce(AppState state, SaveProfileToAppStateAction action)
    {
        state.userProfile ??= new();
        (state.userProfile.name, state.userProfile.avatarUrl) = (action.name == "" ? null : action.name, action.avatarUrl);
        return state;
    }
}

sealed class ShowSavedProfileCommand(ProfileView view, ProfileContent content, LocalizationService texts) : ICommand<SaveProfileToAppStateAction>
{
    public void Execute(AppState state, SaveProfileToAppStateAction action)
    {
        texts.SetLocaleData(LocaleDataKeys.PlayerName, texts.NameOf(action.name));
        view.List.Update(card => content.OwnCard(state, card));
        view.IsEditing = false;
    }
}
