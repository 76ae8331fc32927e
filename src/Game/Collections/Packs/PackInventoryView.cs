using SkiaSharp;

namespace GinRummy.Game;

/// <summary>The packs on their shelf.</summary>
sealed class PackInventoryView
{
    const int PerLine = 3;

    static readonly Picture Board = Shapes.Panel(5, SKColor.Parse("#A9733F"), SKColor.Parse("#6F4522"), new(255, 226, 180, 50), shadow: 12);

    readonly SceneObject canvas, night, shelf;
    readonly Label hint;
    readonly CollectionsService collections;
    readonly CollectionsStyleService styles;
    readonly LocalizationService texts;
    readonly IEventStreamDispatcher events;

    public PackInventoryView(SceneObject canvas, Popup popup, CollectionsService collections, CollectionsStyleService styles,
        LocalizationService texts, IEventStreamDispatcher events)
    {
        (this.canvas, this.collections, this.styles, this.texts, this.events) = (canvas, collections, styles, texts, events);
        // The album behind the packs is still drawn, since the cards will fly there. Only touches are blocked.
        canvas.Add<TouchBlocker>("Blocker").Object.Attach<WholeWindow>();
        night = canvas.Add("Night").Fill();
        night.AddBackdrop(Look.Night);
        shelf = canvas.Add("Shelf").Fill();
        shelf.AddHeader("collections.packInventory.title").OnClick(() => events.Enqueue(new BackButtonAction()));
        hint = canvas.AddText("", Look.OnTab).Size(460, 30);
        Opening = new(canvas, popup, hint, texts);
    }

    /// <summary>Shows the opening of a pack that was taken from the shelf.</summary>
    public PackOpening Opening { get; }

    public bool IsLeft => canvas.IsLeft;

    public void Show(List<PacksByTypeDTO> packs)
    {
        shelf.Child("Packs")?.Destroy();
        var all = shelf.Add("Packs").Fill();
        // The screen has room for one board with larger packs, or for two. More of them scroll.
        var (size, step, top) = packs.Count <= PerLine ? (1.2f, 142, -365) : (1, 164, -325);
        hint.At(Corner.Bottom, 0, packs.Count <= PerLine ? 274 : 56);
        var boards = packs.Count <= 2 * PerLine
            ? all.AddColumn(0).Size(500, 0).At(Corner.Top, 0, top) : all.AddScroll(0).Fill(0, 76, 0, 92).Content;
        foreach (var some in packs.Chunk(PerLine))
        {
            var place = boards.AddPlace(280).Add<Image>("Board").Show(Board).Size(500 / size, 20).At(0, -55).Object;
            place.Scale = new(size);
            foreach (var (index, type) in some.Index())
                place.Add<PackTile>(type.type).Show(type, styles, texts).At((index - (some.Length - 1) / 2f) * step, PackTile.Foot)
                    .Button.OnClick(() => events.Enqueue(new PackClickAction(type.type)));
        }
        var full = all.All<PackTile>().Where(tile => tile.Button.Interactable).ToArray();
        hint.SetText(full.Length > 0 ? "collections.packInventory.hint"
            : collections.IsEnding ? "collections.packInventory.ended" : "collections.packInventory.none");
        // Now and then a pack hops, to invite a tap.
        if (full.Length > 0) canvas.Stage.Tweens.Call(2, () => Random.Shared.GetItems(full, 1)[0].Hop(), all).Repeat();
    }

    public Task Take(string type)
    {
        var (pack, picture) = (collections.PackTypes.Find(pack => pack.type == type)!, shelf.Named(type)!.Get<PackTile>()!.Picture);
        texts.Describe(pack, styles.GetPackModifier(pack.next?.name));
        hint.At(Corner.Bottom, 0, 56).SetText("");
        shelf.FadeTo(0, 0.2f);
        picture.Object.Opacity = 0;
        return Opening.Lift(picture);
    }

    public void ShowAlbumBehind() => night.FadeTo(0, 0.25f);

    /// <summary>Shows the packs that are left, after one was opened.</summary>
    public Tween Return(List<PacksByTypeDTO> packs)
    {
        Opening.Clear();
        Show(packs);
        night.FadeTo(1, 0.2f);
        // The album is still there for a moment, and the hint would be written across it.
        hint.Object.Opacity = 0;
        hint.FadeTo(1, 0.2f).After(0.2f);
        return shelf.FadeTo(1, 0.2f);
    }
}

/// <summary>All packs of one type, and how many there are.</summary>
sealed class PackTile : Component
{
    public const float Width = 140, PictureHeight = 175;

    /// <summary>The height of its centre above the shelf.</summary>
    public const float Foot = 54;

    Label name = null!;
    Badge badge = null!;
    Image tag = null!;

    public Button Button { get; private set; } = null!;
    public Image Picture { get; private set; } = null!;

    protected override void Created()
    {
        this.Size(Width, 250);
        Button = Object.Attach<Button>().WithFeedback();
        var face = Button.Face = Object.Add("Face").Fill();
        Picture = face.Add<Image>("Picture").Size(Width, PictureHeight).At(Corner.Top);
        tag = Picture.Object.Add<Image>("Tag").Size(42, 42).At(Corner.TopLeft, 14, -14);
        badge = Picture.Object.AddBadge();
        name = face.AddText("", Look.OnTab).Along(Edge.Bottom, 44, 0, margin: 4);
        name.Fit = new(Shrinks: true);
    }

    public PackTile Show(PacksByTypeDTO packs, CollectionsStyleService styles, LocalizationService texts)
    {
        var modifier = styles.GetPackModifier(packs.next?.name);
        texts.Describe(packs, modifier);
        Picture.Show(styles.GetPackInventoryImage(packs));
        name.Text = texts.Say($"inventory.tile.name.{packs.type}");
        badge.Show(packs.amount > 0 ? texts.Say("collections.packInventory.pack.amount") : "");
        Button.Interactable = packs.amount > 0;
        Object.Opacity = packs.amount > 0 ? 1 : 0.4f;
        tag.Object.Active = packs.amount > 0 && styles.GetModifierImage(modifier) is { } image && tag.Show(image) != null;
        return this;
    }

    public void Hop() =>
        Stage.Tweens.Value(0, MathF.PI, 0.4f, t =>
            (Picture.Object.Shift, Picture.Object.Rotation) = (new(0, 16 * MathF.Sin(t)), 4 * MathF.Sin(2 * t)), this).Ease(Easing.Linear);
}
