namespace GinRummy.Game;

/// <summary>Something to win: its picture, and below it how much.</summary>
sealed class Prize : Component
{
    public Image Picture { get; private set; } = null!;
    public Label Amount { get; private set; } = null!;

    protected override void Created()
    {
        this.Size(92, 104);
        Picture = Object.Add<Image>("Picture").Fill(8, 0, 8, 28);
        Amount = Object.AddText("", Look.Number).Along(Edge.Bottom, 24);
        Amount.Fit = new(SingleLine: true, Shrinks: true);
    }

    public Prize Show(string picture, string amount)
    {
        Picture.Show(picture);
        Amount.SetText(amount);
        return this;
    }

    public Prize Show(Picture picture, string amount)
    {
        Picture.Show(picture);
        Amount.SetText(amount);
        return this;
    }

    /// <summary>Makes the prize spring up. Several do so one shortly after the other.</summary>
    /// <param name="turn">The prize's place in the order, counted from 0.</param>
    public Prize Appear(int turn)
    {
        const float Start = 0.25f, Gap = 0.15f;
        Object.Scale = default;
        this.ScaleTo(1, 0.3f).Ease(Easing.OutBack).After(Start + turn * Gap).OnStart(() => this.PlaySound("card-place"));
        return this;
    }
}
