using System.Numerics;

namespace GinRummy.Game;

/// <summary>A pack is torn open, and its cards are turned up before they fly into the album. A tap speeds this up.</summary>
sealed class PackOpening
{
    const float LongestLoad = 2;

    static readonly Vector2 Middle = new(0, 60);

    readonly SceneObject canvas, table, touch;
    readonly Popup popup;
    readonly Rays rays;
    readonly Image pack;
    readonly Particles sparks;
    readonly Label hint;
    readonly LocalizationService texts;
    readonly List<Dealt> cards = [];
    TaskCompletionSource tap = new();

    public PackOpening(SceneObject canvas, Popup popup, Label hint, LocalizationService texts)
    {
        (this.canvas, this.popup, this.hint, this.texts) = (canvas, popup, hint, texts);
        rays = canvas.Add<Rays>("Rays").At(Middle.X, Middle.Y);
        table = canvas.Add("Cards").Fill();
        pack = canvas.Add<Image>("Pack").Size(PackTile.Width, PackTile.PictureHeight).Hidden();
        sparks = canvas.AddSparks(560, 0.8f).At(Middle.X, Middle.Y);
        touch = canvas.Add<PointerCallbacks>("Touch").On(PointerEventKind.Click, _ => tap.TrySetResult()).Fill().Hidden().Object;
        touch.Attach<BannerPause>();
        Task.Run(() => canvas.Stage.Pictures.Prepare([CardFaces.Back, .. CardFaces.Faces, Festive.Rays])).Forget();
    }

    /// <summary>A pack is being opened: from the first tap until its cards are in the album.</summary>
    public bool IsOn { get => popup.IsBusy; set => touch.Active = popup.IsBusy = value; }

    /// <summary>Moves the pack to the middle, where it trembles until the server has answered.</summary>
    public async Task Lift(Image from)
    {
        canvas.PlaySound("card-take");
        pack.Hidden(false).Turned(0).Picture = from.Picture;
        pack.Object.Opacity = 1;
        (pack.Object.WorldPosition, pack.Object.Scale) = (from.Object.WorldPosition, from.Object.WorldScale);
        _ = pack.ScaleTo(1.6f, 0.3f).Ease(Easing.OutBack);
        await pack.SlideTo(Middle, 0.3f).Ease(Easing.OutCubic).Task;
        _ = canvas.Stage.Tweens.Value(0, MathF.Tau, 0.14f, t => pack.Object.Rotation = 3 * MathF.Sin(t), pack).Ease(Easing.Linear).Repeat();
    }

    /// <summary>Turns up common cards quickly, and rare ones with some suspense.</summary>
    public async Task Reveal(List<OpenedCard> content)
    {
        var (all, pictures) = (content.FindAll(card => card.item != null), canvas.Stage.Pictures);
        tap = new();
        // Even if the server answers at once, the player gets a moment to wonder what is in the pack.
        await Task.WhenAll(Wait(0.3f), Task.WhenAny(canvas.Stage.Delay(LongestLoad), Task.WhenAll(
            all.Select(card => card.item!.image).OfType<string>().Where(pictures.Has).Select(pictures.Load))));
        await Tear();
        if (canvas.IsLeft) return;
        tap = new();
        Deal(all);
        await Wait(0.35f + cards.Count * 0.06f);
        foreach (var card in cards) await TurnUp(card);
        foreach (var card in cards) Settle(card);
        hint.SetText(all.Exists(card => !card.duplicate)
            ? "collections.packInventory.goOn" : "collections.packInventory.goOn.duplicates");
        tap = new();
        await Wait(3.5f);
        hint.SetText("");
    }

    /// <summary>
    /// A tap ends this wait and all others until the next <see cref="tap"/> begins. If something is shown in front of the cards, the time
    /// begins anew when they can be seen again.
    /// </summary>
    async Task Wait(float seconds)
    {
        var (stage, end) = (canvas.Stage, canvas.Stage.Now + seconds);
        while (!tap.Task.IsCompleted && !canvas.IsLeft && (popup.IsCovered || stage.Now < end))
        {
            if (popup.IsCovered) end = stage.Now + seconds;
            await stage.NextFrame();
        }
    }

    async Task Tear()
    {
        pack.StopTweens();
        pack.Turned(0);
        await pack.ScaleTo(new Vector2(1.75f, 1.45f), 0.08f);
        if (canvas.IsLeft) return;
        canvas.PlaySound("box-open");
        sparks.At(Middle.X, Middle.Y).Burst(40);
        rays.FadeIn();
        _ = pack.ScaleTo(new Vector2(1.5f, 1.9f), 0.16f);
        _ = pack.SlideYTo(Middle.Y - 220, 0.28f).Ease(Easing.InCubic);
        _ = pack.FadeTo(0, 0.2f).After(0.08f).Then(() => pack.Hidden());
    }

