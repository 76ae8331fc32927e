using System.Numerics;
using SkiaSharp;

namespace GinRummy.Game;

/// <summary>Something that comes out of a box.</summary>
/// <param name="Label">The text below it, such as the amount.</param>
/// <param name="Note">Shown while it comes out, if the picture and the label need explaining.</param>
sealed record RevealedGood(Picture Picture, string Label, string Note = "")
{
    /// <summary>Chips and gems fly to the player's counters in the end.</summary>
    public string? Currency { get; init; }

    public long Amount { get; init; }

    /// <summary>The picture of the original item, if the player already had it and gets chips instead.</summary>
    public Picture? Before { get; init; }
}

sealed class RewardBoxView
{
    const int MostGoods = 7, MostCoins = 8;
    const float Arrival = 0.35f, Rise = 0.28f, Flight = 0.26f;

    static readonly Vector2 Middle = new(0, 32);

    /// <summary>The crimson of the leagues' own table.</summary>
    static readonly Picture League = Picture.Stretch(default, (canvas, size) =>
        Look.FillTable(canvas, size, [SKColor.Parse("#8E3448"), SKColor.Parse("#551B30"), SKColor.Parse("#22091A")]));

    readonly SceneObject canvas, goods;
    readonly Image backdrop, box;
    readonly Rays rays;
    readonly Particles sparks;
    readonly Label hint, note;
    readonly Counter chips, gems;
    readonly Button next, leave;
    readonly List<Prize> prizes = [];
    TaskCompletionSource tap = new();

    public RewardBoxView(SceneObject canvas)
    {
        this.canvas = canvas;
        canvas.Attach<BannerPause>();
        backdrop = canvas.AddBackdrop(Look.Night);
        var night = backdrop.Object;
        night.Attach<PointerCallbacks>().On(PointerEventKind.Click, _ => Tap());
        var show = canvas.Add("Show").Fill();
        show.Touchable = false;
        rays = show.Add<Rays>("Rays").At(0, -150);
        sparks = show.AddSparks(520, 0.9f).At(0, 20);
        box = show.Add<Image>("Box").Size(216, 216).At(0, -184);
        goods = show.Add("Goods").Fill();
        note = show.AddText("", Look.OnTab).Size(440, 26).At(0, -64);
        note.Fit = new(SingleLine: true, Shrinks: true);
        hint = show.AddText("rewardBox.hint", Look.Heading).Size(400, 32).At(0, -340);
        chips = canvas.AddBalance(CurrencyType.Chips).Size(160, 40).At(Corner.Top, -90, -24);
        gems = canvas.AddBalance(CurrencyType.Gems).Size(130, 40).At(Corner.Top, 90, -24);
        next = canvas.AddButton("rewardBox.next").Size(260, 64).At(Corner.Bottom, 0, 76).Hidden();
        night.Meaning = next.Object.Meaning = SceneObject.GoOn;
        leave = canvas.AddButton("rewardBox.later", ButtonKind.Quiet).Size(160, 46).At(Corner.Bottom, 0, 16).Hidden();
    }

    /// <summary>The player doesn't want to open the others now.</summary>
    public Signal Left => leave.Clicked;

    public bool IsLeft => canvas.IsLeft;

    public void ShowBalances(long chipsBalance, long gemsBalance)
    {
        chips.Show(chipsBalance);
        gems.Show(gemsBalance);
    }

    /// <summary>Boxes that a season has brought are opened in the leagues' colours, in front of the division's badge.</summary>
    public void ShowLeague(string? badge)
    {
        backdrop.Show(League);
        if (badge == null) return;
        var sign = backdrop.Object.Add<Image>("Badge").Show(badge).Size(460, 460).At(0, 190);
        (sign.Object.Opacity, sign.Object.Touchable) = (0.16f, false);
    }

    void Tap() => tap.TrySetResult();

    Task NextTap() => (tap = new()).Task;

    /// <summary>Brings in a closed box. Ends when the player taps it, or as soon as it is there if they have tapped it before.</summary>
    public async Task ShowClosed(SuitcaseTier tier, bool isTapped)
    {
        Bring(tier);
        hint.Hidden(isTapped);
        var breath = box.Breathe();
        await (isTapped ? canvas.Stage.Delay(Arrival) : NextTap());
        breath.Cancel();
        box.Object.Shift = default;
        hint.Hidden();
    }

