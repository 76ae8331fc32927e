// Draws the tables that players choose from: run "dotnet run Tables.cs" in this folder. Every file it writes is a plain picture that may
// be changed by hand instead.
using System.Globalization;

CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;

// From a game at the back door to one behind it: the felt grows richer, the rail more precious, and there is more on the table. Two tables
// each stand in one room, and have its colours; the last one is the leagues'.
Look[] looks =
[
    new(new("#5FA57A", "#2F7350", "#1B4A33"), new("#E0B27A", "#B98549", "#7C5527"), "#E2605C", [2]),
    new(new("#2E9A78", "#156B50", "#0A4031"), new("#C98548", "#A5652E", "#6B3D17"), "#E2605C", [3, 2]),
    new(new("#2F9CA6", "#156A77", "#0A404B"), new("#A9714A", "#7F4E2E", "#4D2C16"), "#4F8DEB", [4, 2]),
    new(new("#2E86B4", "#175880", "#0A3550"), new("#A9714A", "#7F4E2E", "#4D2C16"), "#F08A3C", [5, 3, 2]),
    new(new("#A06BC0", "#68398A", "#3A1B52"), new("#B4573F", "#883A2A", "#521E15"), "#F0B63A", [6, 4, 3]),
    new(new("#7C4FB4", "#4C2A80", "#29134A"), new("#E9C07A", "#BC8A3C", "#7D5518"), "#58C98A", [7, 5, 4]),
    new(new("#626A86", "#363C54", "#1A1D2C"), new("#FFD978", "#E59A1F", "#A8660B"), "#8F6BEA", [8, 6, 5, 3]),
    new(new("#444B66", "#20253A", "#0D0F1B"), new("#FFE9A8", "#F0B63A", "#A8660B"), "#F0B63A", [9, 8, 6, 5]),
    new(new("#C24E63", "#8A2740", "#541325"), new("#E3E8F3", "#A9B5CC", "#66738F"), "#30364C", [6, 4, 3]),
];

for (var i = 0; i < looks.Length; i++)
{
    Write($"TableFrame{i + 1}", "0 0 500 160", Frame(looks[i], i), """ data-bleed="24" """.TrimEnd());
    Write($"TableStake{i + 1}", "0 0 168 132", Stake(looks[i]));
    Write($"TableStake{i + 1}Max", "0 0 168 132", Stake(looks[i]) + Cup());
}

// What is printed on the felt around the piles. At the simplest tables it is only a line, table-ring.svg. The others are open at the bottom,
// where the deadwood is shown.
const double Open = -154;
Ring(2, "#B39C78", "#8A6F4C", Arc(Open, -Open, 0, 3) + Arc(Open, -Open, 9, 1.5));
Ring(3, "#C9A562", "#9A7030", Suits() + Arc(Open, -Open, 10, 1.25));
Ring(4, "#C0A056", "#8E6728", Laurel());
Ring(5, "#BCBFCF", "#868BA3", Laurel());

static void Ring(int room, string light, string shade, string drawing) => Write($"TableRing{room}", "0 0 480 344", $"""
      <defs><linearGradient id="metal" gradientUnits="userSpaceOnUse" x1="0" y1="0" x2="0" y2="344"><stop offset="0" stop-color="{light}"/><stop offset="1" stop-color="{shade}"/></linearGradient></defs>
    {drawing}
    """);

static void Write(string name, string box, string drawing, string root = "") => File.WriteAllText(name + ".svg", $"""
    <svg xmlns="http://www.w3.org/2000/svg" viewBox="{box}"{root}>
    {drawing.Trim('\n')}
    </svg>

    """);

// The felt of the tile, under a lamp that hangs over the table. The dearer ones are woven.
static string Frame(Look look, int tier)
{
    var weave = tier < 2 ? "" : $"""
          <pattern id="weave" width="28" height="28" patternUnits="userSpaceOnUse"><path d="M14 3L25 14L14 25L3 14Z" fill="#FFFFFF" fill-opacity="{0.018 + tier * 0.003:0.###}"/></pattern>
        """ + "\n";
    var corners = tier < 4 ? "" : string.Concat(
        new[] { (9, 9, 1, 1), (491, 9, -1, 1), (9, 151, 1, -1), (491, 151, -1, -1) }.Select(corner =>
        $"""<path d="M0 34V20Q0 0 20 0H34" transform="translate({corner.Item1} {corner.Item2}) scale({corner.Item3} {corner.Item4})" fill="none" stroke="{look.Rail.Light}" stroke-opacity="0.75" stroke-width="2.5" stroke-linecap="round"/>"""));
    return $"""
        <defs>
          <radialGradient id="felt" gradientUnits="userSpaceOnUse" cx="96" cy="52" r="430"><stop offset="0" stop-color="{look.Felt.Light}"/><stop offset="0.42" stop-color="{look.Felt.Shade}"/><stop offset="1" stop-color="{look.Felt.Foot}"/></radialGradient>
          <filter id="shadow" x="-10%" y="-20%" width="120%" height="150%"><feGaussianBlur stdDeviation="7"/></filter>
        {weave}</defs>
        <rect x="2" y="9" width="496" height="156" rx="26" fill="#040814" fill-opacity="0.45" filter="url(#shadow)"/>
        <rect y="5" width="500" height="155" rx="26" fill="{look.Felt.Foot}"/>
        <rect width="500" height="155" rx="26" fill="url(#felt)"/>
        {(tier < 2 ? "" : """<rect width="500" height="155" rx="26" fill="url(#weave)"/>""")}
        <rect x="1" y="1" width="498" height="153" rx="25" fill="none" stroke="#FFFFFF" stroke-opacity="0.16" stroke-width="2"/>
        {corners}
        """;
}

