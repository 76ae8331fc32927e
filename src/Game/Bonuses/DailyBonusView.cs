using System.Numerics;

namespace GinRummy.Game;

/// <param name="Face">The picture on the card's face.</param>
sealed record DailyBonusCard(Reward Reward, string? Face, string? Icon);

/// <summary>What one feature adds to the bonus.</summary>
/// <param name="Product">What the feature multiplies, and by how much. Null: that isn't shown.</param>
sealed record DailyBonusRow(string Text, string? Icon, Reward Reward, (long Value, long Factor)? Product);

sealed class DailyBonusView
{
    const int PerLine = 3;
    const float RowHeight = 46;

    static readonly Vector2 Deck = new(0, 660), Middle = new(0, -4), Above = new(0, 96);

    static readonly Picture SumPanel = Shapes.Panel(22, new(4, 20, 22, 150));

    readonly SceneObject canvas, table, sums;
    readonly DailyBonusDays days;
    readonly Image rays;
    readonly Particles sparks;
    readonly Label hint;
    readonly Button mix, collect;
    readonly LocalizationService texts;
    readonly List<DailyBonusCardView> cards = [];
    readonly Signal<int> picked = new();

    public DailyBonusView(SceneObject canvas, LocalizationService texts)
    {
        (this.canvas, this.texts) = (canvas, texts);
        canvas.AddBackdrop(Look.Felt);
        canvas.AddText("dailyBonus.title", Look.Title).Size(400, 44).At(Corner.Top, 0, -24).Fit = new(SingleLine: true, Shrinks: true);
        days = canvas.Add<DailyBonusDays>("Days").At(Corner.Top, 0, -84);
        rays = canvas.Add<Image>("Rays").Show(Festive.Rays[0]).Size(760, 760);
        (rays.Object.Touchable, rays.Object.Opacity) = (false, 0);
        table = canvas.Add("Cards").Fill();
        sparks = canvas.Add<Particles>("Sparks");
        (sparks.Picture, sparks.Speed, sparks.Life) = (Festive.Spark, 480, 0.8f);
        sparks.Object.Lift = 300;
        sums = canvas.Add("Sums").Size(420, 150).At(0, -210);
        hint = canvas.AddText("dailyBonus.preview", Look.Heading).Size(460, 32).At(Corner.Bottom, 0, 136);
        hint.Fit = new(SingleLine: true, Shrinks: true);
        mix = canvas.AddButton("dailyBonus.mix").Size(260, 66).At(Corner.Bottom, 0, 44);
        mix.OnClick(() => mix.Hidden());
        collect = canvas.AddButton("dailyBonus.collect").Size(260, 66).At(Corner.Bottom, 0, 44).Hidden();
        var close = canvas.AddIconButton("Close").Size(46, 46).At(Corner.TopRight, -16, -20);
        close.Object.Lift = 500;
        Left = close.Clicked;
    }

    public Signal Mixed => mix.Clicked;
    public Signal Collected => collect.Clicked;

    /// <summary>The player wants to leave before the end.</summary>
    public Signal Left { get; }

    public bool IsLeft => canvas.IsDestroyed || canvas.Scene.IsLeaving;

    public void ShowDays(IEnumerable<(ConsecutiveActivityBonusInfoDTO Day, string? Icon)> ladder, int today) => days.Show(ladder, today);

    /// <summary>Deals today's presents, and shows them.</summary>
    public async Task Deal(IReadOnlyList<DailyBonusCard> presents, string? back)
    {
        for (var i = 0; i < presents.Count; i++)
        {
            var card = table.Add("Card").Attach(new DailyBonusCardView(texts));
            var place = i;
            card.Clicked.AddListener(() => picked.Invoke(place));
            card.ShowBack(back);
            card.Show(presents[i]);
            card.At(Deck.X, Deck.Y).Turned(i % 2 == 0 ? 18 : -14);
            cards.Add(card);
        }
        // Leaves time to load the pictures before the first card flies.
        await canvas.Stage.Delay(0.15f);
        await Spread(0.32f, 0.08f);
        await TurnAll(isOpen: true);
    }

    /// <summary>Collects the cards, riffles them, and deals them again.</summary>
    public async Task Mix()
    {
        hint.SetText("");
        await TurnAll(isOpen: false);
        await Task.WhenAll(cards.Select((card, i) => Move(card, Middle + new Vector2(i, i), 0.2f, i * 7 % 5 - 2)));
        canvas.Stage.Sounds.Play("shuffle");
        for (var round = 0; round < 2; round++)
        {
            await Task.WhenAll(
                cards.Select((card, i) => Move(card, Middle + new Vector2(i % 2 == round ? -78 : 78, i), 0.14f, i % 2 == round ? 7 : -7)));
            await Task.WhenAll(cards.Select((card, i) => Move(card, Middle + new Vector2(i, i), 0.14f, 0, delay: i * 0.015f)));
        }
        await Spread(0.24f, 0.045f);
    }

    /// <summary>Lets the player choose.</summary>
    public async Task<int> Pick()
    {
        hint.SetText("dailyBonus.pick");
        var choice = new TaskCompletionSource<int>();
        picked.AddListener(Choose);
        foreach (var (i, card) in cards.Index()) Offer(card, i * 0.06f);
        return await choice.Task;

        void Choose(int place)
        {
            picked.RemoveListener(Choose);
            foreach (var card in cards) card.Interactable = false;
            choice.TrySetResult(place);
        }
    }

