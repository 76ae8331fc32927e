using SkiaSharp;

namespace GinRummy.Game;

/// <summary>A dot for each page. The one for the visible page is longer.</summary>
sealed class ListIndexer : Component
{
    const float Dot = 10, Long = 26, Gap = 8;

    static readonly Picture Pill = Shapes.Panel(Dot / 2, SKColors.White);

    readonly List<SceneObject> dots = [];
    int current = -1;

    /// <summary>Whether to hide the dot if there is only one page.</summary>
    public bool hideForSingleItem { get; set; } = true;

    /// <summary>Raised with the index of the tapped dot.</summary>
    public Signal<int> onClickIndex { get; } = new();

    protected override void Created()
    {
        Object.Attach(new Line { Direction = Axis.Horizontal, Alignment = Corner.Center, SizesAlong = false });
    }

    public void SetItems(int count)
    {
        foreach (var dot in dots) dot.Destroy();
        dots.Clear();
        current = -1;
        for (var i = 0; i < count; i++)
        {
            var index = i;
            // The button is larger than the visible dot, to make it easier to tap.
            var dot = Object.Add<Button>("Dot").WithFeedback().OnClick(() => onClickIndex.Invoke(index)).Size(Dot + Gap, 32).Object;
            dot.Add<Image>("Pill").Show(Pill).Fill(Gap / 2, 11, Gap / 2, 11).Object.Opacity = 0.3f;
            dots.Add(dot);
        }
        Object.Active = count > 1 || !hideForSingleItem;
    }

    public void SetIndex(int index)
    {
        if (index == current) return;
        if (current >= 0) Highlight(dots[current], false);
        current = index >= 0 && index < dots.Count ? index : -1;
        if (current >= 0) Highlight(dots[current], true);
    }

    static void Highlight(SceneObject dot, bool isOn)
    {
        dot.StopTweens();
        dot.Stage.Tweens.Value(dot.Width, (isOn ? Long : Dot) + Gap, 0.2f, width => dot.Width = width, dot);
        dot.Children[0].FadeTo(isOn ? 0.95f : 0.3f, 0.2f);
    }
}
