// Draws the card backs that have a picture: run "dotnet run Cardbacks.cs" in this folder. Each is drawn for the upper half and turned
// round for the lower one, as on any good card. Every file it writes is a plain picture that may be changed by hand instead.
using System.Globalization;

CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;

const string Gold = "#FFD978", GoldShade = "#E59A1F", Ivory = "#FFFDF6";
const string Star =
    "M0 -5.500L1.500 -1.800L5.500 -1.700L2.300 .700L3.400 4.500L0 2.200L-3.400 4.500L-2.300 .700L-5.500 -1.700L-1.500 -1.800Z";

Write("Rose", "#5A1A3A", "#40102A",
    """<path d="M48 70C30 62 22 44 20 14M48 70C66 62 74 44 76 14" fill="none" stroke="#2F8F63" stroke-width="2.200"/>"""
    + string.Concat(new[] { (25.0, 46.0, 200.0), (21, 30, 160), (33, 58, 215), (71, 46, -20), (75, 30, 20), (63, 58, -35) }.Select(
        leaf => Place(Leaf("#3FB07C", "#2A8259"), leaf.Item1, leaf.Item2, 1, leaf.Item3)))
    + Place(Rose("#FF9DB0", "#EE6A86", "#C8425F"), 48, 28, .62) + Place(Bud(), 21, 17, 1, -12) + Place(Bud(), 75, 17, 1, 12),
    Place(Rose("#FFB3C1", "#F0708C", "#C23A5A"), 48, 70, 1.15));

Write("Moon", "#2B3F86", "#1A275C",
    Stars((18, 18, .6), (33, 30, .4), (74, 22, .7), (80, 44, .45), (16, 44, .5), (62, 12, .4), (28, 54, .35))
    + """<circle cx="48" cy="36" r="17" fill="#FFE9A8" fill-opacity=".16"/><path d="M52 22A15 15 0 1 0 62 44A17 17 0 0 1 52 22Z" fill="#FFE39A"/><path d="M46 50A15 15 0 0 0 62 44A17 17 0 0 1 54 38A15 15 0 0 1 46 50Z" fill="#E9B64A"/>"""
    + """<path d="M6 70V58L24 40L38 56L50 48L66 60L78 44L90 54V70Z" fill="#4A63B8"/><path d="M24 40L32 49L28 51L24 47L20 51L16 48ZM78 44L85 50L81 52L78 49L74 52L71 53Z" fill="#E3EBFF"/><path d="M6 70V65Q20 55 36 63Q52 71 66 62Q78 56 90 64V70Z" fill="#2C408C"/>""");

Write("Koi", "#2A9AA6", "#1B6F86",
    """<g fill="none" stroke="#FFFFFF" stroke-opacity=".22" stroke-width="1.400"><circle cx="48" cy="70" r="40"/><circle cx="48" cy="70" r="31"/></g>"""
    + Place(
        """<path d="M0 0L11 -5A12 12 0 1 0 11 5Z" fill="#46B98A"/><path d="M0 0L11 5A12 12 0 0 1 -9 8Z" fill="#2F9A72"/><circle cx="-3" cy="-4" r="4.200" fill="#FFB3C1"/><circle cx="-3" cy="-4" r="2" fill="#FFF1C9"/>""", 70, 24, .95, 40)
    + Place("""<path d="M0 0L11 -5A12 12 0 1 0 11 5Z" fill="#46B98A"/><path d="M0 0L11 5A12 12 0 0 1 -9 8Z" fill="#2F9A72"/>""", 20,
        19, .6, 160)
    + Place(Koi(), 42, 49, 1.12, -24));

Write("Peacock", "#0F6B66", "#0A4A52", string.Concat(from ring in new[] { (56.0, 7, 16.0, .82), (38.0, 5, 19.0, .92), (19.0, 3, 26.0, .8) }
                                                     from number in Enumerable.Range(0, ring.Item2)
                                                     select Feather(ring.Item1, (number - (ring.Item2 - 1) / 2.0) * ring.Item3,
                                                         ring.Item4)),
    $"""<circle cx="48" cy="70" r="9" fill="{GoldShade}"/><circle cx="48" cy="70" r="7" fill="#12326B"/><circle cx="48" cy="70" r="3.500" fill="{Gold}"/>""");