    /// <summary>The cards fly out of the pack to their places, face down.</summary>
    void Deal(List<OpenedCard> content)
    {
        // Three lines of three fit. If there are more cards, they are all smaller.
        var perLine = Math.Max(3, (int)Math.Ceiling(Math.Sqrt(content.Count)));
        table.Scale = new(3f / perLine);
        foreach (var (index, (one, place)) in content.Zip(PlacesOf(content.Count, perLine)).Index())
        {
            var card = table.Add<PictureCard>("Card").Show(one.item!, texts).TurnTo(back: true).At(Middle.X, Middle.Y);
            var delay = index * 0.06f;
            cards.Add(new(card, one, place));
            card.Object.Scale = new(0.4f);
            card.SlideTo(place, 0.32f).After(delay).Ease(Easing.OutBack).OnStart(() => canvas.PlaySound("card-deal"));
            card.ScaleTo(1, 0.3f).After(delay);
            card.Turned(Random.Shared.Next(-18, 19)).TurnTo(0, 0.34f).After(delay);
        }
    }

    /// <summary>Places in centred lines of about the same length. Five cards are laid out as two and three.</summary>
    static IEnumerable<Vector2> PlacesOf(int count, int perLine)
    {
        var lines = (count + perLine - 1) / perLine;
        for (var line = 0; line < lines; line++)
        {
            var length = (count + line) / lines;
            for (var i = 0; i < length; i++)
                yield return new((i - (length - 1) / 2f) * (PictureCard.Width + 18), Middle.Y - 10 + (lines - 1) * 112 - line * 224);
        }
    }

    async Task TurnUp(Dealt dealt)
    {
        if (canvas.IsLeft) return;
        var (card, rarity, stage) = (dealt.Card, dealt.Card.Rarity, canvas.Stage);
        if (rarity < 4)
        {
            canvas.PlaySound("card-flip");
            Flip(dealt, 0.22f).Forget();
            await Wait(0.16f + 0.05f * rarity);
            return;
        }
        // A rare card trembles for a random moment before it turns up.
        _ = stage.Tweens.Value(0, MathF.Tau, 0.12f, t => card.Object.Shift = new(2.5f * MathF.Sin(t), 0), card)
            .Ease(Easing.Linear).Repeat();
        _ = card.ScaleTo(1.18f, 0.35f);
        card.Object.ToFront();
        await Wait(0.2f + 0.15f * (rarity - 3) + 0.25f * Random.Shared.NextSingle());
        if (canvas.IsLeft) return;
        card.StopTweens();
        card.Object.Shift = default;
        canvas.PlaySound("card-flip");
        canvas.PlaySound("reward");
        sparks.Object.WorldPosition = card.Object.WorldPosition;
        sparks.Burst(12 * rarity);
        await Task.WhenAll(Flip(dealt, 0.34f), Wait(0.5f));
    }

    async Task Flip(Dealt dealt, float seconds)
    {
        await dealt.Card.TurnUp(seconds);
        if (!dealt.Card.Object.IsDestroyed) Tell(dealt);
    }

    void Tell(Dealt dealt)
    {
        texts.Describe(dealt.Content.item!);
        dealt.Card.Mark(
            texts.Say(dealt.Content.duplicate
                ? "collections.packInventory.collectionItem.label.duplicate" : "collections.packInventory.collectionItem.label.new"),
            dealt.Content.duplicate ? Tone.Quiet : null);
    }

    /// <summary>Puts a card into its place at once, face up, even if it is still moving.</summary>
    void Settle(Dealt dealt)
    {
        if (canvas.IsLeft) return;
        var card = dealt.Card;
        card.StopTweens();
        card.TurnTo(back: false).Turned(0);
        Tell(dealt);
        card.Object.Scale = Vector2.One;
        (card.Object.LocalPosition, card.Object.Shift) = (dealt.Place, default);
    }

    /// <summary>Shows the cards flying into the album.</summary>
    /// <param name="albums">Null: the packs weren't opened in front of the albums.</param>
    public async Task Store(AlbumsView? albums)
    {
        if (canvas.IsLeft) return;
        rays.FadeOut();
        foreach (var dealt in cards) dealt.Card.Mark(null);
        if (albums != null)
            await albums.Receive(
                [.. cards.Select(dealt => (dealt.Card, dealt.Content.duplicate ? (int?)null : dealt.Content.collectionId))]);
        Clear();
    }

    public void Clear()
    {
        table.DestroyChildren();
        cards.Clear();
        pack.StopTweens();
        pack.Hidden();
    }

    sealed record Dealt(PictureCard Card, OpenedCard Content, Vector2 Place);
}