    void Bring(SuitcaseTier tier)
    {
        goods.DestroyChildren();
        prizes.Clear();
        box.StopTweens();
        rays.At(0, -40).Gleam();
        box.Show($"RewardTier{(int)tier:00}_Medium").Turned(0).At(0, -40);
        (box.Object.Opacity, box.Object.Scale) = (1, new(0.4f));
        box.ScaleTo(1.15f, Arrival).Ease(Easing.OutBack);
        note.SetText("");
    }

    /// <summary>Shakes the box until the server has opened it.</summary>
    public void Shake()
    {
        canvas.PlaySound("tap");
        canvas.Stage.Tweens.Value(0, MathF.Tau, 0.16f, t => box.Object.Rotation = 5 * MathF.Sin(t), box).Ease(Easing.Linear).Repeat();
    }

    /// <summary>Shows the goods coming out, one after the other. A tap puts them all in their places at once.</summary>
    /// <returns>Whether the player has tapped.</returns>
    public async Task<bool> Open(SuitcaseTier tier, IReadOnlyList<RevealedGood> found)
    {
        await Burst(tier);
        var (skip, count) = (NextTap(), Math.Min(found.Count, MostGoods));
        if (found.Count > count) Log.Warn($"SetBoxContent: Error - got more items than reward slots. count: {found.Count} ");
        for (var i = 0; i < count && !skip.IsCompleted && !canvas.IsLeft; i++)
        {
            var flight = Reveal(found[i], PlaceOf(i, count));
            await Task.WhenAny(skip, i < count - 1 ? canvas.Stage.Delay(TimeFor(found[i])) : flight);
        }
        if (!skip.IsCompleted || canvas.IsLeft) return false;
        while (prizes.Count < count) Add(found[prizes.Count]);
        foreach (var (i, prize) in prizes.Index()) Settle(prize, found[i], PlaceOf(i, count));
        note.SetText("");
        return true;
    }

    async Task Burst(SuitcaseTier tier)
    {
        box.StopTweens();
        await box.Turned(0).ScaleTo(new Vector2(1.25f, 0.85f), 0.09f);
        if (canvas.IsLeft) return;
        canvas.PlaySound("box-open");
        sparks.Burst(36);
        box.Show($"RewardTier{(int)tier:00}_Open");
        SpringOpen();
        await canvas.Stage.Delay(0.16f);
    }

    void SpringOpen()
    {
        box.ScaleTo(1, 0.3f).Ease(Easing.OutBack);
        box.SlideTo(new(0, -184), 0.3f);
        rays.SlideTo(new(0, -150), 0.3f);
        rays.FadeIn();
    }

    /// <summary>Seconds for which an item is shown large. It takes longer if there is a note to read.</summary>
    static float TimeFor(RevealedGood good) => good.Before == null ? 0.75f : 1.6f;

    /// <summary>Brings an item out of the box, shows it large, and puts it in its place.</summary>
    Task Reveal(RevealedGood good, Vector2 place)
    {
        var time = TimeFor(good);
        var prize = Add(good);
        prize.At(0, -170).Object.Scale = new(0.3f);
        prize.SlideTo(Middle, Rise).Ease(Easing.OutCubic);
        prize.ScaleTo(1.3f, Rise).Ease(Easing.OutBack);
        note.SetText(good.Note);
        note.Object.Opacity = 0;
        note.FadeTo(1, 0.15f).After(Rise);
        canvas.PlaySound(good.Currency switch { CurrencyType.Chips => "chips", CurrencyType.Gems => "gem", _ => "reward" });
        if (good.Before != null)
        {
            // An item that the player already has turns into chips.
            prize.Picture.Show(good.Before);
            prize.Picture.ScaleTo(new Vector2(0, 1), 0.1f).After(time / 2).Then(() => prize.Picture.Show(good.Picture));
            prize.Picture.ScaleTo(1, 0.1f).After(time / 2 + 0.1f);
        }
        prize.ScaleTo(1, Flight).After(time);
        return prize.SlideTo(place, Flight).After(time).Task;
    }

