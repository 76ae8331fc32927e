// Makes the bundle with which the house decorates for winter, and the list of its files: run "dotnet run Winter.cs" in this folder. See
// assets/server/extra/winter.json. A new version needs a new number, here and in assets/media/winter.xml: games keep what they have downloaded.
#:project ../../src/Engine/Engine.csproj
using System.Security.Cryptography;
using SkiaSharp;
using Svg.Skia;

const string Folder = "../media/bundles/winter/1.0.0/";

// A frozen lake by night, with snow along its edges.
var random = new Random(12);
using var lake = Draw(1600, 960, canvas =>
{
    using var ice = new SKPaint
    {
        Shader = SKShader.CreateRadialGradient(
            new(800, 425), 760, [SKColor.Parse("#4D8FB8"), SKColor.Parse("#24557F"), SKColor.Parse("#0F2A4A")], [0, 0.55f, 1], SKShaderTileMode.Clamp),
    };
    canvas.DrawPaint(ice);
    using var snow = new SKPaint { IsAntialias = true, Color = SKColors.White };
    for (var i = 0; i < 500; i++)
    {
        snow.Color = SKColors.White.WithAlpha((byte)random.Next(30, 130));
        canvas.DrawCircle(random.Next(1600), random.Next(960), 1 + 2.5f * random.NextSingle(), snow);
    }
    foreach (var (y, side) in new[] { (0, -1), (960, 1) })
        for (var x = -40; x < 1680; x += 70)
        {
            snow.Color = SKColor.Parse("#E8F3FB");
            canvas.DrawCircle(x, y + side * random.Next(20, 50), random.Next(60, 90), snow);
        }
});
Write("BackgroundWinter.png", lake);
// Seen from above, with its wooden edge, as the other tabletops.
using var tile = Draw(450, 300, canvas =>
{
    canvas.Scale(3);
    using var wood = new SKPaint { IsAntialias = true, Color = SKColor.Parse("#3B2212") };
    canvas.DrawRoundRect(0, 3, 150, 97, 19, 19, wood);
    wood.Color = SKColor.Parse("#8A5A38");
    canvas.DrawRoundRect(0, 0, 150, 96, 18, 18, wood);
    using var table = new SKRoundRect(new(3, 2, 147, 94), 16);
    canvas.ClipRoundRect(table, antialias: true);
    using var picture = SKImage.FromBitmap(lake);
    canvas.DrawImage(picture, new SKRect(75, 0, 1525, 960), new SKRect(3, 0, 147, 96), new SKSamplingOptions(SKCubicResampler.Mitchell));
});
Write("BackgroundWinterTile.png", tile);

// The weekend bundle stands in the snow, with a few flakes around it.
using var chest = new SKSvg();
chest.Load("items/OfferWeekend.svg");
using var offer = Draw(576, 576, canvas =>
{
    canvas.Scale(3);
    canvas.DrawPicture(chest.Picture);
    using var snow = new SKPaint { IsAntialias = true, Color = SKColor.Parse("#C3DBEE") };
    using var drift = SKPath.ParseSvgPathData("M8 176Q22 156 46 163Q66 150 92 162Q120 150 142 163Q170 155 184 176Q186 188 172 188H20Q6 188 8 176Z");
    canvas.DrawPath(drift, snow);
    canvas.Translate(0, -4);
    snow.Color = SKColors.White;
    canvas.DrawPath(drift, snow);
    snow.StrokeWidth = 2.2f;
    snow.StrokeCap = SKStrokeCap.Round;
    foreach (var (x, y, size) in new[] { (24, 26, 11), (168, 34, 14), (176, 110, 9), (100, 14, 8), (12, 96, 8) })
        for (var turn = 0; turn < 3; turn++)
        {
            var (dx, dy) = (size * MathF.Cos(turn * MathF.PI / 3), size * MathF.Sin(turn * MathF.PI / 3));
            canvas.DrawLine(x - dx, y - dy, x + dx, y + dy, snow);
        }
});
Write("OfferWinter.png", offer);
// In one line: an end of line could change on its way through Git, and with it the digest.
File.WriteAllText(Folder + "WinterOffer.json", """{ "foreground": "OfferWinter.png" }""");

File.WriteAllLines(Folder + "config.xml",
[
    "<bundle>",
    .. from file in Directory.GetFiles(Folder).Order(StringComparer.Ordinal)
       where !file.EndsWith(".xml", StringComparison.Ordinal)
       select $"""  <file path="{Path.GetFileName(file)}" md5="{Convert.ToHexStringLower(MD5.HashData(File.ReadAllBytes(file)))}" />""",
    "</bundle>",
]);

static SKBitmap Draw(int width, int height, Action<SKCanvas> draw)
{
    var bitmap = new SKBitmap(width, height);
    using var canvas = new SKCanvas(bitmap);
    draw(canvas);
    return bitmap;
}

static void Write(string name, SKBitmap bitmap)
{
    using var file = File.Create(Folder + name);
    bitmap.Encode(file, SKEncodedImageFormat.Png, 100);
}
