// Draws the game's name under a fan of cards, and the window's icon: run "dotnet run Logo.cs" in this folder.
#:project ../../src/Engine/Engine.csproj
using System.Globalization;
using System.Text.RegularExpressions;
using GinRummy.Engine;
using SkiaSharp;
using Svg.Skia;

CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;

(string Outline, string Ink)[] suits =
[
    ("M0 -47C12 -47 21 -38 21 -26C21 -17 15 -10 7 -6L7 3C9 -6 17 -11 27 -11C39 -11 48 -2 48 10C48 22 39 31 27 31C17 31 9 26 5 18C5 32 9 41 16 46L-16 46C-9 41 -5 32 -5 18C-9 26 -17 31 -27 31C-39 31 -48 22 -48 10C-48 -2 -39 -11 -27 -11C-17 -11 -9 -6 -7 3L-7 -6C-15 -10 -21 -17 -21 -26C-21 -38 -12 -47 0 -47Z", "#1C2333"),
    ("M0 -46C7 -28 18 -12 36 0C18 12 7 28 0 46C-7 28 -18 12 -36 0C-18 -12 -7 -28 0 -46Z", "#D42B3F"),
    ("M0 -50C8 -34 40 -12 40 13C40 27 31 34 21 34C13 34 7 30 3 24C4 34 8 42 14 46L-14 46C-8 42 -4 34 -3 24C-7 30 -13 34 -21 34C-31 34 -40 27 -40 13C-40 -12 -8 -34 0 -50Z", "#1C2333"),
    ("M0 42C-26 20 -44 4 -44 -16C-44 -33 -32 -42 -20 -42C-10 -42 -3 -36 0 -28C3 -36 10 -42 20 -42C32 -42 44 -33 44 -16C44 4 26 20 0 42Z",
        "#D42B3F"),
];

var cards = string.Concat(suits.Select((suit, i) => $"""
      <g transform="translate(220 326) rotate({(i - 1.5) * 17.5}) translate(-56 -316)">
        <rect x="-2" y="3" width="116" height="166" rx="13" fill="#04140F" fill-opacity=".3"/>
        <rect width="112" height="162" rx="12" fill="#D9D2C2"/>
        <rect width="112" height="160" rx="12" fill="#FFFDF6"/>
        <path d="{suit.Outline}" transform="translate({(i == 3 ? 54 : 38)} 58) scale({(i == 3 ? 0.72 : 0.56)})" fill="{suit.Ink}"/>
      </g>

    """));

// The dot of the i is a heart.
using var font = new SKFont(Fonts.Inter(800), 84);
var (x, letters, dot) = (0f, "", 0f);
foreach (var letter in "G\u0131n Rummy")
{
    using var outline = font.GetTextPath(letter.ToString(), new SKPoint(0, 0));
    if (letter == '\u0131') dot = x + outline.TightBounds.MidX;
    letters += $"""<path d="{Short(outline)}" transform="translate({x:0.#} 0)"/>""";
    x += letter == ' ' ? 17 : font.MeasureText(letter.ToString()) - 2.5f;
}
var drawing = $"""
    <svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" viewBox="0 0 440 270">
      <defs>
        <linearGradient id="gold" gradientUnits="userSpaceOnUse" x1="0" y1="-62" x2="0" y2="16"><stop offset="0" stop-color="#FFE7A8"/><stop offset=".5" stop-color="#FFD063"/><stop offset="1" stop-color="#E8981C"/></linearGradient>
        <g id="name">{letters}<path d="{suits[3].Outline}" transform="translate({dot:0.#} -58) scale(.210)"/></g>
      </defs>
    {cards}  <g transform="translate({220 - x * 0.94 / 2:0.#} 236) scale(.940)">
        <use xlink:href="#name" y="4" fill="#101B35" stroke="#101B35" stroke-width="22" stroke-linejoin="round"/>
        <use xlink:href="#name" y="5" fill="#A8660B"/>
        <use xlink:href="#name" fill="url(#gold)"/>
        <path d="{suits[3].Outline}" transform="translate({dot:0.#} -58) scale(.210)" fill="#F0565B"/>
      </g>
    </svg>

    """;
File.WriteAllText("Logo.svg", drawing);

// As pixels it is read so fast that it can stand in the game's first picture.
Save("LogoPixels.png", drawing, 400f / 440);
Save("LogoLarge.png", drawing, 2);
var icon = $"""
    <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 128 128" width="128" height="128">
      <defs><radialGradient id="felt"><stop offset="0" stop-color="#1F8A66"/><stop offset="1" stop-color="#0E4637"/></radialGradient></defs>
      <rect x="4" y="4" width="120" height="120" rx="28" fill="url(#felt)"/>
      <g transform="translate(64 64) rotate(8)">
        <rect x="-34" y="-45" width="68" height="94" rx="9" fill="#04140F" fill-opacity=".35"/>
        <rect x="-34" y="-48" width="68" height="94" rx="9" fill="#FFFDF6"/>
        <path d="{suits[2].Outline}" transform="translate(0 -1) scale(.6)" fill="{suits[2].Ink}"/>
      </g>
    </svg>
    """;
Save("WindowIcon.png", icon, 1);
SaveIcon("../../src/Desktop/Icon.ico", icon, [16, 20, 24, 32, 40, 48, 64, 256]);

static void Save(string file, string drawing, float scale)
{
    using var svg = new SKSvg();
    using var pixels = File.Create(file);
    svg.FromSvg(drawing)!.ToImage(pixels, SKColors.Transparent, SKEncodedImageFormat.Png, 100, scale, scale, SKColorType.Rgba8888,
        SKAlphaType.Premul, SKColorSpace.CreateSrgb());
}

// What Windows shows for a file that is a program: a list of the sizes, and then their pictures.
static void SaveIcon(string file, string drawing, int[] sizes)
{
    using var svg = new SKSvg();
    using var large = svg.FromSvg(drawing)!.ToBitmap(
        SKColors.Transparent, 8, 8, SKColorType.Rgba8888, SKAlphaType.Premul, SKColorSpace.CreateSrgb())!;
    using var icon = new BinaryWriter(File.Create(file));
    icon.Write([0, 0, 1, 0, (byte)sizes.Length, 0]);
    var pictures = Array.ConvertAll(sizes, size =>
    {
        using var small = large.Resize(new SKImageInfo(size, size), new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
        return small.Encode(SKEncodedImageFormat.Png, 100).ToArray();
    });
    var start = 6 + 16 * sizes.Length;
    foreach (var (size, picture) in sizes.Zip(pictures))
    {
        // 256 is written as 0.
        icon.Write([(byte)size, (byte)size, 0, 0, 1, 0, 32, 0]);
        icon.Write(picture.Length);
        icon.Write(start);
        start += picture.Length;
    }
    foreach (var picture in pictures) icon.Write(picture);
}

static string Short(SKPath path) =>
    Regex.Replace(path.ToSvgPathData(), @"-?\d+\.\d+", number => Math.Round(double.Parse(number.Value), 2).ToString());
