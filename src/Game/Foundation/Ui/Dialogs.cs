using SkiaSharp;

namespace GinRummy.Game;

/// <summary>The words for popups.</summary>
/// <example><code>
/// var panel = canvas.AddDialog(440, 320);
/// panel.AddTitle("Leave the table?");
/// panel.AddBody("Your opponent wins this game.");
/// (stay, leave) = panel.AddChoice("Stay", "Leave");
/// </code></example>
static class Dialogs
{
    /// <summary>The panel of a popup in front of the darkened screen. It springs up when it is shown.</summary>
    public static SceneObject AddDialog(this SceneObject canvas, float width, float height)
    {
        var veil = canvas.Add<Shade>("Veil");
        veil.Colour = new SKColor(4, 8, 20, 140);
        veil.Object.Attach<WholeWindow>();
        veil.Object.Attach<TouchBlocker>();
        var panel = canvas.Add<Image>("Panel").Show(Look.Dialog).Size(width, height).Object;
        panel.Attach<SpringsUp>();
        return panel;
    }

    public static Label AddTitle(this SceneObject panel, string text)
    {
        var title = panel.Add<Label>("Title").Write(text, Look.Title).Localize(text).Along(Edge.Top, 48, 28, margin: 56);
        title.Fit = new(SingleLine: true, Shrinks: 0.5f);
        return title;
    }

    /// <summary>The text between a dialog's title and its buttons.</summary>
    public static Label AddBody(this SceneObject panel, string text) =>
        panel.Add<Label>("Body").Write(text, Look.Body).Localize(text).Fill(32, 84, 32, 108);

    /// <summary>Two buttons side by side at a dialog's foot. The second is what most players want.</summary>
    public static (Button Other, Button Main) AddChoice(this SceneObject panel, string other, string main, ButtonKind? kind = null)
    {
        var width = (panel.Width - 32 * 2 - 12) / 2;
        return (panel.AddButton(other, ButtonKind.Quiet).Size(width, 60).At(Corner.BottomLeft, 32, 28),
            panel.AddButton(main, kind).Size(width, 60).At(Corner.BottomRight, -32, 28));
    }

    /// <summary>The cross in a dialog's corner.</summary>
    public static Button AddCloseButton(this SceneObject panel)
    {
        var button = panel.Add<Button>("Close").Size(48, 48).At(Corner.TopRight, -8, -8);
        button.Face = button.Object.Add<Image>("Cross").Show(cross).Size(18, 18).Object;
        return button.WithFeedback("back");
    }

    static readonly Picture cross = Picture.Paint(18, 18, canvas =>
    {
        using var paint = new SKPaint { IsAntialias = true, IsStroke = true, StrokeWidth = 3, StrokeCap = SKStrokeCap.Round, Color = Look.Quiet };
        canvas.DrawLine(2, 2, 16, 16, paint);
        canvas.DrawLine(16, 2, 2, 16, paint);
    });
}

/// <summary>Lets its object spring up when it appears.</summary>
sealed class SpringsUp : Component
{
    protected override void OnEnabled()
    {
        (Object.Opacity, Object.Scale) = (0, new(0.9f));
        this.FadeTo(1, 0.15f);
        this.ScaleTo(1, 0.25f).Ease(Easing.OutBack);
    }
}
