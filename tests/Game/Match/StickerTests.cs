using Microsoft.Extensions.Time.Testing;

namespace GinRummy.Game.Tests;

public class StickerTests
{
    [Fact]
    public void After_too_many_stickers_no_more_are_sent()
    {
        var time = new FakeTimeProvider();
        var reducer = new StickerSelectedReducer(new FakeServerTime(time));
        var configuration = new VelloranConfiguration { sticker_config = new() { sendRateLimit = 3, sendRateTime = 10 } };
        var state = new StickerLimitReducer().Reduce(default, new(new(), configuration, null));
        Assert.Equal([false, false, false], Send(5, 5, 5));
        Assert.Equal([false, true, true], Send(1, 1, 60));
        state = new StickersReadyReducer().Reduce(state, new());
        // Documents that come later may say nothing about stickers.
        state = new StickerLimitReducer().Reduce(state, new(new(), new(), null));
        Assert.Equal([false, false, false, true], Send(0, 0, 0, 0));

        bool[] Send(params int[] pauses) => [.. pauses.Select(seconds =>
        {
            time.Advance(TimeSpan.FromSeconds(seconds));
            state = reducer.Reduce(state, new("smile", "faces"));
            return state.stickerState.stickerSendingBlocked;
        })];
    }

    [Fact]
    public async Task A_sticker_whose_picture_is_missing_or_late_is_left_out_and_the_others_are_shown()
    {
        using var game = new GameStage();
        game.Reword("gameplay.chat.message", """
            <condition var="stickerChatMessage"><equals value="hello">Hello!</equals><equals value="thanks">Thanks!</equals></condition>
            """);
        var inventory = Own(["hello", "smile"], Item("speechless", "words", "StickerWords", "always"),
            Item("smile", "faces", "StickerSmile.png", "always"), Item("gone", "faces", "Nowhere.png", "always"),
            Item("secret", "faces", "StickerCool.png", "never"), Item("thanks", "words", "StickerWords", "owned"),
            Item("late", "faces", "https://cards.example/late.png", "always"), Item("hello", "words", "NewWords", "always"));
        var styles = new StyleService();
        styles.SetStyles(new() { stickerTabs = [new() { name = "faces", icon = "https://cards.example/late.png" }] });
        var stickers = new StickerService(inventory, styles, new Assets(), game.Game.Resolve<LocalizationService>(), game.Test.Stage);
        var pages = stickers.GetPages();
        game.Test.Play(5);
        Assert.True(pages.IsCompleted);
        // The words have a template of the game's own if the server names another one.
        Assert.Equal(["words: hello thanks", "faces: smile"],
            (await pages).Select(page => $"{page.tabId}: {string.Join(' ', page.stickers.Select(sticker => sticker.data.chatMessage))}"));
        Assert.Equal("thanks", (await stickers.Find("thanks"))?.data.chatMessage);
        foreach (var message in new[] { "secret", "gone", "unknown", "" }) Assert.Null(await stickers.Find(message));
    }

    [Fact]
    public void The_opponents_pictures_need_not_wait_until_all_stickers_are_downloaded()
    {
        var assets = new Assets();
        var inventory = Own([], [.. Enumerable.Range(0, 9).Select(i => Item($"{i}", "faces", $"https://cards.example/{i}.png", "always"))]);
        new LoadStickersCommand(inventory, new(), assets).Execute(default, new());
        Assert.Equal(1, assets.Downloads);
    }

    static OwnedItem Item(string message, string tab, string url, string behaviour) => new()
    {
        name = message,
        clientConfig = new() { ["chatMessage"] = message, ["stickerTab"] = tab, ["url"] = url, ["showBehavior"] = behaviour },
    };

    static InventoryService Own(List<string> order, params List<OwnedItem> stickers)
    {
        var inventory = new InventoryService(null!, new(null!, new FakeServerTime(new FakeTimeProvider())));
        inventory.Initialize(UserInventory.From(new() { inventoryCategories = [new() { category = "sticker", items = stickers }] }),
            new() { inventoryItemOrder = order });
        return inventory;
    }

    /// <summary>Finds each file only under its own type: a picture isn't a template. Those from the web never arrive.</summary>
    sealed class Assets : IAssetManager
    {
        public int Downloads { get; private set; }

        public Task<T> Get<T>(string identifier, float? timeout) => identifier switch
        {
            "StickerSmile.png" or "StickerCool.png" when typeof(T) == typeof(Picture) =>
                Task.FromResult((T)(object)Picture.Paint(1, 1, _ => { })),
            "StickerWords" when typeof(T) == typeof(ViewTemplate) => Task.FromResult((T)(object)(ViewTemplate)StickerArt.Words),
            _ when identifier.StartsWith("https") => Download<T>(),
            _ => Task.FromException<T>(new FileNotFoundException()),
        };

        Task<T> Download<T>()
        {
            Downloads++;
            return new TaskCompletionSource<T>().Task;
        }
    }
}
