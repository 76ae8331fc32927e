// Draws the faces of the deck: run "dotnet run Deck.cs" in this folder. The backs are drawn by pictures/items/Items.cs. Every file it
// writes is a plain picture that may be changed by hand instead.
#:project ../../src/Engine/Engine.csproj
using System.Globalization;
using System.Text.RegularExpressions;
using GinRummy.Engine;
using SkiaSharp;

CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;

Suit[] suits =
[
    new("spades", "#1C2333", "#E8ECF5",
        "M0 -50 C8 -34 40 -12 40 13 C40 27 31 34 21 34 C13 34 7 30 3 24 C4 34 8 42 14 46 L-14 46 C-8 42 -4 34 -3 24 C-7 30 -13 34 -21 34 C-31 34 -40 27 -40 13 C-40 -12 -8 -34 0 -50Z",
        new("#4A63B8", "#33478F"), new("#8FA6EA", "#6F88D4"), new("#F4CDA6", "#E3B084"), new("#3B3350", "#2A2440")),
    new("hearts", "#D42B3F", "#FBE9E8",
        "M0 42 C-26 20 -44 4 -44 -16 C-44 -33 -32 -42 -20 -42 C-10 -42 -3 -36 0 -28 C3 -36 10 -42 20 -42 C32 -42 44 -33 44 -16 C44 4 26 20 0 42Z",
        new("#DE4257", "#B72A41"), new("#F9A8A2", "#EE8682"), new("#F9D9BC", "#EBBB96"), new("#A5532B", "#84401F")),
    new("diamonds", "#D42B3F", "#FDEFE0",
        "M0 -46 C7 -28 18 -12 36 0 C18 12 7 28 0 46 C-7 28 -18 12 -36 0 C-18 -12 -7 -28 0 -46Z",
        new("#8E56BE", "#6E3D9C"), new("#D2B0EE", "#B78FDD"), new("#DDA574", "#C58A58"), new("#5A3322", "#432417")),
    new("clubs", "#1C2333", "#E6F1EA",
        "M0 -47 C12 -47 21 -38 21 -26 C21 -17 15 -10 7 -6 L7 3 C9 -6 17 -11 27 -11 C39 -11 48 -2 48 10 C48 22 39 31 27 31 C17 31 9 26 5 18 C5 32 9 41 16 46 L-16 46 C-9 41 -5 32 -5 18 C-9 26 -17 31 -27 31 C-39 31 -48 22 -48 10 C-48 -2 -39 -11 -27 -11 C-17 -11 -9 -6 -7 3 L-7 -6 C-15 -10 -21 -17 -21 -26 C-21 -38 -12 -47 0 -47Z",
        new("#2F9A72", "#207555"), new("#9ADBBB", "#76C6A0"), new("#F6D2A8", "#E6B587"), new("#D9973A", "#B97A26")),
];

string[] ranks = ["ace", "two", "three", "four", "five", "six", "seven", "eight", "nine", "ten", "jack", "queen", "king"];

foreach (var suit in suits)
    for (var rank = 0; rank < 13; rank++)
        File.WriteAllText($"{suit.Name}-{ranks[rank]}.svg", Face(suit, rank));

string Face(Suit suit, int rank) => $"""
    <svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" viewBox="0 0 96 140" data-bleed="10">
      <defs>
        <linearGradient id="paper" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#FFFFFF"/><stop offset="1" stop-color="#F6F1E4"/></linearGradient>
        <filter id="shadow" x="-20%" y="-20%" width="140%" height="140%"><feGaussianBlur stdDeviation="2.6"/></filter>
        <path id="suit" d="{suit.Outline}" fill="{suit.Ink}"/>
      </defs>
      <rect y="2.5" width="96" height="140" rx="10" fill="#04140F" opacity=".42" filter="url(#shadow)"/>
      <rect width="96" height="140" rx="10" fill="#D9D2C2"/>
      <rect x=".6" y=".6" width="94.8" height="138.8" rx="9.4" fill="url(#paper)"/>
    {(rank switch { 0 => Ace(suit), < 10 => Pips(rank + 1), _ => Court(suit, rank) })}
      {Index(suit, rank)}
      <use xlink:href="#suit" transform="translate(17.5 49) scale(.25)"/>
    </svg>

    """;