// A part of the ring, clockwise. Angles begin at the top.
static string Arc(double from, double to, double inset, double width)
{
    var (start, end) = (On(from, inset), On(to, inset));
    var isLong = (to - from + 360) % 360 > 180 ? 1 : 0;
    return $"""  <path d="M{start.X:0.##} {start.Y:0.##}A{238 - inset} {170 - inset} 0 {isLong} 1 {end.X:0.##} {end.Y:0.##}" fill="none" stroke="url(#metal)" stroke-width="{width}" stroke-linecap="round"/>""" + "\n";
}

// A point of the ring, and the direction of the line there.
static (double X, double Y, double Turn) On(double angle, double inset = 0)
{
    var (sin, cos) = Math.SinCos(angle * Math.PI / 180);
    var (rx, ry) = (238 - inset, 170 - inset);
    return (240 + rx * sin, 172 - ry * cos, Math.Atan2(ry * sin, rx * cos) * 180 / Math.PI);
}

// A line with the four suits on it, which interrupt it.
static string Suits()
{
    const double Gap = 7;
    string[] suits =
    [
        "M0 -44C26 -20 44 -4 44 14C44 28 34 36 23 36C14 36 7 31 3 25C4 34 8 42 15 46L-15 46C-8 42 -4 34 -3 25C-7 31 -14 36 -23 36C-34 36 -44 28 -44 14C-44 -4 -26 -20 0 -44Z",
        "M0 42C-26 20 -44 4 -44 -16C-44 -33 -32 -42 -20 -42C-10 -42 -3 -36 0 -28C3 -36 10 -42 20 -42C32 -42 44 -33 44 -16C44 4 26 20 0 42Z",
        "M0 -46C10 -26 22 -12 36 0C22 12 10 26 0 46C-10 26 -22 12 -36 0C-22 -12 -10 -26 0 -46Z",
        "M0 -46A21 21 0 0 1 17 -13A21 21 0 1 1 5 19Q6 36 15 46H-15Q-6 36 -5 19A21 21 0 1 1 -17 -13A21 21 0 0 1 0 -46Z",
    ];
    double[] places = [-128, -52, 52, 128];
    var signs = places.Select((angle, i) =>
        $"""  <g transform="translate({On(angle).X:0.##} {On(angle).Y:0.##}) scale(0.2)"><path d="{suits[i]}" fill="#D0A650"/></g>""" + "\n");
    var arcs = places.Prepend(Open).Zip([.. places, -Open], (from, to) =>
        Arc(from == Open ? from : from + Gap, to == -Open ? to : to - Gap, 0, 3));
    return string.Concat([.. signs, .. arcs]);
}

// Two branches that grow from both sides of the deadwood, and leave room for a sign at the top. Their leaves get smaller towards the tips.
static string Laurel()
{
    const int Leaves = 18;
    const double First = 146, Last = 29, Inset = 13;
    var branch = string.Concat(Enumerable.Range(0, Leaves).Select(i =>
    {
        var place = On(First + (Last - First) * i / (Leaves - 1), Inset);
        var size = 1.05 - 0.4 * i / Leaves;
        return string.Concat(new[] { -32, 32 }.Select(side =>
            $"""<path d="M0 0C-7 -6 -6 -15 0 -22C6 -15 7 -6 0 0Z" transform="translate({place.X:0.#} {place.Y:0.#}) rotate({place.Turn - 90 + side:0.#}) scale({size:0.##})"/>"""));
    }));
    var (foot, tip) = (On(First + 3, Inset), On(Last, Inset));
    branch += $"""<path d="M{foot.X:0.#} {foot.Y:0.#}A{238 - Inset} {170 - Inset} 0 0 0 {tip.X:0.#} {tip.Y:0.#}" fill="none" stroke="url(#metal)" stroke-width="1.500"/>""";
    return $"""  <g fill="url(#metal)">{branch}<g transform="translate(480 0) scale(-1 1)">{branch}</g></g>""";
}

