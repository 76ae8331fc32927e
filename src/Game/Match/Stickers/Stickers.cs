namespace GinRummy.Game;

/// <summary>Something to say at the table. The chat message is its name on the wire.</summary>
/// <param name="url">The address of a picture, or of a template, which shows the message in words.</param>
sealed record StickerData(string chatMessage, string url, string stickerTab = "");

/// <summary>A sticker whose picture has been loaded.</summary>
/// <param name="icon">Shown instead of the sticker where there is little room.</param>
sealed record Sticker(StickerData data, ViewTemplate art, ViewTemplate icon)
{
    /// <summary>Words need more room than pictures.</summary>
    public bool IsPicture => icon == art;
}

/// <summary>One tab of the menu.</summary>
sealed record StickerPage(string tabId, ViewTemplate icon, IReadOnlyList<Sticker> stickers);

/// <summary>The stickers among the player's things, with their pictures.</summary>
sealed class StickerService(
    InventoryService inventory, StyleService styles, IAssetManager assets, LocalizationService texts, Stage stage)
{
    /// <summary>The end of a round, while the hands are being laid open. Done at any other time.</summary>
    public Task Reveal { get; set; } = Task.CompletedTask;

    /// <summary>Everything that the menu offers. Stickers whose picture is missing, or is late, are left out.</summary>
    public async Task<IReadOnlyList<StickerPage>> GetPages()
    {
        var offered =
            Items.Where(item => inventory.GetParameter(item, ItemProperties.ShowBehavior, "none") is "always" or "owned").Select(DataOf);
        var stickers = (await Task.WhenAll(offered.Select(data => Soon(Load(data))))).OfType<Sticker>();
        var pages = await Task.WhenAll(stickers.GroupBy(sticker => sticker.data.stickerTab).Select(LoadPage));
        return [.. pages.OrderBy(page => page.Priority).Select(page => page.Page)];
    }

    /// <summary>The sticker that the opponent has sent; null if the player has no such sticker, or may not see it.</summary>
    /// <param name="isTeachers">The teacher may have stickers that players never see elsewhere.</param>
    public async Task<Sticker?> Find(string? chatMessage, bool isTeachers = false)
    {
        if (string.IsNullOrEmpty(chatMessage))
        {
            Log.Warn("Stickermessage null or empty!");
            return null;
        }
        var item = Items.Find(item => inventory.GetParameter(item, ItemProperties.ChatMessage, "") == chatMessage);
        if (item == null || !isTeachers && inventory.GetParameter(item, ItemProperties.ShowBehavior, "none") == "never") return null;
        return DataOf(item) is { url: not "" } data ? await Soon(Load(data)) : null;
    }

    List<UserInventoryItem> Items => inventory.GetInventoryItemsSorted(inventory.GetInventoryItemsByType(InventoryItemType.Sticker));

    StickerData DataOf(UserInventoryItem item) => new(
        inventory.GetParameter(item, ItemProperties.ChatMessage, "")!,
        inventory.GetParameter(item, ItemProperties.Url, "")!,
        inventory.GetParameter(item, ItemProperties.StickerTab, "")!);

    /// <summary>A tab shows its own picture, or else its template, or else its first sticker.</summary>
    async Task<(int Priority, StickerPage Page)> LoadPage(IGrouping<string, Sticker> stickers)
    {
        var style = styles.Current.stickerTabs.Find(tab => tab.name == stickers.Key);
        var icon = await Soon(LoadPicture(style?.icon)) ?? await Soon(assets.Find<ViewTemplate>(style?.prefab)) ?? stickers.First().icon;
        return (style?.priority ?? 0, new(stickers.Key, icon, [.. stickers]));
    }

    /// <summary>Nothing is downloaded during a match, so what is still missing may only come after it.</summary>
    async Task<T?> Soon<T>(Task<T?> load) where T : class => await Task.WhenAny(load, stage.Delay(2)) == load ? await load : null;

    /// <summary>
    /// Loads a sticker. Its address may lead to a picture or to a template for words. Words can also do without a template that this game
    /// doesn't have.
    /// </summary>
    async Task<Sticker?> Load(StickerData data)
    {
        if (await LoadPicture(data.url) is { } picture) return new(data, picture, picture);
        var template = await assets.Find<ViewTemplate>(data.url) ?? StickerArt.Words;
        texts.SetLocaleData(LocaleDataKeys.StickerChatMessage, data.chatMessage);
        var text = texts.LocalizeString("gameplay.chat.message");
        if (template == StickerArt.Words && string.IsNullOrWhiteSpace(text))
        {
            Log.Warn($"The sticker '{data.chatMessage}' has neither a picture at {data.url} nor words in gameplay.chat.message");
            return null;
        }
        return new(data, parent => StickerArt.Write(template(parent), text), StickerArt.Icon);
    }

    async Task<ViewTemplate?> LoadPicture(string? url) =>
        await assets.Find<Picture>(url) is { } picture ? parent => parent.Add<Image>("Sticker").Show(picture).Fill().Object : null;
}

partial class LocaleDataKeys { public const string StickerChatMessage = "stickerChatMessage"; }
