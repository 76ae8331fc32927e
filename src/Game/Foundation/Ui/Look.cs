using System.Collections.Concurrent;
using SkiaSharp;

namespace GinRummy.Game;

/// <summary>How the game looks: its colours, types and shapes.</summary>
static class Look
{
    /// <summary>How far bars reach beyond the canvas, so that they don't end before the edges of the widest window.</summary>
    public const float Overhang = 5000;

    public static readonly SKColor
        Quiet = SKColor.Parse("#9FB1D1"),
        QuietOnFelt = SKColor.Parse("#BFD8CF"),
        Gold = SKColor.Parse("#FFD978"),
        OnGold = SKColor.Parse("#4A2A00"),
        Alert = SKColor.Parse("#E5484D"),
        Information = SKColor.Parse("#58C7FF"),
        Deep = SKColor.Parse("#0B1326"),
        Hairline = new(255, 255, 255, 30);

    public static readonly TextStyle
        Title = new(34, 700),
        Heading = new(22, 700),
        Body = new(17),
        Note = new(15.5f) { Colour = Quiet },
        Number = new(18, 700) { EqualDigits = true },
        OnButton = new(24, 700) { LineHeight = 1.1f, Shadow = new(0, 0, 0, 60) },
        OnTab = new(17, 700),
        UnderPicture = new(15, 600),
        OnPill = new(15, 700) { EqualDigits = true },
        OnRibbon = new(14.5f, 800) { Shadow = new(0, 0, 0, 70) },
        OnBar = new(14.5f, 800) { EqualDigits = true, Shadow = new(0, 0, 0, 90) },
        OnBadge = new(14.5f, 800) { EqualDigits = true };

    public static readonly Picture
        Panel = Shapes.Panel(22, SKColor.Parse("#1D2B49"), edge: Hairline),
        Dialog = Shapes.Panel(28, SKColor.Parse("#22335A"), SKColor.Parse("#16223F"), Hairline, shadow: 14),
        Offer = Shapes.Panel(24, SKColor.Parse("#4B3A8C"), SKColor.Parse("#33206F"), edge: Hairline),
        Bar = Shapes.Panel(0, Deep),
        Field = Shapes.Panel(14, Deep, edge: new(255, 255, 255, 36)),
        Counter = Shapes.Pill(Deep, edge: new(255, 255, 255, 34)),
        Menu = Shapes.Panel(16, SKColor.Parse("#22335A"), SKColor.Parse("#1B2A4B"), new(255, 255, 255, 44), shadow: 10),
        Light = Shapes.Pill(new(255, 255, 255, 18)),
        TabBar = Shapes.Panel(16, Deep, edge: new(255, 255, 255, 26)),
        TabLight = Shapes.Panel(12, SKColor.Parse("#3C5389"), SKColor.Parse("#2B3E6B")),
        Track = Shapes.Pill(SKColor.Parse("#070D1C"), Deep, edge: new(255, 255, 255, 26)),
        Badge = Shapes.Pill(SKColor.Parse("#FF6B6F"), Alert);

    /// <summary>The round handle of sliders and switches.</summary>
    public static readonly Picture Knob = Picture.Paint(32, 32, canvas =>
    {
        Shapes.Shadow(canvas, new(4, 3, 28, 27), 12, 2);
        using var foot = new SKPaint { IsAntialias = true, Color = SKColor.Parse("#C3CADB") };
        canvas.DrawCircle(16, 16, 13, foot);
        using var face = new SKPaint { IsAntialias = true, Color = SKColors.White };
        canvas.DrawCircle(16, 15, 13, face);
    }, bleed: 4);

    public static readonly Picture Night = Picture.Stretch(new(2, 0), (canvas, size) =>
        Fill(canvas, SKShader.CreateLinearGradient(default, new(0, size.Height), [SKColor.Parse("#1B2B4B"), SKColor.Parse("#0C1529")],
            SKShaderTileMode.Clamp)));

