using SkiaSharp;

namespace GinRummy.Game;

/// <summary>Rows on a panel with a title above it, for any page of the settings.</summary>
sealed class SettingsGroup
{
    const float RowHeight = 52;

    readonly SceneObject panel;
    readonly IEventStreamDispatcher events;

    public SettingsGroup(SceneObject page, string title, IEventStreamDispatcher events)
    {
        this.events = events;
        page.AddPlace(32).AddText(title, Look.OnPill with { Colour = Look.Quiet }, Corner.Left).Fill(18, 6, 18, 0);
        panel = page.AddPanel(title);
        panel.Attach<FitContent>();
        panel.Attach<Line>().Padding = new(0, 4);
    }

    public Switch AddSwitch(string picture, string text, Func<bool, Action> switched)
    {
        var slider = AddRow(picture, text).AddSwitch(picture + " switch").WithRow().At(Corner.Right, -16);
        slider.onStateChange.AddListener(on => events.Enqueue(switched(on)));
        return slider;
    }

    /// <summary>A row that opens something.</summary>
    public Button AddDoor(string picture, string text, System.Action opened)
    {
        var button = AddButton(picture, text, opened);
        button.Object.AddArrow();
        return button;
    }

    public Button AddButton(string picture, string text, System.Action tapped)
    {
        var button = AddRow(picture, text).Attach<Button>().WithFeedback().OnClick(tapped);
        button.Object.Attach<GroundLight>();
        return button;
    }

    SceneObject AddRow(string picture, string text)
    {
        var row = panel.AddPlace(RowHeight);
        // Thick enough for a whole pixel in the smallest window.
        row.Add<Hairline>("Hairline").Along(Edge.Top, 1.49f, margin: 18);
        row.AddPicture(picture, 26).At(Corner.Left, 18);
        row.AddText(text, Look.OnTab, Corner.Left).Fill(60, 0, 90, 0).Fit = new(SingleLine: true, Shrinks: true);
        return row;
    }

    /// <summary>Divides a row from the one above it. The first visible row has none.</summary>
    sealed class Hairline : Graphic
    {
        public override void Draw(Painter painter)
        {
            var row = Object.Parent!;
            if (row != row.Parent!.Children.First(other => other.Active)) painter.Fill(SKRect.Create(painter.Size), Look.Hairline);
        }
    }
}
