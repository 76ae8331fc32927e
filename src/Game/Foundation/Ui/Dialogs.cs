using SkiaSharp;

namespace GinRummy.Game;

/// <summary>
/// Methods for building popups. A dialog is a column as high as its content: hidden parts leave no gap, and a text too long for the screen
/// becomes smaller.
/// </summary>
/// <example><code>
/// var panel = canvas.AddDialog();
/// panel.AddTitle("Leave the table?");
/// panel.AddBody("Your opponent wins this game.");
/// (stay, leave) = panel.AddChoice("Stay", "Leave");
/// </code></example>
static class Dialogs
{
    const float Gap = 16;

    /// <summary>The panel of a popup in front of the darkened screen. It springs up when it is shown.</summary>
    public static SceneObject AddDialog(this SceneObject canvas, float width = 440)
    {
        canvas.AddVeil(new(4, 8, 20, 140));
        var panel = canvas.Add<Image>("Panel").Show(Look.Dialog).Size(width, 200).Object;
        panel.Attach<FitContent>().Most = canvas.Stage.Canvas.Height - 48;
        panel.Attach(new Line { Padding = new(32, 34, 32, 32), Gap = Gap, GapToButton = 10 });
        panel.Attach<SpringsUp>();
        return panel;
    }

    /// <summary>Room for rows of one height. If there are too many, they scroll, and half a row shows that there are more.</summary>
    /// <param name="most">For how many the dialog is high enough.</param>
    public static SceneObject AddRoom(this SceneObject panel, int rows, int most, float height) =>
        rows <= most ? panel : panel.AddPlace((most - 0.5f) * (height + Gap)).AddScroll(Gap).Fill().Content;

    public static Label AddTitle(this SceneObject panel, string text) =>
        panel.AddFitting("Title", text, Look.Title with { LineHeight = 1.15f });

    public static Label AddBody(this SceneObject panel, string text) => panel.AddFitting("Body", text, Look.Body);

    static Label AddFitting(this SceneObject panel, string name, string text, TextStyle style) =>
        panel.Add(name).Attach(new Label { Fit = new(Shrinks: true) }).Write(text, style).Localize(text);

    /// <summary>
    /// For a dialog that continues with another question. It springs up like a new one, and can't be answered by a double tap meant for the
    /// first.
    /// </summary>
    public static void AskAgain(this SceneObject panel)
    {
        panel.Active = false;
        panel.Active = true;
        panel.IgnoreTaps();
    }

    /// <summary>Two buttons side by side. The second is what most players want. A single button takes up the whole line.</summary>
    public static (Button Other, Button Main) AddChoice(this SceneObject panel, string other, string main, ButtonKind? kind = null)
    {
        var line = panel.Add("Choice");
        line.Attach(new Line { Direction = Axis.Horizontal, Gap = 12 });
        return (Half(line.AddButton(other, ButtonKind.Quiet)), Half(line.AddButton(main, kind)));

        static Button Half(Button button)
        {
            button.Object.Attach(new FixedSize { Height = button.Object.Height, Flexible = 1 });
            return button;
        }
    }

    /// <summary>
    /// The only button of a dialog that shows what the player has got. Whoever is in a hurry sees that, but needn't stop tapping to go on.
    /// </summary>
    public static Button AddWayOn(this SceneObject panel, string text)
    {
        var button = panel.AddButton(text);
        button.Object.Meaning = SceneObject.GoOn;
        button.Object.IgnoreTaps(0.4f);
        return button;
    }

    /// <summary>Explains one thing beside its picture.</summary>
    public static Image AddTopic(this SceneObject panel, string picture, string title, string text)
    {
        var row = panel.AddPlace(92);
        row.Add<Image>("Panel").Show(Look.Field).Fill();
        var words = row.Add("Words").Fill(94, 3, 12, 3);
        words.Attach(new Line { Alignment = Corner.Left, Gap = 3 });
        words.AddText(title, Look.OnTab, Corner.Left);
        words.AddText(text, Look.Note, Corner.Left).Fit = new(Shrinks: true);
        return row.AddPicture(picture, 60).At(Corner.Left, 16);
    }

    /// <summary>The cross in a dialog's corner.</summary>
    public static Button AddCloseButton(this SceneObject panel)
    {
        var button = panel.Add<Button>("Close").Size(48, 48).At(Corner.TopRight, -2, -2);
        button.Object.Attach<FixedSize>().IgnoresGroup = true;
        button.Object.Attach<GroundLight>();
        button.Face = button.Object.Add<Image>("Cross").Show(Cross).Size(18, 18).Object;
        return button.WithFeedback("back");
    }

    static readonly Picture Cross = Picture.Paint(18, 18, canvas =>
    {
        using var paint =
            new SKPaint { IsAntialias = true, IsStroke = true, StrokeWidth = 3, StrokeCap = SKStrokeCap.Round, Color = Look.Quiet };
        canvas.DrawLine(2, 2, 16, 16, paint);
        canvas.DrawLine(16, 2, 2, 16, paint);
    });
}

/// <summary>Makes its object come and go softly, and spring up when it appears.</summary>
sealed class SpringsUp : Component
{
    protected override void OnEnabled()
    {
        Stage.Dissolve();
        Object.Scale = new(0.9f);
        this.ScaleTo(1, 0.25f).Ease(Easing.OutBack);
    }

    protected override void OnDisabled() => Stage.Dissolve();
}