// Rank and suit have the left 44 units of the card for themselves: that is what shows of it in a hand.
string Index(Suit suit, int rank)
{
    var text = rank switch { 0 => "A", 10 => "J", 11 => "Q", 12 => "K", _ => (rank + 1).ToString() };
    using var font = new SKFont(Fonts.Inter(700), 32) { ScaleX = rank == 9 ? 0.8f : 1 };
    var outlines = text.Select(letter => font.GetTextPath(letter.ToString(), new SKPoint(0, 0))).ToArray();
    const float Gap = 1.4f;
    var x = 17.5f - (outlines.Sum(outline => outline.TightBounds.Width + Gap) - Gap) / 2;
    var letters = "";
    foreach (var outline in outlines)
    {
        letters += $"""<path d="{Short(outline)}" transform="translate({x - outline.TightBounds.Left:0.##} 33)"/>""";
        x += outline.TightBounds.Width + Gap;
    }
    return $"""<g fill="{suit.Ink}">{letters}</g>""";
}

static string Short(SKPath path) =>
    Regex.Replace(path.ToSvgPathData(), @"-?\d+\.\d+", number => Math.Round(double.Parse(number.Value), 2).ToString());

string Pips(int count)
{
    const double Left = 56.3, Middle = 68.8, Right = 81.3, Top = 26, Inner = 55;
    (double X, double Y)[] places = count switch
    {
        2 => [(Middle, 34)],
        3 => [(Middle, 29), (Middle, 70)],
        4 => [(Left, Top), (Right, Top)],
        5 => [(Left, Top), (Right, Top), (Middle, 70)],
        6 => [(Left, Top), (Right, Top), (Left, 70), (Right, 70)],
        7 or 8 => [(Left, Top), (Right, Top), (Left, 70), (Right, 70), (Middle, 48)],
        9 => [(Left, 23), (Right, 23), (Left, 47), (Right, 47), (Middle, 70)],
        _ => [(Left, 23), (Right, 23), (Left, Inner), (Right, Inner), (Middle, 39)],
    };
    var size = count < 4 ? 0.34 : count < 9 ? 0.225 : 0.2;
    var pips = places.Select(at => Pip(at.X, at.Y, size, turned: false));
    // What stands above the middle stands below it as well, upside down; only the seven has one pip less there.
    var below = places.Where(at => at.Y != 70 && !(count == 7 && at.X == Middle)).Select(at => Pip(at.X, 140 - at.Y, size, turned: true));
    return string.Join('\n', pips.Concat(below));
}

static string Pip(double x, double y, double size, bool turned) =>
    $"""  <use xlink:href="#suit" transform="translate({x} {y}){(turned ? " rotate(180)" : "")} scale({size})"/>""";

string Ace(Suit suit) => $"""
      <circle cx="69" cy="70" r="23" fill="{suit.Tint}"/>
      <circle cx="69" cy="70" r="20.5" fill="none" stroke="{suit.Ink}" stroke-opacity=".2" stroke-width="1" stroke-dasharray=".1 3.12" stroke-linecap="round"/>
      <use xlink:href="#suit" transform="translate(69 70) scale(.34)"/>
    """;

