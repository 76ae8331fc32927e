using System.Numerics;

namespace GinRummy.Game;

/// <summary>A label for a group of cards in the hand, above a line as long as the group.</summary>
sealed class HandBanner : Component
{
    Image line = null!;
    Label name = null!;

    protected override void Created()
    {
        Object.Touchable = false;
        line = Object.Add<Image>("Line").Along(Edge.Bottom, 5);
        var pill = Object.Add("Pill").FitPill().At(Corner.Bottom, 0, 5);
        name = pill.AddText("", Look.OnPill);
    }

    public HandBanner Write(string text, Tone tone)
    {
        line.Show(Look.Filling(5, tone));
        name.SetText(text);
        return this.Hidden();
    }

    public void Span(CardView first, CardView last)
    {
        const float Gap = 5;
        var (left, right) = (first.Object.WorldBounds, last.Object.WorldBounds);
        this.Hidden(false).Size(right.Right - left.Left - 2 * Gap, 40);
        // Melds lie lower than the other cards, and the line shouldn't cross those either.
        var top = first.Object.Parent!.Children.Select(card => card.WorldBounds)
            .Where(card => card.Right > left.Left + Gap && card.Left < right.Right - Gap).Max(card => card.Top);
        Object.WorldPosition = new((left.Left + right.Right) / 2, top + 26);
        Object.Opacity = 0;
        this.FadeTo(1, 0.25f);
    }
}

/// <summary>The points of a card, which rise from the card to the player's deadwood.</summary>
sealed class DeadwoodCounter : Component
{
    static readonly Vector2 Sum = new(0, -112);

    Label number = null!;

    protected override void Created()
    {
        this.Size(46, 46);
        Object.Touchable = false;
        Object.Attach<Image>().Show(Look.Badge);
        number = Object.Add<Label>("Number").Write("", new(22, 800) { EqualDigits = true }).Fill();
    }

    public async Task Rise(CardView card, int value, CancellationToken stop)
    {
        var place = card.Object.WorldPosition - new Vector2(card.Object.Width / 4, 0);
        number.Text = $"{value}";
        this.Hidden(false).StopTweens();
        Object.WorldPosition = place;
        (Object.Scale, Object.Opacity) = (new(0.5f), 1);
        _ = this.ScaleTo(1, 0.3f).Ease(Easing.OutBack);
        _ = this.MoveTo(place + new Vector2(0, card.Object.Height * 0.6f), 0.3f).Ease(Easing.OutCubic);
        await Stage.Delay(0.4f, stop);
        _ = this.SlideTo(Sum, 0.35f).Ease(Easing.InCubic);
        _ = this.ScaleTo(0.5f, 0.35f).Ease(Easing.InCubic);
        await Stage.Delay(0.35f, stop);
        this.Hidden();
        this.PlaySound("tick");
    }
}
