namespace GinRummy.Game;

/// <summary>
/// How rewards look, wherever they are won. An item looks as it does in the inventory; the pictures of all other rewards are listed here.
/// </summary>
sealed class RewardPictures(InventoryService inventory, LocalizationService texts, IAssetManager assets, Stage stage)
{
    /// <summary>Short, since the player's box may be waiting to open.</summary>
    static readonly TimeSpan LongestWait = TimeSpan.FromSeconds(5);

    /// <summary>The reward's picture, with its name or amount below.</summary>
    /// <param name="chosen">As in <see cref="Of(string, string?)"/>.</param>
    public Prize Add(SceneObject place, Reward reward, string? chosen = null)
    {
        var picture = Of(reward.name, chosen);
        var prize = place.AddPrize(picture, texts.NameReward(reward)).Size(130, 150);
        Show(prize.Picture, picture, reward.name);
        return prize;
    }

    /// <summary>Shows an item's picture. A frame is shown around the player's own face.</summary>
    public void Show(Image image, string picture, string? item)
    {
        image.Show(picture);
        if (inventory.GetItem(item)?.type == InventoryItemType.AvatarFrame) image.Show(Load()).Forget();

        async Task<Picture> Load() => await PutFaceIn(await stage.Pictures.Load(picture));
    }

    /// <summary>Puts the player's own face in a frame. If it doesn't load soon, the frame stays empty.</summary>
    public async Task<Picture> PutFaceIn(Picture frame)
    {
        try
        {
            var face = await AvatarHelper.GetAvatar(AvatarHelper.GetAvatarUrl(inventory), assets).WaitAsync(LongestWait, stage.Time);
            return frame.Around(face, part: AvatarViewInterface.FacePart);
        }
        catch (Exception error)
        {
            Log.Warn($"A frame is shown without the player's face: {error.Message}");
            return frame;
        }
    }

    public string Of(string item) => Of(item, chosen: null);

    /// <param name="chosen">The picture that the server's settings name for this place. It is used if it exists.</param>
    public string Of(string item, string? chosen) => $"{chosen}|{Find(item)}|Reward_Bundle";

    /// <summary>A small picture to go beside a number or a name.</summary>
    public string IconOf(string item) =>
        SignOf(item) is var sign and not TextSpriteTypes.GenericCard ? TextSprites.PictureOf(sign) : Of(item);

    /// <summary>The smallest picture, which can also be used within a text. Rewards without one of their own are shown as a card.</summary>
    public static TextSpriteTypes SignOf(string item) => item switch
    {
        CurrencyType.Chips => TextSpriteTypes.Chip,
        CurrencyType.Gems => TextSpriteTypes.Gem,
        "xp_boost" => TextSpriteTypes.XpBooster,
        "trophy_boost" => TextSpriteTypes.TrophyBooster,
        "xp_hour" => TextSpriteTypes.XpHour,
        "trophy_hour" => TextSpriteTypes.TrophyHour,
        _ when SuitcaseUtil.IsSuitcase(item) => SuitcaseUtil.GetTextSprite(item),
        _ => TextSpriteTypes.GenericCard,
    };

    /// <summary>The picture of an item, which may have to be loaded first. Null: it has none.</summary>
    public string? Find(string item) => item switch
    {
        CurrencyType.Chips => "Reward_Chips",
        CurrencyType.Gems => "Reward_Gems",
        // These two stand for any item of their kind.
        "vanity" => "IconCardbackRandom",
        "booster" => "BoostersGenericSmall",
        _ when SuitcaseUtil.IsSuitcase(item) =>
            $"{ItemProperties.PictureOf(inventory.GetItem(item))}|{SuitcaseUtil.GetMediumIconUrl(item)}",
        _ => ItemProperties.PictureOf(inventory.GetItem(item)),
    };
}