// Two busts, one upside down, with a sash between them.
string Court(Suit suit, int rank) => $"""
      <defs>
        <rect id="frame" x="-23" y="-63" width="46" height="126" rx="6"/>
        <clipPath id="inside"><use xlink:href="#frame"/></clipPath>
        <clipPath id="above"><path d="M-40 -70 H40 V7.500 L-40 -7.500Z"/></clipPath>
        <path id="robe" d="M-40 48 C-39 28 -25 21 -8 17 L8 17 C25 21 39 28 40 48Z"/>
        <clipPath id="in-robe"><use xlink:href="#robe"/></clipPath>
        <path id="emblem" d="{suit.Outline}" fill="{suit.Trim.Light}"/>
        <path id="head" d="M-11 -5 C-11 -16 11 -16 11 -5 C11 6 6.5 13.5 0 13.5 C-6.5 13.5 -11 6 -11 -5Z"/>
        <clipPath id="in-head"><use xlink:href="#head"/></clipPath>
        <linearGradient id="gold" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#FFD978"/><stop offset="1" stop-color="#E59A1F"/></linearGradient>
      </defs>
      <g transform="translate(68 70)">
        <use xlink:href="#frame" fill="{suit.Tint}"/>
        <g clip-path="url(#inside)">
          <g id="half" clip-path="url(#above)">
            <g transform="translate(0 -31)">
              <circle cy="-4" r="26" fill="#FFFFFF" opacity=".55"/>
    {(rank switch { 10 => Jack(suit), 11 => Queen(suit), _ => King(suit) })}
            </g>
          </g>
          <use xlink:href="#half" transform="rotate(180)"/>
          <path d="M-40 -10.500 L40 4.500 V10.500 L-40 -4.500Z" fill="url(#gold)"/>
          <path d="M-40 -7.500 L40 7.500" stroke="#A8660B" stroke-width="1.6" stroke-dasharray="1.6 3.2"/>
        </g>
        <use xlink:href="#frame" fill="none" stroke="{suit.Ink}" stroke-opacity=".28" stroke-width="1"/>
      </g>
    """;

string King(Suit suit) => $"""
            <path d="M-13 -6 C-16 6 -13 14 -9 17 L9 17 C13 14 16 6 13 -6Z" fill="{suit.Hair.Dark}"/>
            {Robe(suit)}
            <path d="M-27 48 C-24 30 -16 21 -9 15 L9 15 C16 21 24 30 27 48 L16 48 C14 36 8 29 0 29 C-8 29 -14 36 -16 48Z" fill="#FFFFFF"/>
            <g fill="#3A3F52"><circle cx="-18" cy="29" r="1.2"/><circle cx="18" cy="29" r="1.2"/><circle cx="-20.5" cy="37" r="1.2"/><circle cx="20.5" cy="37" r="1.2"/><circle cx="-11.5" cy="23.5" r="1.2"/><circle cx="11.5" cy="23.5" r="1.2"/></g>
            {Head(suit)}
            <path d="M-11 -3 C-10 2 -6 3.5 -4 4.5 L4 4.5 C6 3.5 10 2 11 -3 C13 8 8 22 0 24 C-8 22 -13 8 -11 -3Z" fill="{suit.Hair.Light}"/>
            <path d="M0 24 C8 22 13 8 11 -3 C10.5 0 9.5 1.5 8 2.5 C8 12 5 19 0 24Z" fill="{suit.Hair.Dark}"/>
            <path d="M-6.5 6.5 C-4 3 -1 3.5 0 4.8 C1 3.5 4 3 6.5 6.5 C4 7.5 1.5 7.3 0 6.3 C-1.5 7.3 -4 7.5 -6.5 6.5Z" fill="{suit.Hair.Dark}"/>
            <path d="M-2 8.8 Q0 10 2 8.8" fill="none" stroke="#A8424A" stroke-width="1.3" stroke-linecap="round"/>
            <path d="M-11.5 -2 C-11 -7 -9.5 -8.5 -7 -8.5 C-3 -5.5 3 -5.5 7 -8.5 C9.5 -8.5 11 -7 11.5 -2 L14 -12 H-14Z" fill="{suit.Hair.Light}"/>
            <g transform="translate(0 2.500)">
              <path d="M-13 -10 L-16 -25 L-8 -18.5 L0 -29 L8 -18.5 L16 -25 L13 -10 C6 -13 -6 -13 -13 -10Z" fill="url(#gold)" stroke="#A8660B" stroke-width="1.1" stroke-linejoin="round"/>
              <path d="M-12.7 -12 C-6 -15 6 -15 12.7 -12" fill="none" stroke="#A8660B" stroke-width="1"/>
              <g fill="{suit.Cloth.Light}"><circle cy="-18" r="2"/><circle cx="-8.5" cy="-16" r="1.3"/><circle cx="8.5" cy="-16" r="1.3"/></g>
              <g fill="#FFE9B0" stroke="#A8660B" stroke-width=".8"><circle cx="-16" cy="-25.5" r="1.8"/><circle cx="16" cy="-25.5" r="1.8"/><circle cy="-29" r="2"/></g>
            </g>
    """;

