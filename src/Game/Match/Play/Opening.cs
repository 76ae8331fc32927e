namespace GinRummy.Game;

/// <summary>Says that the table is waiting for the opponent. The cards are dealt when both players are there.</summary>
sealed class AwaitOpponentCommand(GameViewInterface widgets, ConnectionPresenter connection) : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        connection.ShowQuality();
        widgets.feedback.Keep("waiting");
    }
}

/// <summary>Seats both players and sets up the table the way the player likes it.</summary>
sealed class LayTableCommand(
    GameView view, GameViewInterface widgets, InventoryService inventory, IAssetManager assets, LocalizationService texts)
    : ICommand<SceneReadyAction>
{
    static readonly string[] DealtNumbers =
    [
        LocaleDataKeys.TargetScore, LocaleDataKeys.PlayerScore, LocaleDataKeys.OpponentScore, LocaleDataKeys.Deadwood,
        LocaleDataKeys.DeadwoodTargetScore,
    ];

    public void Execute(AppState state, SceneReadyAction action)
    {
        widgets.player.ShowScore(false);
        widgets.opponent.ShowScore(false);
        // The texts with these numbers are there from the start, hidden until the deal. A match may be called off before that.
        foreach (var number in DealtNumbers) texts.SetLocaleData(number, 0);
        widgets.player.avatar.Show(AvatarHelper.GetProfileUrls(inventory));
        ShowOpponentCommand.Show(state, widgets, texts);
        widgets.playerDoubleUp.Active = state.doubleUp.active;

        var protects = state.IsMeldProtected;
        if (state.cardLayout == CardLayout.Arch) view.SetArchLayout(protects);
        else view.SetStraightLayout(protects);
        view.SetMeldProtection(protects);
        view.SetMeldProtectionTutorialEnabled(state.HasMeldProtection && state.isMeldProtectionTutorialEnabled);

        if (state.featureFlags?.Contains("CustomizeCardback") == true && inventory.GetSelectedCardback() is { } back)
            ShowCardBack(back).Forget();
    }

    async Task ShowCardBack(UserInventoryItem item)
    {
        if (await assets.Find<Picture>(ItemProperties.PictureOf(item)) is { } back) view.SetCardBack(back);
        if (await assets.Find<Picture>(inventory.GetParameter(item, ItemProperties.CounterUrl)) is { } plate)
            view.SetCounterPlate(plate, inventory.GetParameter(item, ItemProperties.CounterColor, "")!);
    }
}

sealed class ShowOpponentCommand(GameViewInterface widgets, LocalizationService texts) : ICommand<UserProfileLoadedAction>
{
    public void Execute(AppState state, UserProfileLoadedAction action) => Show(state, widgets, texts);

    /// <summary>Shows the opponent's name and picture, or a guest until the profile has arrived.</summary>
    public static void Show(AppState state, GameViewInterface widgets, LocalizationService texts)
    {
        var profile = state.gameState.opponentProfile;
        widgets.opponent.avatar.Show(AvatarHelper.GetPublicProfile(profile?.publicInventory, profile?.avatarUrl));
        texts.SetLocaleData(LocaleDataKeys.OpponentName, texts.NameOf(profile?.name));
    }
}

/// <summary>
/// Shows the scores at the beginning of a match. A quick match has only one round, and so no scores. In any other, players need them,
/// whatever the server calls their layout.
/// </summary>
sealed class ShowScoresCommand(GameViewInterface widgets, LocalizationService texts) : ICommand<GameSetupAction>
{
    public void Execute(AppState state, GameSetupAction action)
    {
        var setup = action.value;
        texts.SetLocaleData(
            (LocaleDataKeys.MatchVariant, (string?)state.match.variant), (LocaleDataKeys.IsChallenge, state.match.isChallenge),
            (LocaleDataKeys.TargetScore, setup.targetScore), (LocaleDataKeys.PlayerScore, 0), (LocaleDataKeys.OpponentScore, 0),
            (LocaleDataKeys.RoundBonus, setup.roundBonus), (LocaleDataKeys.GinBonus, setup.ginBonus),
            (LocaleDataKeys.BigGinBonus, setup.bigGinBonus), (LocaleDataKeys.UndercutBonus, setup.undercutBonus));
        foreach (var seat in new[] { widgets.player, widgets.opponent }) seat.ShowScore(state.gameState.rules!.scoreBoxLayout != "quick");
    }
}

sealed class DealCommand(GameView view, GameViewInterface widgets, AudioManager audio, LocalizationService texts)
    : ICommand<RoundSetupAction>
{
    public void Execute(AppState state, RoundSetupAction action)
    {
        var (game, hand) = (state.gameState, SortedHand.From(action.value.sortings));
        widgets.feedback.Hide();
        widgets.stickerMenu.Allow();
        if (state.GetGameplay(game.gameMode)?.music == "short") audio.PlayGameMusicShort();
        else audio.PlayGameMusicLong();

        view.SetDiscardPileSeed(SeedOf($"{game.tableId}{game.roundSetupCounter}"));
        if (game.roundSetupCounter == 1) view.StartDealingAnimation(hand.cards);
        else view.ReshuffleStock(hand.cards);
        view.QueueGameViewTask(() =>
        {
            texts.SetLocaleData(LocaleDataKeys.DeadwoodTargetScore, action.value.targetDeadwood);
            texts.SetLocaleData(LocaleDataKeys.Deadwood, action.value.deadwood);
        });
        if (action.value.topDiscardPileCard is { } card) view.DealDiscardCardAndSetPlayerCards(hand, card, game.hasShadowCard);
        // Players whose last turn took too long may still be away. The end of the round has hidden what they have yet to read.
        if (game.playerTurnTimeout) view.QueueGameViewTask(() => widgets.feedback.Keep("outOfTime", atOnce: true));
    }

    /// <summary>The same number on both players' machines, so that they see the discards scattered alike.</summary>
    static int SeedOf(string text) => text.Aggregate(0, (seed, letter) => seed * 31 + letter);
}

partial class LocaleDataKeys { public const string DeadwoodTargetScore = "deadwoodTargetScore"; }
