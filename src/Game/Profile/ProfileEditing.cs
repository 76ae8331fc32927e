namespace GinRummy.Game;

/// <summary>The player leaves the name and the picture as they were.</summary>
sealed record PlayerEditingCancelAction : Action;

/// <summary>The player has chosen a name and a picture, perhaps the old ones.</summary>
/// <param name="avatarUrl">As the server stores it; see <see cref="AvatarHelper"/>.</param>
sealed record SaveProfileToBackendAction(string name, string avatarUrl, UserInventoryItem? avatarItem) : Action;

static class ProfileNameValidator
{
    const int Least = 3;

    /// <summary>The characters that a name can have.</summary>
    const string AllowedChars =
        " AÁĂÂÄÀĀĄÅÃÆǼBCĆČÇĊDÐĎĐEÉĚÊËĖÈĒĘẼFGĞĢĠHĦIĲÍÎÏİÌĪĮĨJKĶLĹĽĻĿŁMNŃŇŅŊÑOÓÔÖÒŐŌǪØǾÕŒPÞQRŔŘŖSŚŠŞȘẞTŦŤŢȚUÚÛÜÙŰŪŲŮŨVWẂŴẄẀXYÝŶŸỲỸZŹŽŻ"
        + "aáăâäàāąåãæǽbcćčçċdðďđeéěêëėèēęẽfgğģġhħiıíîïìĳīįĩjȷkĸlĺľļõǿøǫōőòöôóoñŋņňŉńnmłŀœpþqrŕřŗsśšşșßtŧťţțuúûüùűūųůũvwẃŵẅẁxyýŷÿỳỹzźžżķﬁﬂ0123456789";

    public static bool IsAllowed(char letter) => AllowedChars.Contains(letter);

    /// <summary>Spaces at either end aren't part of a name.</summary>
    public static bool IsValid(string name) => name.Trim().Length >= Least;
}

/// <summary>The statistics follow players into the editor only in the classic look.</summary>
sealed class EditProfileCommand(ProfileView view, ProfileConfig look, InventoryService inventory, ITrackingService tracking)
    : ICommand<ProfileCardClickAction>, ICommand<PlayerEditingCancelAction>, ICommand<ThirdPartyVLConnectCanceledAction>
{
    public void Execute(AppState state, ProfileCardClickAction action)
    {
        view.Editor.Show(state.userProfile?.name ?? "", AvatarHelper.GetAvatarItems(inventory), AvatarHelper.GetActiveAvatarItem(inventory),
            AccountLinking.IsOpen(state));
        view.IsEditing = true;
        if (look.isClassic) tracking.Track("Change_Profile", 1, null);
    }

    public void Execute(AppState state, PlayerEditingCancelAction action) => view.IsEditing = false;

    public void Execute(AppState state, ThirdPartyVLConnectCanceledAction action)
    {
        if (look.isClassic) tracking.TrackCancelledLink(state.connectingThirdPartyType, state.thirdPartyLoginEntryPoint);
    }
}

/// <summary>Puts the picture into use, and has the server store what has changed.</summary>
sealed class SaveProfileProcess(ProfileService profiles, InventoryService inventory, ActivateInventoryItemProcess activation,
    AnswerTimeout timeout, ITrackingService tracking)
{
    /// <exception cref="ResponseException">The server doesn't want this name.</exception>
    /// <exception cref="OperationCanceledException">There is no answer yet, and the player has been told so.</exception>
    public Task Execute(UserProfile? player, SaveProfileToBackendAction wish)
    {
        if ((wish.avatarItem ?? AvatarHelper.GetDefaultAvatarItem(inventory)) is { } item)
            activation.Execute(item, inventory.GetActiveItem(item.type)).Forget();
        var name = player?.name ?? "";
        // If the server has asked for a profile, it has to hear of one that stays as it is, or it would ask at every start.
        if (player?.shouldUpdateProfile != true && (name, player?.avatarUrl ?? "") == (wish.name, wish.avatarUrl))
            return Task.CompletedTask;
        tracking.Track("Save_Profile", 1, new() { ["profile_avatar"] = AvatarHelper.GetTechnicalName(wish.avatarUrl) });
        return timeout.For(Save());

        async Task Save()
        {
            var saved = await profiles.SaveProfile(wish.name, wish.avatarUrl, isFacebookConnect: false);
            if (saved.IsRefused(before: name)) throw new ResponseException("The server didn't accept the new name", 200);
        }
    }
}

sealed class SaveProfileCommand(ProfileView view, SaveProfileProcess profile) : ICommand<SaveProfileToBackendAction>
{
    public void Execute(AppState state, SaveProfileToBackendAction action) => Save(state.userProfile, action).Forget();

    async Task Save(UserProfile? player, SaveProfileToBackendAction action)
    {
        try
        {
            if (!await view.Editor.Follow(profile.Execute(player, action))) return;
        }
        // The server hasn't answered yet. The page shows the new profile as soon as it does.
        catch (OperationCanceledException) { }
        view.IsEditing = false;
    }
}

/// <summary>Shows the name and the face as the server has stored them.</summary>
sealed class ShowSavedProfileCommand(ProfileView view, ProfileContent content) : ICommand<ProfileSavedAction>
{
    public void Execute(AppState state, ProfileSavedAction action) => view.List.Update(card => content.OwnCard(state, card));
}