    Prize Add(RevealedGood good)
    {
        var prize = goods.Add<Prize>("Prize").Show(good.Picture, good.Label).Size(152, 124);
        prizes.Add(prize);
        return prize;
    }

    static void Settle(Prize prize, RevealedGood good, Vector2 place)
    {
        prize.StopTweens();
        prize.Picture.StopTweens();
        prize.Picture.Show(good.Picture).Object.Scale = Vector2.One;
        prize.At(place.X, place.Y).Object.Scale = Vector2.One;
    }

    /// <summary>The place of an item, in up to three lines above the box. The next item, shown large, has room below them.</summary>
    static Vector2 PlaceOf(int index, int count) => PlaceInGroup(index, count) + new Vector2(0, count > 6 ? 204 : 270);

    /// <summary>Up to four items stand in pairs, so that there is room for them to grow.</summary>
    static Vector2 PlaceInGroup(int index, int count)
    {
        var perLine = count < 5 ? 2 : 3;
        var (line, lines) = (index / perLine, (count + perLine - 1) / perLine);
        var inLine = Math.Min(perLine, count - line * perLine);
        return new((index % perLine - (inLine - 1) / 2f) * 156, ((lines - 1) / 2f - line) * 142);
    }

    /// <summary>Now that the box is empty, it makes room for what was in it.</summary>
    void PutGoodsInFront()
    {
        const float Time = 0.3f;
        box.ScaleTo(0.7f, Time);
        box.SlideTo(new(0, -250), Time);
        rays.SlideTo(new(0, -220), Time);
        var size = prizes.Count < 5 ? 1.35f : 1.12f;
        foreach (var (i, prize) in prizes.Index())
        {
            prize.ScaleTo(size, Time).Ease(Easing.OutBack);
            prize.SlideTo(PlaceInGroup(i, prizes.Count) * size + new Vector2(0, 116), Time).Ease(Easing.OutCubic);
        }
    }

    /// <summary>Waits for a tap, and then shows chips and gems flying to the counters. Another tap skips that.</summary>
    /// <param name="mayLeave">There are more boxes, which can be left for later.</param>
    public async Task Collect(IReadOnlyList<RevealedGood> found, bool mayLeave)
    {
        // The rays stop while the player is looking at the goods.
        rays.Rest();
        note.SetText("");
        PutGoodsInFront();
        next.Hidden(false);
        leave.Hidden(!mayLeave);
        await next.Clicked.Next();
        next.Hidden();
        leave.Hidden();
        Task[] flights = [.. prizes.Zip(found).Where(pair => pair.Second.Currency != null).GroupBy(pair => pair.Second.Currency)
            .Select(coins => Fly([.. coins]))];
        FadeOut();
        if (flights.Length > 0) await Task.WhenAny(Task.WhenAll(flights), NextTap());
    }

    void FadeOut()
    {
        foreach (var it in prizes.Cast<IPlaced>().Append(box)) it.FadeTo(0, 0.3f);
        rays.FadeOut();
    }

    /// <summary>Shows all chips of a box flying together, and counts them as one amount. The same goes for gems.</summary>
    async Task Fly((Prize Prize, RevealedGood Good)[] coins)
    {
        var (counter, picture, sound) = coins[0].Good.Currency == CurrencyType.Chips
            ? (chips, "ChipsSingle", "chip") : (gems, "GemsSingle", "glint");
        await Task.WhenAny(coins.Select(pair => pair.Prize.Fly(counter, picture, (int)Math.Min(pair.Good.Amount, MostCoins), sound)));
        await counter.CountTo(counter.Shown + coins.Sum(pair => pair.Good.Amount), 0.45f);
    }
}

static class BoxMotion
{
    /// <summary>Makes a closed box float up and down.</summary>
    public static Tween Breathe(this Image box) =>
        box.Stage.Tweens.Value(0, MathF.Tau, 2.2f, t => box.Object.Shift = new(0, 5 * MathF.Sin(t)), box).Ease(Easing.Linear).Repeat();
}
