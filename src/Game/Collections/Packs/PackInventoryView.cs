using System.Numerics;
using SkiaSharp;

namespace GinRummy.Game;

sealed class PackInventoryView
{
    const int PerLine = 3;

    static readonly Vector2 middle = new(0, 60);

    static readonly Picture Board = Shapes.Panel(5, SKColor.Parse("#A9733F"), SKColor.Parse("#6F4522"), new(255, 226, 180, 50), shadow: 12);

    readonly SceneObject canvas, night, shelf, table;
    readonly Rays rays;
    readonly Image pack;
    readonly Label hint;
    readonly Particles sparks;
    readonly List<PictureCard> cards = [];
    readonly List<OpenedCard> found = [];
    readonly CollectionsStyleService styles;
    readonly LocalizationService texts;
    readonly IEventStreamDispatcher events;
    TaskCompletionSource tap = new();

    public PackInventoryView(SceneObject canvas, CollectionsStyleService styles, LocalizationService texts, IEventStreamDispatcher events)
    {
        (this.canvas, this.styles, this.texts, this.events) = (canvas, styles, texts, events);
        // The album behind it stays alive, since the cards will fly there.
        canvas.Add<TouchBlocker>("Blocker").Object.Attach<WholeWindow>();
        night = canvas.Add("Night").Fill();
        night.AddBackdrop(Look.Night);
        rays = canvas.Add<Rays>("Rays").Size(820, 820).At(middle.X, middle.Y);
        shelf = canvas.Add("Packs").Fill();
        shelf.AddHeader("collections.packInventory.title").OnClick(() => events.Enqueue(new BackButtonAction()));
        table = canvas.Add("Cards").Fill();
        pack = canvas.Add<Image>("Pack").Size(PackTile.Width, PackTile.PictureHeight).Hidden();
        sparks = canvas.Add<Particles>("Sparks").At(middle.X, middle.Y);
        (sparks.Picture, sparks.Speed, sparks.Life) = (Festive.Spark, 560, 0.8f);
        hint = canvas.AddText("", Look.OnTab with { Colour = Look.Quiet }).Size(460, 30).At(Corner.Bottom, 0, 56);
        var touch = canvas.Add<PointerCallbacks>("Touch").Fill();
        touch.Object.Touchable = false;
        touch.On(PointerEventKind.Click, _ => tap.TrySetResult());
        Touch = touch.Object;
    }

    /// <summary>Catches taps while cards are shown: whoever is in a hurry goes on.</summary>
    SceneObject Touch { get; }

    /// <summary>A pack is being opened.</summary>
    public bool IsBusy { get; set { field = value; Touch.Touchable = value; } }

    public bool IsLeft => canvas.IsDestroyed || canvas.Scene.IsLeaving;

    public void Show(List<PacksByTypeDTO> packs)
    {
        shelf.Child("Boards")?.Destroy();
        var boards = shelf.Add("Boards").Fill();
        foreach (var (line, some) in packs.Chunk(PerLine).Index())
        {
            var board = boards.Add<Image>("Board").Show(Board).Size(500, 20).At(0, -40 - line * 280).Object;
            foreach (var (index, type) in some.Index())
                board.Add<PackTile>(type.type).Show(type, styles, texts).At((index - (some.Length - 1) / 2f) * 164, PackTile.Foot)
                    .Button.OnClick(() => events.Enqueue(new PackClickAction(type.type)));
        }
        var full = boards.All<PackTile>().Where(tile => tile.Button.Interactable).ToArray();
        hint.SetText(full.Length > 0 ? "collections.packInventory.hint" : "collections.packInventory.none");
        // Now and then one of them hops: open me!
        if (full.Length > 0) canvas.Stage.Tweens.Call(2, () => Random.Shared.GetItems(full, 1)[0].Hop(), boards).Repeat();
    }