    /// <summary>The light keeps its shape in a wide window, as on the table.</summary>
    public static readonly Picture Felt = Picture.Stretch(default, (canvas, size) =>
        FillWithFelt(canvas, new(size.Width / 2, size.Height * 0.44f), new(size.Height * 0.73f, size.Height * 0.73f)));

    static readonly ConcurrentDictionary<(float Thickness, Tone Tone), Picture> Fillings = new();

    /// <summary>The filling of a bar with the given thickness. Its ends are round at every length.</summary>
    public static Picture Filling(float thickness, Tone tone) =>
        Fillings.GetOrAdd((thickness, tone), static bar => Shapes.Panel(bar.Thickness / 2, bar.Tone.Light, bar.Tone.Shade));

    /// <summary>The cloth of card tables.</summary>
    /// <param name="lamp">Where it is brightest.</param>
    /// <param name="reach">How far the light reaches from there, horizontally and vertically.</param>
    public static void FillWithFelt(SKCanvas canvas, SKPoint lamp, SKSize reach) =>
        Fill(canvas, SKShader.CreateRadialGradient(default, 1,
            [SKColor.Parse("#1E8467"), SKColor.Parse("#115744"), SKColor.Parse("#062A24")], [0, 0.55f, 1], SKShaderTileMode.Clamp,
            SKMatrix.CreateScaleTranslation(reach.Width, reach.Height, lamp.X, lamp.Y)));

    static void Fill(SKCanvas canvas, SKShader shader)
    {
        using var paint = new SKPaint { Shader = shader };
        canvas.DrawPaint(paint);
    }
}

/// <summary>A colour in the light and in the shade, and for the dark lower edge of raised things such as buttons.</summary>
sealed record Tone(SKColor Light, SKColor Shade, SKColor Foot)
{
    /// <summary>Play, confirm, claim: the one thing a screen wants the player to do.</summary>
    public static readonly Tone Go = new("#58D68A", "#1F9E57", "#0F6B39");

    /// <summary>Knock, buy: everything that costs or counts.</summary>
    public static readonly Tone Gold = new("#FFD978", "#E59A1F", "#A8660B");

    /// <summary>Gold dark enough for white letters.</summary>
    public static readonly Tone Bronze = new("#D08E22", "#A0610A", "#6E4106");

    public static readonly Tone Gem = new("#B9A2FF", "#6A3FE0", "#43249B");
    public static readonly Tone Alert = new("#F0787C", "#D5363B", "#8F1D21");
    public static readonly Tone Information = new("#7DD8FF", "#2A93DB", "#17629A");

    /// <summary>
    /// For buttons that the player can ignore. Their gleam is blue, since a white one would make so dark a colour look grey.
    /// </summary>
    public static readonly Tone Quiet = new("#3B5080", "#2A3B63", "#18243F") { Gleam = SKColor.Parse("#2E8FB4FF") };

    /// <summary>The light that falls on a button.</summary>
    public SKColor Gleam { get; init; } = new(255, 255, 255, 56);

    /// <summary>Letters of this style that can be read on the colour: on gold, they are dark with a light edge.</summary>
    public TextStyle Letters(TextStyle style) =>
        this == Gold ? style with { Colour = Look.OnGold, Shadow = new(255, 255, 255, 90) } : style;

    Tone(string light, string shade, string foot) : this(SKColor.Parse(light), SKColor.Parse(shade), SKColor.Parse(foot)) { }
}

/// <summary>What a button is for, and so its colours.</summary>
sealed record ButtonKind(Picture Face, Picture Foot, TextStyle Letters)
{
    public static readonly ButtonKind Go = new(Tone.Go), Gold = new(Tone.Gold), Gem = new(Tone.Gem), Alert = new(Tone.Alert),
        Quiet = new(Tone.Quiet);

    ButtonKind(Tone tone) : this(Shapes.ButtonFace(20, tone.Light, tone.Shade, tone.Gleam), Shapes.Panel(20, tone.Foot),
        tone.Letters(Look.OnButton))
    {
    }
}