string Queen(Suit suit) => $"""
            <path d="M-12 -12 C-20 -4 -14 6 -19 14 C-22 20 -18 27 -12 28 L12 28 C18 27 22 20 19 14 C14 6 20 -4 12 -12Z" fill="{suit.Hair.Dark}"/>
            {Robe(suit)}
            <path d="M-13 19 C-10 30 -4 34 0 34 C4 34 10 30 13 19 L6 16 L-6 16Z" fill="{suit.Skin.Light}"/>
            <path d="M-5 8 H5 V17 C5 21 -5 21 -5 17Z" fill="{suit.Skin.Dark}"/>
            <path d="M-14 19 C-11 31 -4 36 0 36 C4 36 11 31 14 19" fill="none" stroke="url(#gold)" stroke-width="2.4"/>
            <path d="M-8.5 21 C-5 25 5 25 8.5 21" fill="none" stroke="#FFFFFF" stroke-width="1.8" stroke-dasharray=".1 2.3" stroke-linecap="round"/>
            {Head(suit)}
            <path d="M-2.6 7.2 C-1.2 6.2 -.6 6.6 0 6.9 C.6 6.6 1.2 6.2 2.6 7.2 C1.4 9.4 -1.4 9.4 -2.6 7.2Z" fill="#C9354A"/>
            <path d="M0 -14 C-4 -9 -9 -7 -11.5 1 C-13 8 -17 12 -17 20 C-21 14 -15 8 -15.5 0 C-16 -12 -8 -17 0 -16 C8 -17 16 -12 15.5 0 C15 8 21 14 17 20 C17 12 13 8 11.5 1 C9 -7 4 -9 0 -14Z" fill="{suit.Hair.Light}"/>
            <path d="M-10.5 -13 L-13 -22 L-6.5 -18 L-4 -25 L0 -19.5 L4 -25 L6.5 -18 L13 -22 L10.5 -13 C5 -16 -5 -16 -10.5 -13Z" fill="url(#gold)" stroke="#A8660B" stroke-width="1" stroke-linejoin="round"/>
            <g fill="#FFFFFF" stroke="#A8660B" stroke-width=".6"><circle cx="-13" cy="-22.5" r="1.5"/><circle cx="13" cy="-22.5" r="1.5"/><circle cx="-4" cy="-25.5" r="1.5"/><circle cx="4" cy="-25.5" r="1.5"/></g>
            <circle cy="-17" r="1.5" fill="{suit.Cloth.Light}"/>
            <g fill="url(#gold)"><circle cx="-11.8" cy="5.5" r="1.5"/><circle cx="11.8" cy="5.5" r="1.5"/></g>
    """;

