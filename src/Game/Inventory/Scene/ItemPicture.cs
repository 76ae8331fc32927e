using SkiaSharp;

namespace GinRummy.Game;

/// <summary>A thing as it would look on the player: a frame is shown around their own face, and their own frame around a face.</summary>
sealed class ItemPicture(InventoryService inventory, IAssetManager assets) : Component
{
    Image face = null!, picture = null!;
    Spinner spinner = null!;
    UserInventoryItem? shown;

    protected override void Created()
    {
        face = Object.Add<Image>("Face");
        picture = Object.Add<Image>("Picture").Fill();
        spinner = Object.Add<Spinner>("Busy").Size(32, 32).Hidden();
    }

    /// <summary>Whose face a frame is shown around, if it isn't the player's own.</summary>
    public string? Wearer { get; set; }

    /// <summary>The picture has been loaded, and is shown.</summary>
    public Signal Loaded { get; } = new();

    /// <summary>Shows the large picture of things that have one.</summary>
    public bool IsLarge { get; init; }

    /// <summary>Multiplies its colours.</summary>
    public SKColor Tint { set => face.Tint = picture.Tint = value; }

    /// <summary>The thing is being used up, so its picture is dim.</summary>
    public bool IsBusy { get; private set; }

    public void Show(UserInventoryItem item, bool isBusy = false)
    {
        var isNew = shown?.name != item.name;
        (shown, IsBusy) = (item, isBusy);
        var isPlayer = item.type is InventoryItemType.AvatarFrame or InventoryItemType.Avatar;
        face.Hidden(!isPlayer);
        if (isPlayer) face.Size(Object.Height * AvatarViewInterface.FacePart, Object.Height * AvatarViewInterface.FacePart);
        if (isNew) (face.Picture, picture.Picture) = (null, null);
        Wait(isBusy || isNew);
        Load(item, isPlayer).Forget();
    }

    async Task Load(UserInventoryItem item, bool isPlayer)
    {
        try
        {
            var wanted = ItemProperties.PictureOf(item, IsLarge);
            var choice = string.Join('|', new[] { wanted, ItemProperties.PictureOf(item) }.Distinct());
            if (isPlayer)
            {
                var (avatar, frame) = item.type == InventoryItemType.Avatar
                    ? (wanted, AvatarHelper.GetActiveItemUrl(inventory, InventoryItemType.AvatarFrame))
                    : (Wearer ?? AvatarHelper.GetAvatarUrl(inventory), choice);
                await Task.WhenAll(face.Show(AvatarHelper.GetAvatar(avatar, assets)), ShowPicture(frame, "AvatarFrame_Default"));
            }
            else await ShowPicture(choice, "Reward_Bundle");
            if (shown == item) Loaded.Invoke();
        }
        catch (Exception error) { Log.Warn($"The picture of {item.name} couldn't be loaded: {error.Message}"); }
        if (shown == item && !Object.IsDestroyed) Wait(IsBusy);
    }

    /// <param name="usual">Shown if the thing's own picture can't be.</param>
    Task ShowPicture(string? name, string usual)
    {
        // Players have seen the small picture already. It stands in until the large one has been downloaded.
        if (IsLarge) picture.Show(name);
        return picture.Show(Stage.Pictures.Load($"{name}|{usual}"));
    }

    void Wait(bool isWaiting)
    {
        spinner.StopTweens();
        spinner.Hidden(!isWaiting).Object.Opacity = 0;
        // The spinner appears a moment later, since pictures that load at once need none.
        if (isWaiting) spinner.FadeTo(1, 0.2f).After(0.3f);
        picture.Object.Opacity = face.Object.Opacity = IsBusy ? 0.3f : 1;
    }
}
