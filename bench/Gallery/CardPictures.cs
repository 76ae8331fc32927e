using SkiaSharp;

namespace GinRummy.Gallery;

/// <summary>A deck drawn by code: plain faces, one picture for each.</summary>
static class CardPictures
{
    const float Width = 96, Height = 140;

    static readonly string[] Ranks = ["A", "2", "3", "4", "5", "6", "7", "8", "9", "10", "J", "Q", "K"];

    static readonly SKPath[] Outlines =
    [
        SKPath.ParseSvgPathData("M0 -44 C26 -20 44 -4 44 14 C44 28 34 36 23 36 C14 36 7 31 3 25 C4 34 8 42 15 46 L-15 46 C-8 42 -4 34 -3 25 C-7 31 -14 36 -23 36 C-34 36 -44 28 -44 14 C-44 -4 -26 -20 0 -44Z"),
        SKPath.ParseSvgPathData("M0 42 C-26 20 -44 4 -44 -16 C-44 -33 -32 -42 -20 -42 C-10 -42 -3 -36 0 -28 C3 -36 10 -42 20 -42 C32 -42 44 -33 44 -16 C44 4 26 20 0 42Z"),
        SKPath.ParseSvgPathData("M0 -46 C7 -28 18 -12 36 0 C18 12 7 28 0 46 C-7 28 -18 12 -36 0 C-18 -12 -7 -28 0 -46Z"),
        SKPath.ParseSvgPathData("M0 -44 C13 -44 23 -34 23 -22 C23 -15 20 -9 15 -5 C18 -7 22 -8 26 -8 C38 -8 46 2 46 13 C46 25 37 34 25 34 C15 34 7 29 4 22 C4 32 8 42 16 46 L-16 46 C-8 42 -4 32 -4 22 C-7 29 -15 34 -25 34 C-37 34 -46 25 -46 13 C-46 2 -38 -8 -26 -8 C-22 -8 -18 -7 -15 -5 C-20 -9 -23 -15 -23 -22 C-23 -34 -13 -44 0 -44Z"),
    ];

    public static readonly Picture[] Faces = [.. Enumerable.Range(0, 52).Select(card => Picture.Paint(Width, Height, canvas => Draw(canvas, card), bleed: 10))];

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
            Shader = SKShader.CreateLinearGradient(default, new(0, Height), [SKColors.White, SKColor.Parse("#F6F1E4")], SKShaderTileMode.Clamp),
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
