using System.Numerics;

namespace GinRummy.Game;

/// <param name="Face">The picture on the card's face.</param>
sealed record DailyBonusCard(Reward Reward, int Tier, string? Face, string? Icon, bool Glows = false);

/// <summary>What one feature adds to the bonus.</summary>
/// <param name="HasFactor">The player sees what the feature multiplies, and by how much.</param>
sealed record DailyBonusRow(ConsecutiveActivityBonusFeatureBookingResultDTO Part, string? Icon, bool HasFactor);

sealed class DailyBonusView
{
    const int PerLine = 3;
    const float RowHeight = 58;

    static readonly Vector2 Deck = new(0, 660), Middle = new(0, -4);

    static readonly Picture SumPanel = Shapes.Panel(22, new(4, 20, 22, 150));

    readonly SceneObject canvas, table, sums;
    readonly DailyBonusDays days;
    readonly Image rays;
    readonly Particles sparks;
    readonly Label hint;
    readonly Button mix, collect;
    readonly LocalizationService texts;
    readonly RewardPictures pictures;
    readonly List<DailyBonusCardView> cards = [];
    readonly Signal<int> picked = new();

    public DailyBonusView(SceneObject canvas, LocalizationService texts, RewardPictures pictures)
    {
        (this.canvas, this.texts, this.pictures) = (canvas, texts, pictures);
        canvas.AddBackdrop(Look.Felt);
        canvas.AddText("dailyBonus.title", Look.Title).Size(400, 44).At(Corner.Top, 0, -24).Fit = new(SingleLine: true, Shrinks: true);
        days = canvas.Add<DailyBonusDays>("Days").At(Corner.Top, 0, -84);
        rays = canvas.Add<Image>("Rays").Show(Festive.Rays).Size(760, 760);
        (rays.Object.Touchable, rays.Object.Opacity) = (false, 0);
        table = canvas.Add("Cards").Fill();
        sparks = canvas.AddSparks(480, 0.8f);
        sparks.Object.Lift = 300;
        sums = canvas.Add("Sums").At(Middle.X, Middle.Y);
        sums.Lift = 250;
        hint = canvas.AddText("dailyBonus.preview", Look.Heading).Size(460, 32).At(Corner.Bottom, 0, 136);
        hint.Fit = new(SingleLine: true, Shrinks: true);
        mix = canvas.AddButton("dailyBonus.mix").Size(260, 66).At(Corner.Bottom, 0, 44);
        mix.OnClick(() => mix.Hidden());
        collect = canvas.AddButton("dailyBonus.collect").Size(260, 66).At(Corner.Bottom, 0, 44).Hidden();
        // A fourth line of cards would cover them.
        mix.Object.Lift = collect.Object.Lift = 400;
        var close = canvas.AddIconButton("Close").Size(46, 46).At(Corner.TopRight, -16, -20);
        close.Object.Lift = 500;
        Left = close.Clicked;
    }

    public Signal Mixed => mix.Clicked;
    public Signal Collected => collect.Clicked;

    /// <summary>The player wants to leave before the end.</summary>
    public Signal Left { get; }

    public bool IsLeft => canvas.IsLeft;

    public void ShowDays(IEnumerable<(ConsecutiveActivityBonusInfoDTO Day, string? Icon)> ladder, int today) => days.Show(ladder, today);