// The table itself, seen from a player's chair, with two cards and the chips that are played for.
static string Stake(Look look)
{
    (double X, double Y)[] places = [(58, 62), (86, 56), (72, 76), (44, 78)];
    var stacks = string.Concat(look.Chips.Select((count, i) => (Place: places[i], count)).OrderBy(stack => stack.Place.Y)
        .Select(stack => Stack(stack.Place.X, stack.Place.Y, stack.count, look.Chip)));
    return $"""
        <ellipse cx="84" cy="94" rx="76" ry="33" fill="#040814" fill-opacity="0.35"/>
        <ellipse cx="84" cy="83" rx="80" ry="41" fill="{look.Rail.Foot}"/>
        <ellipse cx="84" cy="75" rx="80" ry="41" fill="{look.Rail.Shade}"/>
        <ellipse cx="84" cy="73" rx="78" ry="39" fill="{look.Rail.Light}"/>
        <ellipse cx="84" cy="75" rx="67" ry="31.500" fill="{look.Felt.Foot}"/>
        <ellipse cx="84" cy="77" rx="66" ry="30.500" fill="{look.Felt.Shade}"/>
        <ellipse cx="84" cy="76" rx="52" ry="22.500" fill="none" stroke="#FFFFFF" stroke-opacity="0.2" stroke-width="1.500"/>
        <g transform="translate(113 77) scale(1 0.62)">{Card(-17, -4, 0)}{Card(13, 6, 2)}</g>
        {stacks}
        """;
}

static string Card(double turn, double x, int y) => $"""
    <g transform="translate({x} {y}) rotate({turn})"><rect x="-10" y="-13" width="20" height="29" rx="3" fill="#0A1020" fill-opacity="0.3"/><rect x="-10" y="-15" width="20" height="29" rx="3" fill="#FFFDF6"/><path d="M0 6.500C-4.500 3 -7 0 -7 -2.800C-7 -5.600 -5 -7 -3.200 -7C-1.600 -7 -0.500 -6 0 -4.700C0.500 -6 1.600 -7 3.200 -7C5 -7 7 -5.600 7 -2.800C7 0 4.500 3 0 6.500Z" fill="#D42B3F"/></g>
    """.Trim();

static string Stack(double x, double y, int count, string colour) =>
    $"""<ellipse cx="{x}" cy="{y + 4}" rx="15" ry="7" fill="#040814" fill-opacity="0.3"/>""" + string.Concat(Enumerable.Range(0, count)
        .Select(i =>
    {
        var top = y - i * 5.2;
        return $"""<path d="M{x - 14} {top}V{top + 4}A14 6.5 0 0 0 {x + 14} {top + 4}V{top}Z" fill="{colour}"/><path d="M{x - 14} {top + 1.5}V{top + 4}A14 6.5 0 0 0 {x + 14} {top + 4}V{top + 1.5}A14 6.5 0 0 1 {x - 14} {top + 1.5}Z" fill="#040814" fill-opacity="0.28"/><path d="M{x - 4} {top + 6.1:0.#}V{top + 10.2:0.#}A14 6.500 0 0 0 {x + 4} {top + 10.2:0.#}V{top + 6.1:0.#}Z" fill="#FFFDF6"/><ellipse cx="{x}" cy="{top:0.#}" rx="14" ry="6.500" fill="{colour}"/><ellipse cx="{x}" cy="{top:0.#}" rx="11.500" ry="5" fill="none" stroke="#FFFDF6" stroke-width="2.600" stroke-dasharray="5 5.400"/><ellipse cx="{x}" cy="{top:0.#}" rx="8" ry="3.400" fill="#FFFDF6" fill-opacity="0.35"/>""";
    }));

// A cup, for a table at which the player has won all that there is to win.
static string Cup() => "\n" + """
    <g transform="translate(84 104)">
      <ellipse cy="20" rx="20" ry="6" fill="#040814" fill-opacity="0.35"/>
      <path d="M-17 -13H-25Q-25 6 -9 6M17 -13H25Q25 6 9 6" fill="none" stroke="#E59A1F" stroke-width="4" stroke-linecap="round"/>
      <path d="M-18 -20H18Q18 8 0 10Q-18 8 -18 -20Z" fill="#FFD978"/>
      <path d="M0 -20H18Q18 8 0 10Z" fill="#E8A42C"/>
      <path d="M-4 9H4V15H-4Z" fill="#C98A1E"/><rect x="-13" y="14" width="26" height="7" rx="2.500" fill="#A8660B"/>
      <path d="M0 -15L2.700 -9.200L9 -8.600L4.200 -4.500L5.700 1.700L0 -1.600L-5.700 1.700L-4.200 -4.500L-9 -8.600L-2.700 -9.200Z" fill="#FFFDF6"/>
    </g>
    """;

record Tones(string Light, string Shade, string Foot);

record Look(Tones Felt, Tones Rail, string Chip, int[] Chips);