    /// <summary>Lifts a pack from the shelf into the middle.</summary>
    public async Task Take(string type)
    {
        canvas.Stage.Sounds.Play("card-take");
        var tile = shelf.Named(type)!.Get<PackTile>()!;
        pack.Show(styles.GetPackImage(type)).Hidden(false).Turned(0);
        (pack.Object.Opacity, pack.Object.WorldPosition, pack.Object.Scale) = (1, tile.Picture.Object.WorldPosition, Vector2.One);
        tile.Picture.Object.Opacity = 0;
        hint.SetText("");
        _ = shelf.FadeTo(0, 0.2f);
        _ = pack.ScaleTo(1.6f, 0.3f).Ease(Easing.OutBack);
        await pack.SlideTo(middle, 0.3f).Ease(Easing.OutCubic).Task;
        // Something wants to get out, for as long as the server takes.
        _ = canvas.Stage.Tweens.Value(0, MathF.Tau, 0.14f, t => pack.Object.Rotation = 3 * MathF.Sin(t), pack).Ease(Easing.Linear).Repeat();
    }

    /// <summary>Tears the pack open and turns up its cards, the common ones quickly, a rare one with some suspense. A tap shows them all.</summary>
    public async Task Reveal(List<OpenedCard> content)
    {
        found.Clear();
        found.AddRange(content.Where(card => card.item != null));
        await Tear();
        tap = new();
        for (var i = 0; i < found.Count && !canvas.IsDestroyed; i++) Deal(i);
        await Wait(0.35f + found.Count * 0.06f);
        for (var i = 0; i < found.Count && !canvas.IsDestroyed; i++) await TurnUp(i);
        foreach (var card in cards) Settle(card);
        hint.SetText("collections.packInventory.goOn");
        tap = new();
        await Wait(3.5f);
        hint.SetText("");
    }

    Task Wait(float seconds) => tap.Task.IsCompleted || canvas.IsDestroyed ? Task.CompletedTask : Task.WhenAny(tap.Task, canvas.Stage.Delay(seconds));

    async Task Tear()
    {
        pack.StopTweens();
        pack.Turned(0);
        await pack.ScaleTo(new Vector2(1.75f, 1.45f), 0.08f);
        if (canvas.IsDestroyed) return;
        canvas.Stage.Sounds.Play("box-open");
        sparks.Burst(40);
        rays.FadeIn();
        _ = pack.ScaleTo(new Vector2(1.5f, 1.9f), 0.16f);
        _ = pack.SlideYTo(middle.Y - 220, 0.28f).Ease(Easing.InCubic);
        _ = pack.FadeTo(0, 0.2f).After(0.08f).Then(() => pack.Hidden());
    }

    /// <summary>A card flies out of the pack to its place, its back up.</summary>
    void Deal(int index)
    {
        var card = table.Add<PictureCard>("Card").Show(found[index].item!).TurnTo(back: true).At(middle.X, middle.Y);
        cards.Add(card);
        card.Object.Scale = new(0.4f);
        var delay = index * 0.06f;
        card.SlideTo(PlaceOf(index), 0.32f).After(delay).Ease(Easing.OutBack).OnStart(() => canvas.Stage.Sounds.Play("card-deal"));
        card.ScaleTo(1, 0.3f).After(delay);
        card.Turned(Random.Shared.Next(-18, 19)).TurnTo(0, 0.34f).After(delay);
    }

    /// <summary>In lines around the middle: two and three look better than five.</summary>
    Vector2 PlaceOf(int index)
    {
        var (count, lines) = (found.Count, (found.Count + PerLine - 1) / PerLine);
        var first = lines == 2 ? count / 2 : count;
        var (line, place, length) = lines < 2 || index < first ? (0, index, first) : (1, index - first, count - first);
        return new((place - (length - 1) / 2f) * (PictureCard.Width + 18), middle.Y - 10 + (lines - 1) * 112 - line * 224);
    }

    async Task TurnUp(int index)
    {
        var (card, rarity) = (cards[index], found[index].item!.rarity);
        if (rarity >= 4)
        {
            // Wait for it… never quite as long as the last time.
            _ = canvas.Stage.Tweens.Value(0, MathF.Tau, 0.12f, t => card.Object.Shift = new(2.5f * MathF.Sin(t), 0), card).Ease(Easing.Linear).Repeat();
            _ = card.ScaleTo(1.18f, 0.35f);
            card.Object.ToFront();
            await Wait(0.2f + 0.15f * (rarity - 3) + 0.25f * Random.Shared.NextSingle());
            card.StopTweens();
            card.Object.Shift = default;
        }
        if (canvas.IsDestroyed) return;
        canvas.Stage.Sounds.Play("card-flip");
        var turning = TurnAndTell(index, rarity >= 4 ? 0.34f : 0.22f);
        if (rarity >= 4)
        {
            sparks.Object.WorldPosition = card.Object.WorldPosition;
            sparks.Burst(12 * rarity);
            canvas.Stage.Sounds.Play("reward");
            await Task.WhenAll(turning, Wait(0.5f));
        }
        else await Wait(0.16f + 0.05f * rarity);
    }