string Jack(Suit suit) => $"""
            <path d="M-12 -10 C-17 0 -15 10 -13 13 L13 13 C15 10 17 0 12 -10Z" fill="{suit.Hair.Dark}"/>
            {Robe(suit)}
            <path d="M-5 8 H5 V19 H-5Z" fill="{suit.Skin.Dark}"/>
            <path d="M-13 16 C-9 20 -4 21 0 24 C4 21 9 20 13 16 C15 22 10 29 0 31 C-10 29 -15 22 -13 16Z" fill="#FFFFFF"/>
            <path d="M0 24 C4 21 9 20 13 16 C15 22 10 29 0 31Z" fill="#E3E8F3"/>
            {Head(suit)}
            <path d="M-2.4 7.6 Q0 9.4 2.4 7.6" fill="none" stroke="#A8424A" stroke-width="1.3" stroke-linecap="round"/>
            <path d="M-11.5 -8 C-14 0 -15.5 5 -14 11 C-11 10 -10 4 -9.5 -3 C-5 -5 0 -9 2 -9.5 C6 -8 8.5 -6 9.5 -3 C10 4 11 10 14 11 C15.5 5 14 0 11.5 -8Z" fill="{suit.Hair.Light}"/>
            <path d="M-14 -8 C-20 -20 -6 -26 4 -24 C16 -22 19 -13 13.5 -8 C6 -12 -6 -12 -14 -8Z" fill="{suit.Cloth.Light}"/>
            <path d="M4 -24 C16 -22 19 -13 13.5 -8 C11 -9.5 8 -10.4 5 -10.8 C10 -14 9 -20 4 -24Z" fill="{suit.Cloth.Dark}"/>
            <path d="M-14 -8 C-6 -12 6 -12 13.5 -8" fill="none" stroke="url(#gold)" stroke-width="2.6" stroke-linecap="round"/>
            <path d="M9 -12 C9 -22 15 -29 23 -28.500 C24 -21 19 -13 9 -12Z" fill="#FFFFFF"/>
            <path d="M9 -12 C13 -16 18 -21 23 -28.500 C24 -21 19 -13 9 -12Z" fill="{suit.Trim.Light}"/>
            <circle cx="9.5" cy="-12" r="2" fill="url(#gold)" stroke="#A8660B" stroke-width=".7"/>
    """;

string Robe(Suit suit)
{
    var emblems = from row in Enumerable.Range(0, 4)
                  from column in Enumerable.Range(-4, 9)
                  select $"""<use xlink:href="#emblem" transform="translate({column * 9 + row % 2 * 4.5} {21 + row * 7}) scale(.055)"/>""";
    return $"""
        <use xlink:href="#robe" fill="{suit.Cloth.Light}"/>
                <g clip-path="url(#in-robe)">
                  <path d="M6 14 C20 24 22 36 20 50 H42 V14Z" fill="{suit.Cloth.Dark}"/>
                  <g opacity=".5">{string.Concat(emblems)}</g>
                </g>
        """;
}

string Head(Suit suit) => $"""
    <use xlink:href="#head" fill="{suit.Skin.Light}"/>
            <g clip-path="url(#in-head)"><path d="M4 -20 C9 -8 9 6 3 15 H14 V-20Z" fill="{suit.Skin.Dark}" opacity=".75"/></g>
            <g fill="#E8776B" opacity=".35"><circle cx="-6.5" cy="3.5" r="2.3"/><circle cx="6.5" cy="3.5" r="2.3"/></g>
            <g fill="#2A2433"><ellipse cx="-4.3" cy="-1.2" rx="1.4" ry="1.7"/><ellipse cx="4.3" cy="-1.2" rx="1.4" ry="1.7"/></g>
            <path d="M-6.6 -4.6 Q-4.3 -6 -2.2 -4.8 M2.2 -4.8 Q4.3 -6 6.6 -4.6" fill="none" stroke="{suit.Hair.Dark}" stroke-width="1.2" stroke-linecap="round"/>
            <path d="M0 -1 L-1 3.2 Q0 3.9 1.2 3.2" fill="none" stroke="{suit.Skin.Dark}" stroke-width="1.1" stroke-linecap="round" stroke-linejoin="round"/>
    """;

record Suit(string Name, string Ink, string Tint, string Outline, Tones Cloth, Tones Trim, Tones Skin, Tones Hair);

/// One colour in the light and in the shade.
record Tones(string Light, string Dark);