    /// <summary>Deals today's presents, and shows them.</summary>
    public async Task Deal(IReadOnlyList<DailyBonusCard> presents, string? back)
    {
        for (var i = 0; i < presents.Count; i++)
        {
            var card = table.Add("Card").Attach(new DailyBonusCardView(texts, pictures));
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
        for (var round = 0; round < 2; round++)
        {
            canvas.PlaySound("shuffle");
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
        texts.Describe(presents[place]);
        var mine = cards[place];
        mine.StopTweens();
        mine.Object.Lift = 200;
        mine.Object.Scale = new(1.12f);
        await mine.Turn(isOpen: true);
        if (canvas.IsLeft) return;
        canvas.PlaySound("reward");
        days.Collect();
        collect.Hidden(false);
        Celebrate(mine, rows).Forget();
    }

    async Task Celebrate(DailyBonusCardView mine, IReadOnlyList<DailyBonusRow> rows)
    {
        var others = cards.FindAll(card => card != mine);
        await Task.WhenAll(others.Select((card, i) => card.Turn(isOpen: true, i * 0.03f)));
        await canvas.Stage.Delay(0.55f);
        if (canvas.IsLeft) return;
        Raise(mine, others);
        await canvas.Stage.Delay(0.2f);
        if (canvas.IsLeft) return;
        sparks.Burst(30);
        hint.SetText("dailyBonus.tomorrow");
        // If nothing adds to what is on the card, there is no sum to show.
        if (rows.Count > 1) await AddUp(mine, rows);
    }

    void Raise(DailyBonusCardView mine, List<DailyBonusCardView> others)
    {
        rays.Object.Position = sparks.Object.Position = Middle;
        foreach (var (i, card) in others.Index())
        {
            card.FadeTo(0, 0.22f).After(i * 0.02f);
            card.ScaleTo(0.8f, 0.22f).After(i * 0.02f);
        }
        mine.SlideTo(Middle, 0.3f).Ease(Easing.OutBack);
        mine.ScaleTo(1.6f, 0.3f).Ease(Easing.OutBack);
        rays.FadeTo(0.75f, 0.4f);
    }

    /// <summary>The card flies into the first line of the sum. Then all parts of the bonus count up, and so does the sum.</summary>
    async Task AddUp(DailyBonusCardView mine, IReadOnlyList<DailyBonusRow> rows)
    {
        await canvas.Stage.Delay(0.6f);
        if (canvas.IsLeft) return;
        sums.Size(460, (rows.Count + 1) * RowHeight + 24);
        sums.Add<Image>("Panel").Show(SumPanel).Fill();
        sums.Opacity = 0;
        _ = sums.FadeTo(1, 0.25f);
        var lines = rows.Select(AddLine).ToList();
        lines.Add(AddLine("dailyBonus.sum", null, "", rows.Count, Look.Title with { Size = 30, Colour = Look.Gold }));

        mine.Object.Lift = 300;
        _ = mine.ScaleTo(0.22f, 0.4f).Ease(Easing.InOutCubic);
        await mine.SlideTo(Middle + new Vector2(-178, sums.Height / 2 - 12 - RowHeight / 2), 0.4f).Ease(Easing.InOutCubic);
        if (canvas.IsLeft) return;
        lines[0].Object.Parent!.Scale = new(1.08f);
        _ = lines[0].Object.Parent!.ScaleTo(1, 0.25f);
        canvas.PlaySound("chips");
        var own = rows[0].Part;
        CountUp(lines[0], own, own.total);
        for (var i = 1; i < rows.Count; i++) CountUp(lines[i], rows[i].Part, rows[i].Part.total, "+");
        CountUp(lines[^1], own, rows.Where(row => row.Part.name == own.name).Sum(row => row.Part.total));
    }

    void CountUp(Label number, ConsecutiveActivityBonusFeatureBookingResultDTO part, long amount, string sign = "") =>
        canvas.Stage.Tweens.CountUp(0, amount, 0.7f, value =>
        {
            texts.Describe(part);
            texts.SetLocaleData(LocaleDataKeys.DailyBonusTotal, value);
            number.Text = sign + texts.Say("dailyBonus.reward.totalLabel");
        }, number);

    Label AddLine(DailyBonusRow row, int index)
    {
        texts.Describe(row.Part);
        return AddLine(texts.Say("dailyBonus.reward.label"), index == 0 ? null : row.Icon,
            row.HasFactor ? $"{texts.Say("dailyBonus.reward.baseLabel")} ×{texts.Say("dailyBonus.reward.multiplierLabel")}" : "", index,
            Look.Heading);
    }

    /// <returns>The number at its end.</returns>
    Label AddLine(string text, string? icon, string product, int index, TextStyle style)
    {
        var line = sums.Add("Line").Size(404, RowHeight).At(Corner.Top, 0, -12 - index * RowHeight);
        if (icon != null && canvas.Stage.Pictures.Has(icon)) line.AddPicture(icon, 36).At(Corner.Left, 6);
        line.AddText(text, style, Corner.Left).Fill(56, 0, product == "" ? 150 : 236, 0).Fit = new(SingleLine: true, Shrinks: true);
        line.AddText(product, style with { Colour = Look.Gold }, Corner.Right).Size(120, RowHeight).At(Corner.Right, -116);
        return line.AddText(texts.Say("dailyBonus.reward.totalLabel"), style with { EqualDigits = true }, Corner.Right)
            .Size(140, RowHeight).At(Corner.Right);
    }

    Task Spread(float seconds, float gap) => Task.WhenAll(cards.Select((card, i) =>
    {
        card.Object.Lift = i;
        card.After(i * gap, () => canvas.PlaySound("card-deal"));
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
