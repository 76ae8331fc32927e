using SkiaSharp;

namespace GinRummy.Game;

/// <summary>
/// The numbers at the end of a round: the count of both hands, and what the winner gets. From the knock to the next deal, no news covers
/// them.
/// </summary>
sealed class LayoffViewInterface
{
    static readonly Picture Lit = Shapes.Panel(30, SKColor.Parse("#12203C"), SKColor.Parse("#0B1326"), Look.Gold, shadow: 10);

    public readonly LayoffScoreBox scorePlayer, scoreOpponent, scoreFinal;

    /// <summary>They say what the counts are, and what the winner gets.</summary>
    public readonly SceneObject deadwood, points;

    /// <summary>Names a bonus while it is added.</summary>
    public readonly SceneObject bonus;

    readonly SceneObject view;

    public LayoffViewInterface(SceneObject canvas)
    {
        // The buttons at the top and at the bottom stay free.
        view = canvas.Add("Round end").Fill(0, 90, 0, 90).Hidden();
        view.Touchable = false;
        // Players may also go on tapping where they have knocked.
        foreach (var place in new[] { view, view.Add("Corner").Size(160, 65).At(Corner.BottomRight, -16, -70) })
        {
            place.Meaning = SceneObject.GoOn;
            place.Attach<PointerCallbacks>().On(PointerEventKind.Click, touch => onTapped.Invoke());
        }
        view.Attach<BannerPause>();
        scoreOpponent = new(view.Add<Image>("Opponent's deadwood").Show(GameViewInterface.Plate).Size(204, 64).At(0, 50).Object, 34);
        scorePlayer = new(view.Add<Image>("Player's deadwood").Show(GameViewInterface.Plate).Size(204, 64).At(0, -50).Object, 34);
        var name = new TextStyle(17, 600) { Colour = Look.QuietOnFelt };
        deadwood = view.AddText("table.deadwood", name).Size(204, 30).Hidden().Object;
        var winner = view.AddText("table.points", name).Size(212, 30).Hidden();
        winner.Fit = new(SingleLine: true, Shrinks: true);
        points = winner.Object;
        scoreFinal = new(view.Add<Image>("Round score").Show(Lit).Size(212, 84).Object, 46);
        bonus = view.Add<Image>("Bonus").Show(ButtonKind.Gold.Face).Size(260, 46).Object;
        bonus.AddText("table.bonus", Tone.Gold.Letters(Look.OnButton with { Size = 20 })).Fill(14, 0, 14, 0);
        bonus.Active = false;
    }

    /// <summary>The player has tapped the hands, what lies between them, or where they have knocked.</summary>
    public Signal onTapped { get; } = new();

    public bool AnswersTaps
    {
        get => view.Touchable;
        set
        {
            view.Touchable = value;
            // A double-click on what was explained before isn't meant for the counting.
            if (value) view.IgnoreTaps(0.4f);
        }
    }

    public void Open() => view.Active = true;
    public void Close() => view.Active = false;

    /// <summary>Shows one of the names.</summary>
    public void Name(SceneObject name, float x, float y)
    {
        (name.Position, name.Opacity) = (new(x, y), 0);
        name.Hidden(false).FadeTo(1, 0.2f);
    }
}

/// <summary>A number that counts up or down, beside the face of its player.</summary>
sealed class LayoffScoreBox
{
    readonly Label number;
    readonly Image face;
    int value;
    Tween counting;
    SceneObject? gain;

    public LayoffScoreBox(SceneObject box, float size)
    {
        Object = box;
        face = box.Add<Image>("Face").Size(size * 1.4f, size * 1.4f).At(Corner.Left, 10);
        number = box.Add<Label>("Number").Write("0", new(size, 800) { Colour = Look.Gold, EqualDigits = true }).Fill(size * 1.5f, 0, 0, 0);
        box.Active = false;
    }

    public SceneObject Object { get; }
    public Label Number => number;

    public void Appear(Picture? owner, int points)
    {
        face.Show(owner);
        counting.Cancel();
        Show(points);
        Object.Active = true;
        (Object.Opacity, Object.Scale) = (0, new(0.8f));
        Object.FadeTo(1, 0.2f);
        Object.ScaleTo(1, 0.25f).Ease(Easing.OutBack);
    }

    public Tween CountTo(int points, float seconds)
    {
        counting.Cancel();
        return counting = Object.Stage.Tweens.CountUp(value, points, seconds, now => Show((int)now), Object);
    }

    static readonly TextStyle Gain = new(20, 800) { Shadow = new(0, 0, 0, 160) };

    /// <summary>Shows beside the sum for a moment what has just been added to it.</summary>
    public Task ShowGain(int points)
    {
        gain?.Destroy();
        var sign = Object.Add<Label>("Gain").Write($"+{points}", Gain).Size(56, 28).At(Corner.Right, 52);
        gain = sign.Object;
        gain.Scale = new(0.5f);
        sign.ScaleTo(1, 0.15f).Ease(Easing.OutBack);
        return sign.FadeTo(0, 0.2f).After(0.35f).Then(sign.Object.Destroy).Task;
    }

    void Show(int points)
    {
        value = points;
        number.Text = $"{points}";
    }
}
