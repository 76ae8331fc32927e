using SkiaSharp;

namespace GinRummy.Game;

/// <summary>The row of days, with the bonus for each. If there are many, only those around today are shown.</summary>
sealed class DailyBonusDays : Component
{
    const int Most = 7;
    const float Gap = 6;

    static readonly Picture
        Plain = Shapes.Panel(14, new(4, 20, 22, 120), edge: new(255, 255, 255, 30)),
        Past = Shapes.Panel(14, new(4, 20, 22, 60)),
        Current = Shapes.Panel(14, SKColor.Parse("#2F8F6F"), SKColor.Parse("#1B5E49"), Look.Gold);

    SceneObject? today;

    protected override void Created() => this.Size(500, 88);

    public void Show(IEnumerable<(ConsecutiveActivityBonusInfoDTO Day, string? Icon)> ladder, int current)
    {
        var all = ladder.ToArray();
        var first = Math.Min(Array.FindIndex(all, entry => entry.Day.bonusDay == current) - Most / 2, all.Length - Most);
        all = [.. all.Skip(first).Take(Most)];
        var width = (500 - Gap * (all.Length - 1)) / Math.Max(all.Length, 1);
        foreach (var (i, (day, icon)) in all.Index())
        {
            var (isPast, isToday) = (day.bonusDay < current, day.bonusDay == current);
            var panel = isPast ? Past : isToday ? DailyBonusDays.Current : Plain;
            var tile = Object.Add<Image>($"Day {day.bonusDay}").Show(panel).Size(width, 88).At(Corner.Left, i * (width + Gap)).Object;
            var title =
                tile.AddText(isToday ? "dailyBonus.badge.today" : $"{day.bonusDay}", Look.UnderPicture).Along(Edge.Top, 22, 2, margin: 6);
            title.Colour = isToday ? SKColors.White : Look.QuietOnFelt;
            title.Fit = new(SingleLine: true, Shrinks: true);
            if (icon != null && Stage.Pictures.Has(icon))
                tile.AddPicture(icon, 44).At(Corner.Bottom, 0, 10).Object.Opacity = isPast ? 0.35f : 1;
            if (isPast) AddCheck(tile);
            if (isToday) today = tile;
        }
    }

    /// <summary>Ticks off today's bonus.</summary>
    public void Collect()
    {
        if (today == null) return;
        var check = AddCheck(today);
        check.Object.Scale = new(0.2f);
        check.ScaleTo(1, 0.3f).Ease(Easing.OutBack);
    }

    static Image AddCheck(SceneObject tile) => tile.AddTick().At(Corner.Bottom, 0, 18);
}