    static void Offer(DailyBonusCardView card, float delay)
    {
        card.Interactable = true;
        card.ScaleTo(1.05f, 0.14f).After(delay).Then(() => card.ScaleTo(1, 0.16f));
    }

    /// <summary>
    /// Shows what the player got, then what they missed, and adds up the bonus. The player can go on at any time.
    /// </summary>
    public async Task Reveal(int place, IReadOnlyList<DailyBonusCard> presents, IReadOnlyList<DailyBonusRow> rows)
    {
        hint.SetText("");
        foreach (var (card, present) in cards.Zip(presents)) card.Show(present);
        var mine = cards[place];
        mine.StopTweens();
        mine.Object.Lift = 200;
        mine.Object.Scale = new(1.12f);
        await mine.Turn(isOpen: true);
        if (canvas.IsDestroyed) return;
        canvas.Stage.Sounds.Play("reward");
        days.Collect();
        collect.Hidden(false);
        Celebrate(mine, rows).Forget();
    }

    async Task Celebrate(DailyBonusCardView mine, IReadOnlyList<DailyBonusRow> rows)
    {
        var others = cards.FindAll(card => card != mine);
        await Task.WhenAll(others.Select((card, i) => card.Turn(isOpen: true, i * 0.03f)));
        await canvas.Stage.Delay(0.55f);
        if (canvas.IsDestroyed) return;
        // If no feature adds to the card's reward, there is no sum to show, and the card is shown large in the middle.
        var isAlone = rows.Count < 2;
        Raise(mine, others, isAlone ? Middle : Above, isAlone ? 1.6f : 1.3f);
        await canvas.Stage.Delay(0.2f);
        if (canvas.IsDestroyed) return;
        sparks.Burst(30);
        if (!isAlone) Count(rows);
        hint.SetText("dailyBonus.tomorrow");
    }

    void Raise(DailyBonusCardView mine, List<DailyBonusCardView> others, Vector2 place, float size)
    {
        (rays.Object.Position, sparks.Object.Position) = (place, place);
        foreach (var (i, card) in others.Index())
        {
            card.FadeTo(0, 0.22f).After(i * 0.02f);
            card.ScaleTo(0.8f, 0.22f).After(i * 0.02f);
        }
        mine.SlideTo(place, 0.3f).Ease(Easing.OutBack);
        mine.ScaleTo(size, 0.3f).Ease(Easing.OutBack);
        rays.FadeTo(0.75f, 0.4f);
    }

    /// <summary>Shows a line for each part of the bonus, and the sum.</summary>
    void Count(IReadOnlyList<DailyBonusRow> rows)
    {
        var panel = sums.Add<Image>("Panel").Show(SumPanel).Size(420, (rows.Count + 1) * RowHeight + 16).At(Corner.Top, 0, 10);
        panel.Object.Opacity = 0;
        panel.FadeTo(1, 0.2f);
        for (var i = 0; i < rows.Count; i++) AddLine(rows[i].Text, rows[i].Icon, rows[i].Product, rows[i].Reward.amount, i, Look.OnTab);
        AddLine("dailyBonus.sum", null, null, rows.Where(row => row.Reward.name == rows[0].Reward.name).Sum(row => row.Reward.amount),
            rows.Count, Look.Heading with { Colour = Look.Gold });
    }

    void AddLine(string text, string? icon, (long Value, long Factor)? product, long amount, int index, TextStyle style)
    {
        var line = sums.Add("Sum").Size(360, 40).At(Corner.Top, 0, -index * RowHeight);
        if (icon != null && canvas.Stage.Pictures.Has(icon)) line.AddPicture(icon, 28).At(Corner.Left, 4);
        line.AddText(text, style, Corner.Left).Fill(44, 0, product == null ? 150 : 224, 0).Fit = new(SingleLine: true, Shrinks: true);
        if (product is (var value, var factor))
            line.AddText($"{texts.LocalizeNumber(value)} ×{factor}", style with { Colour = Look.Gold }, Corner.Right).Size(110, 40)
                .At(Corner.Right, -110);
        var number = line.AddText("0", style with { EqualDigits = true }, Corner.Right).Size(110, 40).At(Corner.Right);
        line.Opacity = 0;
        line.FadeTo(1, 0.2f).After(index * 0.12f);
        var sign = product == null ? "" : "+";
        canvas.Stage.Tweens.CountUp(0, amount, 0.6f, value => number.Text = sign + texts.LocalizeNumber(value), line).After(index * 0.12f);
    }

    Task Spread(float seconds, float gap) => Task.WhenAll(cards.Select((card, i) =>
    {
        card.Object.Lift = i;
        card.After(i * gap, () => canvas.Stage.Sounds.Play("card-deal"));
        return Move(card, PlaceOf(i), seconds, 0, i * gap);
    }));

    Task TurnAll(bool isOpen) => Task.WhenAll(cards.Select((card, i) => card.Turn(isOpen, i * 0.035f)));

    static Task Move(DailyBonusCardView card, Vector2 place, float seconds, float angle, float delay = 0)
    {
        card.TurnTo(angle, seconds).After(delay);
        return card.SlideTo(place, seconds).After(delay).Task;
    }

    Vector2 PlaceOf(int index)
    {
        var (line, lines) = (index / PerLine, (cards.Count + PerLine - 1) / PerLine);
        var inLine = Math.Min(PerLine, cards.Count - line * PerLine);
        return new((index % PerLine - (inLine - 1) / 2f) * 164, Middle.Y + ((lines - 1) / 2f - line) * 230);
    }
}