Write("Fox", "#35577F", "#243E63",
    """<circle cx="48" cy="26" r="15" fill="#FFE9A8"/><path d="M6 62L16 36L26 62ZM70 62L80 34L92 62ZM20 66L28 46L36 66ZM60 66L68 46L76 66Z" fill="#1C4A4E"/><path d="M16 36L26 62H16ZM80 34L92 62H80ZM28 46L36 66H28ZM68 46L76 66H68Z" fill="#143A40"/>"""
    + Place(Fox(), 48, 49, .98)
    + """<rect x="6" y="67" width="84" height="3" fill="#FFD978"/>""");

Write("Deco", "#232B41", "#161C2E", $"""
    <g stroke="{Gold}" fill="none">
    {string.Concat(Enumerable.Range(-6, 13).Select(ray => $"""<path d="M48 70L{48 + 90 * Math.Sin(ray * .24):0.#} {70 - 90 * Math.Cos(ray * .24):0.#}" stroke-width="{(ray % 2 == 0 ? 1.6 : .7)}"/>"""))}
    </g>
    <path d="M14 70A34 34 0 0 1 82 70Z" fill="#1B5E55"/><path d="M14 70A34 34 0 0 1 82 70" fill="none" stroke="{Gold}" stroke-width="2"/>
    {string.Concat(Enumerable.Range(-2, 5).Select(petal => Place($"""<path d="M0 0Q-9 -16 0 -31Q9 -16 0 0Z" fill="{(petal % 2 == 0 ? Gold : "#2F9A83")}" stroke="{GoldShade}" stroke-width=".800"/>""", 48, 70, 1, petal * 35)))}
    """, $"""<circle cx="48" cy="70" r="7" fill="#161C2E" stroke="{Gold}" stroke-width="2"/><path d="{Star}" transform="translate(48 70) scale(.8)" fill="{Gold}"/>""");

Write("Wave", "#2B62B8", "#1D468F", string.Concat(from row in Enumerable.Range(0, 7)
                                                  from column in Enumerable.Range(0, 5 + row % 2)
                                                  select Scale(row % 2 == 0 ? 12 + column * 18 : 3 + column * 18, 16 + row * 9))
    + """<circle cx="48" cy="32" r="13" fill="#E5484D"/><path d="M48 19A13 13 0 0 1 48 45Z" fill="#C23038"/>"""
    + """<path d="M6 70V58Q14 48 24 54Q32 58 30 64Q40 46 54 50Q68 54 64 64Q74 50 90 58V70Z" fill="#123A78"/><path d="M6 58Q14 48 24 54Q32 58 30 64Q27 58 21 58Q13 57 6 64ZM30 64Q40 46 54 50Q68 54 64 64Q60 56 50 56Q39 56 30 64ZM64 64Q74 50 90 58V63Q76 56 64 64Z" fill="#EAF3FF"/>""");

Write("Tower", "#3B3578", "#262458",
    Stars((17, 20, .7), (30, 14, .4), (68, 16, .45), (22, 40, .45), (14, 56, .35), (81, 50, .5))
    + """<circle cx="75" cy="30" r="13" fill="#FFE9A8" fill-opacity=".18"/><circle cx="75" cy="30" r="9" fill="#FFE9A8"/><circle cx="72" cy="28" r="1.800" fill="#F0CE78"/><circle cx="78" cy="33" r="2.200" fill="#F0CE78"/>"""
    + """<path d="M48 18V9" stroke="#E3EBFF" stroke-width="1.200"/><path d="M48 9Q53 7 58 10Q55 12 57 15Q52 12 48 15Z" fill="#FF7D8A"/>"""
    + """<path d="M34 36H62V70H34Z" fill="#7F8FC9"/><path d="M48 36H62V70H48Z" fill="#6373B0"/><path d="M28 37L48 17L68 37Z" fill="#E5604F"/><path d="M48 17L68 37H48Z" fill="#C94A40"/><path d="M30 37H66V40H30Z" fill="#A9B7E6"/>"""
    + $"""<path d="M43 50V47A5 5 0 0 1 53 47V56H43Z" fill="{Gold}"/><path d="M48 42A5 5 0 0 1 53 47V56H48Z" fill="#F4B648"/><path d="M37 62H44V70H37ZM52 62H59V70H52Z" fill="{Gold}"/>""");

// The frame is that of the other cards.
void Write(string name, string light, string shade, string half, string middle = "")
{
    File.WriteAllText($"Cardback{name}.svg", $"""
        <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 96 140" data-bleed="10">
          <defs>
            <filter id="shadow" x="-20%" y="-20%" width="140%" height="140%"><feGaussianBlur stdDeviation="2.6"/></filter>
            <clipPath id="inside"><rect x="6" y="6" width="84" height="128" rx="6"/></clipPath>
            <clipPath id="upper"><rect x="6" y="6" width="84" height="64"/></clipPath>
          </defs>
          <rect y="2.500" width="96" height="140" rx="10" fill="#04140F" opacity=".42" filter="url(#shadow)"/>
          <rect width="96" height="140" rx="10" fill="#D9D2C2"/>
          <rect x=".600" y=".600" width="94.800" height="138.800" rx="9.400" fill="{Ivory}"/>
          <g clip-path="url(#inside)">
            <rect x="6" y="6" width="84" height="128" fill="{light}"/>
            <path d="M90 6V134H6Z" fill="{shade}"/>
            <g clip-path="url(#upper)">{half}</g>
            <g transform="rotate(180 48 70)"><g clip-path="url(#upper)">{half}</g></g>
            {middle}
          </g>
          <rect x="9.500" y="9.500" width="77" height="121" rx="3.500" fill="none" stroke="{Gold}" stroke-opacity=".75" stroke-width="1.200"/>
        </svg>

        """);
    File.WriteAllText($"Cardback{name}Counter.svg", $"""
        <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 56 30">
          <rect width="56" height="30" rx="15" fill="{shade}"/>
          <rect x="1" y="1" width="54" height="28" rx="14" fill="none" stroke="{Gold}" stroke-opacity=".7" stroke-width="1.600"/>
        </svg>

        """);
}

static string Place(string drawing, double x, double y, double scale, double turn = 0) =>
    $"""<g transform="translate({x} {y}) rotate({turn}) scale({scale})">{drawing}</g>""";

static string Stars(params (double X, double Y, double Size)[] stars) =>
    string.Concat(
        stars.Select(star => $"""<path d="{Star}" transform="translate({star.X} {star.Y}) scale({star.Size})" fill="#FFF1C9"/>"""));

// Points to the right.
static string Leaf(string light, string shade) =>
    $"""<path d="M0 0Q6 -7 15 0Q6 7 0 0Z" fill="{light}"/><path d="M0 0H15Q6 7 0 0Z" fill="{shade}"/>""";

static string Bud() =>
    """<path d="M0 8Q-7 2 -4 -5Q0 -2 4 -5Q7 2 0 8Z" fill="#EE6A86"/><path d="M0 8Q7 2 4 -5Q3 2 0 8Z" fill="#C8425F"/><path d="M0 9Q-6 7 -6 1Q-2 5 0 9Q2 5 6 1Q6 7 0 9Z" fill="#3FB07C"/>""";

// Petals around petals.
static string Rose(string light, string middle, string dark)
{
    var outer = string.Concat(Enumerable.Range(0, 5).Select(petal =>
        Place($"""<path d="M0 0C-13 -5 -11 -20 0 -18C11 -20 13 -5 0 0Z" fill="{(petal is 1 or 2 ? dark : middle)}"/>""", 0, 0, 1,
            petal * 72 + 20)));
    var inner = string.Concat(Enumerable.Range(0, 4).Select(petal =>
        Place($"""<path d="M0 1C-9 -4 -8 -13 0 -12C8 -13 9 -4 0 1Z" fill="{(petal is 1 or 2 ? middle : light)}"/>""", 0, 0, 1,
            petal * 90 + 50)));
    return $"""{outer}{inner}<circle r="5.500" fill="{dark}"/><path d="M-4 1A4 4 0 1 1 3 3A3 3 0 0 1 -1 1" fill="none" stroke="{light}" stroke-width="1.600" stroke-linecap="round"/>""";
}

static string Koi() => """
    <path d="M-20 1C-28 -8 -36 -7 -39 -12C-38 -3 -40 3 -37 11C-32 5 -26 6 -20 1Z" fill="#FFD9C2"/>
    <path d="M2 -8Q4 -17 12 -18Q10 -11 12 -6ZM0 8Q0 16 7 19Q7 12 11 7Z" fill="#FFD9C2"/>
    <path d="M-24 1C-16 -10 4 -13 18 -6C25 -2 25 4 18 7C4 13 -14 10 -24 1Z" fill="#FFFDF6"/>
    <path d="M-24 1C-14 8 8 8 23 1C23 4 21 6 18 7C4 13 -14 10 -24 1Z" fill="#E9DCC8"/>
    <path d="M-12 -6C-6 -11 4 -10 6 -9C6 -2 0 3 -6 2C-11 1 -14 -2 -12 -6ZM12 -8.500Q18 -7 20 -4Q17 0 12 -1Q9 -4 12 -8.500Z" fill="#F0603F"/>
    <circle cx="18" cy="-2.500" r="1.500" fill="#1C2333"/>
    """;

// Stands on the middle of the card.
static string Feather(double length, double turn, double size) => $"""
    <g transform="translate(48 70) rotate({turn:0.#})"><path d="M0 0V{-length:0.#}" stroke="#5CC7A0" stroke-width="1.200"/><g transform="translate(0 {-length:0.#}) scale({size})"><path d="M0 10C-10 4 -10 -9 0 -13C10 -9 10 4 0 10Z" fill="#2FA87C"/><path d="M0 8C-7 3 -7 -6 0 -9C7 -6 7 3 0 8Z" fill="#FFD978"/><path d="M0 6.500C-5 3 -5 -4 0 -6.500C5 -4 5 3 0 6.500Z" fill="#2CB6D8"/><ellipse cy="1" rx="2.700" ry="3.800" fill="#12326B"/></g></g>
    """;

static string Fox() => """
    <path d="M-19 -21L-5 -11H5L19 -21L18 -2Q17 8 0 19Q-17 8 -18 -2Z" fill="#F0803A"/>
    <path d="M0 -11H5L19 -21L18 -2Q17 8 0 19Z" fill="#D9652A"/>
    <path d="M-16 -16L-8 -10L-15 -6ZM16 -16L8 -10L15 -6Z" fill="#4A2A2A"/>
    <path d="M-18 -1Q-8 -1 -4 6L0 19Q-17 8 -18 -1ZM18 -1Q8 -1 4 6L0 19Q17 8 18 -1Z" fill="#FFF6E8"/>
    <circle cx="-7.500" cy="-1" r="2" fill="#2A2230"/><circle cx="7.500" cy="-1" r="2" fill="#2A2230"/><path d="M-3.500 14H3.500L0 19Z" fill="#2A2230"/>
    """;

static string Scale(double x, double y) =>
    $"""<g transform="translate({x} {y})"><circle r="9" fill="#2B62B8"/><circle r="9" fill="none" stroke="#8FB8F2" stroke-width="1"/><circle r="6" fill="none" stroke="#8FB8F2" stroke-width="1"/><circle r="3" fill="none" stroke="#8FB8F2" stroke-width="1"/></g>""";
