namespace GinRummy.Game;

/// <summary>The player has chosen a sticker.</summary>
sealed record StickerSelectedAction(string sticker, string tab) : Action;

/// <summary>
/// What players say to each other at the table. A match's scene includes it with <see cref="Install"/> and <see cref="Map"/>.
/// </summary>
static class StickerInstaller
{
    public static void Install(Bindings scene) => scene.Single<StickerService>();

    public static DispatcherConfig Map(DispatcherConfig scene) => scene
        .Add<SceneReadyAction, StickersReadyReducer, ShowStickersCommand>()
        .Add<StickerSelectedAction, StickerSelectedReducer, OnStickerSelectedCommand>()
        .AddCommand<DiscardResponseAction, HoldStickersCommand>()
        .AddCommand<ChatMessageAction, ShowOpponentStickerCommand>()
        .AddCommand<GameEndedAction, EndTalkCommand>();
}

/// <summary>
/// Loads the pictures of the stickers during the search, since nothing is downloaded in a match: one after the other, so that the
/// opponent's pictures needn't wait for them all.
/// </summary>
sealed class LoadStickersCommand(InventoryService inventory, StyleService styles, IAssetManager assets) : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        var stickers = inventory.GetInventoryItemsByType(InventoryItemType.Sticker);
        Load([.. styles.Current.stickerTabs.Select(tab => tab.icon),
            .. stickers.Select(sticker => inventory.GetParameter(sticker, ItemProperties.Url, ""))]).Forget();
    }

    async Task Load(string?[] pictures)
    {
        foreach (var picture in pictures) await assets.Find<Picture>(picture);
    }
}

/// <summary>Fills the menu, and reports what the player chooses there.</summary>
sealed class ShowStickersCommand(GameViewInterface view, StickerService stickers, ILocalStorage storage, IEventStreamDispatcher stream)
    : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        Show().Forget();
        view.stickerMenu.onStickerSelected.AddListener(chosen =>
        {
            view.stickerMenu.Hide();
            stream.Enqueue(new StickerSelectedAction(chosen.chatMessage, chosen.stickerTab));
        });
    }

    async Task Show() => view.stickerMenu.Fill(await stickers.GetPages(), storage.Get(StickerSettings.LastTab));
}

static class StickerSettings
{
    public static readonly Setting<string?> LastTab = new("stickerLastTab");
}

/// <summary>Takes over how many stickers the server allows.</summary>
sealed class StickerLimitReducer : IReducer<UserDataReadyAction>
{
    public AppState Reduce(AppState state, UserDataReadyAction action)
    {
        state.stickerState.stickerConfig = action.configuration.sticker_config ?? state.stickerState.stickerConfig;
        return state;
    }
}

/// <summary>Forgets the stickers of the last match, so that the player may send some again.</summary>
sealed class StickersReadyReducer : IReducer<SceneReadyAction>
{
    public AppState Reduce(AppState state, SceneReadyAction action)
    {
        state.stickerState.stickerTimestamps = null;
        state.stickerState.stickerSendingBlocked = false;
        return state;
    }
}

/// <summary>Counts the player's stickers. After more than the server allows, none are sent any more in this match.</summary>
sealed class StickerSelectedReducer(IServerTimeService serverTime) : IReducer<StickerSelectedAction>
{
    public AppState Reduce(AppState state, StickerSelectedAction action)
    {
        ref var stickers = ref state.stickerState;
        if (stickers.stickerSendingBlocked || stickers.stickerConfig is not { } limit) return state;
        var now = serverTime.Now;
        stickers.stickerTimestamps = [.. (stickers.stickerTimestamps ?? []).Where(sent => now - sent < limit.sendRateTime), now];
        stickers.stickerSendingBlocked = stickers.stickerTimestamps.Length > limit.sendRateLimit;
        return state;
    }
}

/// <summary>Sends the chosen sticker, and shows it to the player even if sending is blocked.</summary>
sealed class OnStickerSelectedCommand(GameViewInterface view, StickerService stickers, GinGameService game, ILocalStorage storage)
    : ICommand<StickerSelectedAction>
{
    public void Execute(AppState state, StickerSelectedAction action)
    {
        if (!state.stickerState.stickerSendingBlocked) game.Chat(action.sticker);
        storage.Set(StickerSettings.LastTab, action.tab);
        Show(action.sticker).Forget();
    }

    async Task Show(string message)
    {
        if (await stickers.Find(message) is { } sticker) view.playerStickers.Show(sticker);
    }
}

/// <summary>
/// What the opponent says about the end of a round has to wait until the player has seen it: the server sends it while the hands are still
/// being laid open, and it would give away who wins.
/// </summary>
sealed class HoldStickersCommand(StickerService stickers, DispatcherConfig scene) : ICommand<DiscardResponseAction>
{
    public void Execute(AppState state, DiscardResponseAction action)
    {
        if (action.value.response == DiscardResponseType.Knock) stickers.Reveal = scene.Next<DeadwoodCountingStartedAction>();
    }
}

sealed class ShowOpponentStickerCommand(GameViewInterface view, StickerService stickers) : ICommand<ChatMessageAction>
{
    public void Execute(AppState state, ChatMessageAction action)
    {
        // The server repeats the player's own stickers too, which are on the screen already.
        if (action.value.srcUserIndex != state.gameState.ownPlayerIndex) Show(action.value.message).Forget();
    }

    async Task Show(string? message)
    {
        await stickers.Reveal;
        if (await stickers.Find(message) is { } sticker) view.opponentStickers.Show(sticker);
    }
}

sealed class EndTalkCommand(GameViewInterface view) : ICommand<GameEndedAction>
{
    public void Execute(AppState state, GameEndedAction action) => view.stickerMenu.End();
}
