using SkiaSharp;

namespace GinRummy.Gallery;

/// <summary>A deck drawn in code, with plain faces and one picture per card.</summary>
static class CardPictures
{
    const float Width = 96, Height = 140;

    static readonly string[] Ranks = ["A", "2", "3", "4", "5", "6", "7", "8", "9", "10", "J", "Q", "K"];

    static readonly SKPath[] Outlines =
    [
        SKPath.ParseSvgPathData(
            "M0 -50 C8 -34 40 -12 40 13 C40 27 31 34 21 34 C13 34 7 30 3 24 C4 34 8 42 14 46 L-14 46 C-8 42 -4 34 -3 24 C-7 30 -13 34 -21 34 C-31 34 -40 27 -40 13 C-40 -12 -8 -34 0 -50Z"),
        SKPath.ParseSvgPathData(
            "M0 42 C-26 20 -44 4 -44 -16 C-44 -33 -32 -42 -20 -42 C-10 -42 -3 -36 0 -28 C3 -36 10 -42 20 -42 C32 -42 44 -33 44 -16 C44 4 26 20 0 42Z"),
        SKPath.ParseSvgPathData("M0 -46 C7 -28 18 -12 36 0 C18 12 7 28 0 46 C-7 28 -18 12 -36 0 C-18 -12 -7 -28 0 -46Z"),
        SKPath.ParseSvgPathData(
            "M0 -47 C12 -47 21 -38 21 -26 C21 -17 15 -10 7 -6 L7 3 C9 -6 17 -11 27 -11 C39 -11 48 -2 48 10 C48 22 39 31 27 31 C17 31 9 26 5 18 C5 32 9 41 16 46 L-16 46 C-9 41 -5 32 -5 18 C-9 26 -17 31 -27 31 C-39 31 -48 22 -48 10 C-48 -2 -39 -11 -27 -11 C-17 -11 -9 -6 -7 3 L-7 -6 C-15 -10 -21 -17 -21 -26 C-21 -38 -12 -47 0 -47Z"),
    ];

    public static readonly Picture[] Faces = [.. Enumerable.Range(0, 52)
        .Select(card => Picture.Paint(Width, Height, canvas => Draw(canvas, card), bleed: 10))];

    public static readonly Picture[] Suits = [.. Enumerable.Range(0, 4).Select(suit => Picture.Paint(30, 30, canvas =>
    {
        using var ink = new SKPaint { IsAntialias = true, Color = suit is 1 or 2 ? SKColor.Parse("#E5484D") : Look.Gold };
        Suit(canvas, suit, 15, 15, 0.31f, ink);
    }))];

    static void Draw(SKCanvas canvas, int card)
    {
        var area = SKRect.Create(Width, Height);
        Shapes.Shadow(canvas, area, 10, 3);
        using var paper = new SKPaint
        {
            IsAntialias = true,
            Shader =
                SKShader.CreateLinearGradient(default, new(0, Height), [SKColors.White, SKColor.Parse("#F6F1E4")], SKShaderTileMode.Clamp),
        };
        canvas.DrawRoundRect(area, 10, 10, paper);
        var (suit, rank) = (card / 13, Ranks[card % 13]);
        using var ink = new SKPaint { IsAntialias = true, Color = SKColor.Parse(suit is 1 or 2 ? "#D42B3F" : "#1C2333") };
        using var font = new SKFont(Fonts.Inter(700), 27);
        for (var end = 0; end < 2; end++)
        {
            canvas.DrawText(rank, 15, 30, SKTextAlign.Center, font, ink);
            Suit(canvas, suit, 15, 46, 0.2f, ink);
            canvas.RotateDegrees(180, Width / 2, Height / 2);
        }
        Suit(canvas, suit, Width / 2, Height / 2, 0.5f, ink);
    }

    static void Suit(SKCanvas canvas, int suit, float x, float y, float scale, SKPaint ink)
    {
        canvas.Save();
        canvas.Translate(x, y);
        canvas.Scale(scale);
        canvas.DrawPath(Outlines[suit], ink);
        canvas.Restore();
    }
}
