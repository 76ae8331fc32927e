namespace GinRummy.Game;

/// <summary>Shows the two players with their pictures, names and cards.</summary>
sealed class MatchingPresenter(
    MatchingView view, InventoryService inventory, OnboardingService onboarding, IAssetManager assets, LocalizationService texts)
{
    public void ShowPlayer(AppState state)
    {
        var name = texts.NameOfPlayer(state.userProfile, onboarding);
        texts.Describe(state.match.variant);
        texts.SetLocaleData(
            (LocaleDataKeys.PlayerName, name), (LocaleDataKeys.OpponentName, ""),
            (LocaleDataKeys.IsSpecialEvent, state.match.IsTower), (LocaleDataKeys.IsChallenge, state.match.isChallenge),
            (LocaleDataKeys.IsChallengeHost, state.match is { isChallenge: true, isHost: true }));
        view.Player.Show(name, AvatarHelper.GetProfileUrls(inventory));
        var back = inventory.GetSelectedCardback();
        ShowCardback(state, view.Player, ItemProperties.PictureOf(back));
        // The table shows it from the beginning.
        if (inventory.GetParameter(back, ItemProperties.CounterUrl) is { } plate) assets.Get<Picture>(plate).Forget();
    }

    public void ShowOpponent(AppState state)
    {
        var opponent = state.gameState.opponentProfile;
        texts.SetLocaleData(LocaleDataKeys.OpponentName, NameOf(opponent));
        view.Opponent.Show(NameOf(opponent), AvatarHelper.GetPublicProfile(opponent?.publicInventory, opponent?.avatarUrl));
        ShowCardback(state, view.Opponent, ItemProperties.PictureOf(opponent?.publicInventory?.activeCardback));
    }

    string NameOf(UserProfile? player) => texts.NameOf(player?.name);

    /// <summary>Shows the card back that a player has chosen, or else the game's own.</summary>
    void ShowCardback(AppState state, MatchingSeat seat, string? url) =>
        seat.ShowCardback(state.featureFlags?.Contains("CustomizeCardback") == true ? url : null);
}
