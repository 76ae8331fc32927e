// Makes the bundle with which the house decorates for winter, and the list of its files: run "dotnet run Winter.cs" in this folder. See
// assets/server/extra/winter.json. A new version needs a new number, here and in assets/media/winter.xml: games keep what they have downloaded.
#:project ../../src/Engine/Engine.csproj
using System.Security.Cryptography;
using SkiaSharp;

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
using var tile = Draw(192, 192, canvas =>
{
    using var shape = new SKRoundRect(new(12, 12, 180, 180), 22);
    canvas.ClipRoundRect(shape, antialias: true);
    using var picture = SKImage.FromBitmap(lake);
    canvas.DrawImage(picture, new SKRect(320, 0, 1280, 960), new SKRect(12, 12, 180, 180), new SKSamplingOptions(SKCubicResampler.Mitchell));
});
Write("BackgroundWinterTile.png", tile);
// How the weekend bundle looks in winter. In one line: an end of line could change on its way through Git, and with it the digest.
File.WriteAllText(Folder + "WinterOffer.json", """{ "foreground": "OfferWeekend.png", "highlightedItem": "BackgroundWinterTile.png" }""");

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