    async Task TurnAndTell(int index, float seconds)
    {
        await cards[index].TurnUp(seconds);
        if (!canvas.IsDestroyed && index < cards.Count) Tell(index);
    }

    void Tell(int index) => cards[index].Mark(
        texts.Say(found[index].duplicate ? "collections.packInventory.collectionItem.label.duplicate" : "collections.packInventory.collectionItem.label.new"),
        found[index].duplicate ? Tone.Quiet : null);

    void Settle(PictureCard card)
    {
        if (canvas.IsDestroyed) return;
        var index = cards.IndexOf(card);
        card.StopTweens();
        card.TurnTo(back: false).Turned(0);
        Tell(index);
        (card.Object.Scale, card.Object.LocalPosition, card.Object.Shift) = (Vector2.One, PlaceOf(index), default);
    }

    /// <summary>Lets the cards fly into the album.</summary>
    /// <param name="albums">None: it isn't there.</param>
    public async Task Store(AlbumsView? albums)
    {
        if (canvas.IsDestroyed) return;
        rays.FadeOut();
        foreach (var card in cards) card.Mark(null);
        if (albums != null)
        {
            _ = night.FadeTo(0, 0.25f);
            await canvas.Stage.Delay(0.15f);
            await albums.Receive([.. cards.Zip(found, (card, opened) => (card, opened.duplicate ? (int?)null : opened.collectionId))]);
        }
        table.DestroyChildren();
        cards.Clear();
    }

    /// <summary>There are more packs.</summary>
    public void Return(List<PacksByTypeDTO> packs)
    {
        table.DestroyChildren();
        cards.Clear();
        pack.StopTweens();
        pack.Hidden();
        Show(packs);
        night.FadeTo(1, 0.2f);
        shelf.FadeTo(1, 0.2f);
    }
}

/// <summary>All packs of a kind, and how many there are.</summary>
sealed class PackTile : Component
{
    public const float Width = 140, PictureHeight = 175;

    /// <summary>How high its middle is above the board it stands on.</summary>
    public const float Foot = 60;

    Label name = null!;
    Badge badge = null!;
    Image tag = null!;

    public Button Button { get; private set; } = null!;
    public Image Picture { get; private set; } = null!;

    protected override void Created()
    {
        this.Size(156, 250);
        Button = Object.Attach<Button>().WithFeedback();
        var face = Button.Face = Object.Add("Face").Fill();
        Picture = face.Add<Image>("Picture").Size(Width, PictureHeight).At(Corner.Top);
        tag = Picture.Object.Add<Image>("Tag").Size(46, 46).At(Corner.TopLeft, -10, 8);
        badge = Picture.Object.AddBadge();
        name = face.AddText("", Look.OnTab).Along(Edge.Bottom, 44, 0);
        name.Fit = new(Shrinks: true);
    }

    public PackTile Show(PacksByTypeDTO packs, CollectionsStyleService styles, LocalizationService texts)
    {
        Picture.Show(styles.GetPackImage(packs.type));
        name.Text = texts.Say($"inventory.tile.name.{packs.type}");
        badge.Show(packs.amount);
        Button.Interactable = packs.amount > 0;
        Object.Opacity = packs.amount > 0 ? 1 : 0.4f;
        tag.Object.Active = packs.amount > 0 && styles.GetModifierImage(styles.GetPackModifier(packs.next?.name)) is { } image && tag.Show(image) != null;
        return this;
    }

    public void Hop() => Stage.Tweens.Value(0, MathF.PI, 0.4f, t => (Picture.Object.Shift, Picture.Object.Rotation) = (new(0, 16 * MathF.Sin(t)), 4 * MathF.Sin(2 * t)), this).Ease(Easing.Linear);
}
