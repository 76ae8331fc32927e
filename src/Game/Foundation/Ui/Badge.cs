using System.Globalization;

namespace GinRummy.Game;

/// <summary>A number or "!" on the corner of something that has news. It is hidden if there is none.</summary>
sealed class Badge : Component
{
    Label label = null!;

    protected override void Created()
    {
        Object.Attach<Image>().Show(Look.Badge);
        label = Object.Add<Label>("Count").Write("", Look.OnBadge).Fill();
        label.Fit = new(SingleLine: true, Overflows: true);
        Show("");
    }

    public void Show(long count) => Show($"{count}");

    /// <summary>Shows a number or "!". "0" hides the badge, and more than 99 becomes "99+", since there is no room for more.</summary>
    public void Show(string? text)
    {
        var isNews = !string.IsNullOrWhiteSpace(text) && text != "0";
        // Texts write large numbers with separators.
        if (isNews) label.Text = long.TryParse(text, NumberStyles.AllowThousands, CultureInfo.InvariantCulture, out var count) && count > 99
            ? "99+" : text!;
        this.Size(Math.Max(22, label.PreferredWidth + 12), 22).Hidden(!isNews);
    }
}
