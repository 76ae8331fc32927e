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
        QuietOnFelt = SKColor.Parse("#E2EFE9"),
        Gold = SKColor.Parse("#FFD978"),
        OnGold = SKColor.Parse("#4A2A00"),
        Alert = SKColor.Parse("#E5484D"),
        AlertText = SKColor.Parse("#FF9A9D"),
        Information = SKColor.Parse("#58C7FF"),
        Deep = SKColor.Parse("#0B1326"),
        Hairline = new(255, 255, 255, 30);

    public static readonly TextStyle
        Title = new(34, 700),
        Heading = new(22, 700),
        Body = new(17),
        Note = new(16) { Colour = Quiet },
        Number = new(18, 700) { EqualDigits = true },
        OnButton = new(24, 700) { LineHeight = 1.1f, Shadow = new(0, 0, 0, 60) },
        OnTab = new(17, 700),
        UnderPicture = new(16, 600),
        OnPill = new(16, 700) { EqualDigits = true },
        OnRibbon = new(16, 800) { Shadow = new(0, 0, 0, 70) },
        OnBar = new(16, 800) { EqualDigits = true, Outline = new(20, 12, 0, 210) },
        OnBadge = new(16, 800) { EqualDigits = true };

    public static readonly Picture
        Panel = Shapes.Panel(22, SKColor.Parse("#1D2B49"), edge: Hairline),
        Dialog = Shapes.Panel(28, SKColor.Parse("#22335A"), SKColor.Parse("#16223F"), Hairline, shadow: 14),
        Offer = Shapes.Panel(24, SKColor.Parse("#483786"), SKColor.Parse("#33206F"), edge: Hairline),
        Bar = Shapes.Panel(0, Deep),
        Field = Shapes.Panel(14, Deep, edge: new(255, 255, 255, 36)),
        Counter = Shapes.Pill(Deep, edge: new(255, 255, 255, 34)),
        Menu = Shapes.Panel(16, SKColor.Parse("#22335A"), SKColor.Parse("#1B2A4B"), new(255, 255, 255, 44), shadow: 10),
        Light = Shapes.Pill(new(255, 255, 255, 18)),
        TabBar = Shapes.Panel(16, Deep, edge: new(255, 255, 255, 26)),
        TabLight = Shapes.Panel(12, SKColor.Parse("#3C5389"), SKColor.Parse("#2B3E6B")),
        Track = Shapes.Pill(SKColor.Parse("#070D1C"), Deep, edge: new(255, 255, 255, 26)),
        Badge = Shapes.Pill(SKColor.Parse("#D13D44"), SKColor.Parse("#C83238"));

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

    static readonly SKColor[] Green = [SKColor.Parse("#1E8467"), SKColor.Parse("#115744"), SKColor.Parse("#062A24")];

    public static readonly Picture Felt = Picture.Stretch(default, (canvas, size) => FillTable(canvas, size));

    static readonly ConcurrentDictionary<(float Thickness, Tone Tone), Picture> Fillings = new();

    /// <summary>The filling of a bar with the given thickness. Its ends are round at every length.</summary>
    public static Picture Filling(float thickness, Tone tone) =>
        Fillings.GetOrAdd((thickness, tone), static bar => Shapes.Panel(bar.Thickness / 2, bar.Tone.Light, bar.Tone.Shade));

    /// <summary>A whole card table. The light keeps its shape in a wide window.</summary>
    /// <param name="colours">Under the lamp, in the middle and at the edge.</param>
    public static void FillTable(SKCanvas canvas, SKSize table, SKColor[]? colours = null) =>
        FillWithFelt(canvas, new(table.Width / 2, table.Height * 0.44f), new(table.Height * 0.73f, table.Height * 0.73f), colours);

    /// <summary>The cloth of card tables, green if nothing else is said.</summary>
    /// <param name="lamp">Where it is brightest.</param>
    /// <param name="reach">How far the light reaches from there, horizontally and vertically.</param>
    public static void FillWithFelt(SKCanvas canvas, SKPoint lamp, SKSize reach, SKColor[]? colours = null) =>
        Fill(canvas, SKShader.CreateRadialGradient(default, 1, colours ?? Green, [0, 0.55f, 1], SKShaderTileMode.Clamp,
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
    public static readonly Tone Go = new("#58D68A", "#1F9E57", "#0F6B39") { Ink = SKColor.Parse("#05301C") };

    /// <summary>Knock, buy: everything that costs or counts.</summary>
    public static readonly Tone Gold = new("#FFD978", "#E59A1F", "#A8660B") { Ink = Look.OnGold };

    public static readonly Tone Gem = new("#8E6BF2", "#5A31C9", "#3A1E8C");
    public static readonly Tone Alert = new("#D23A41", "#C02E35", "#83191E");
    public static readonly Tone Information = new("#7DD8FF", "#2A93DB", "#17629A") { Ink = SKColor.Parse("#062B45") };

    /// <summary>
    /// For buttons that the player can ignore. Their gleam is blue, since a white one would make so dark a colour look grey.
    /// </summary>
    public static readonly Tone Quiet = new("#3B5080", "#2A3B63", "#18243F") { Gleam = SKColor.Parse("#2E8FB4FF") };

    /// <summary>The light that falls on a button.</summary>
    public SKColor Gleam { get; init; } = new(255, 255, 255, 56);

    /// <summary>The colour of letters and signs on it.</summary>
    public SKColor Ink { get; init; } = SKColors.White;

    /// <summary>Letters of this style that can be read on the colour. Dark ones have a light edge.</summary>
    public TextStyle Letters(TextStyle style) =>
        Ink == SKColors.White ? style : style with { Colour = Ink, Shadow = new(255, 255, 255, 90) };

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
