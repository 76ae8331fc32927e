// Draws the frames that are prizes: run "dotnet run Frames.cs" in this folder. The face lies in the ring, six sevenths as wide as it.
// Every file it writes is a plain picture that may be changed by hand instead.
using System.Globalization;

CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;

const string
    Spade = "M0 -44C26 -20 44 -4 44 14C44 28 34 36 23 36C14 36 7 31 3 25C4 34 8 42 15 46H-15C-8 42 -4 34 -3 25C-7 31 -14 36 -23 36C-34 36 -44 28 -44 14C-44 -4 -26 -20 0 -44Z",
    Heart =
        "M0 42C-26 20 -44 4 -44 -16C-44 -33 -32 -42 -20 -42C-10 -42 -3 -36 0 -28C3 -36 10 -42 20 -42C32 -42 44 -33 44 -16C44 4 26 20 0 42Z",
    Diamond = "M0 -46C7 -28 18 -12 36 0C18 12 7 28 0 46C-7 28 -18 12 -36 0C-18 -12 -7 -28 0 -46Z",
    Club = "M0 -44C13 -44 23 -34 23 -22C23 -15 20 -9 15 -5C18 -7 22 -8 26 -8C38 -8 46 2 46 13C46 25 37 34 25 34C15 34 7 29 4 22C4 32 8 42 16 46H-16C-8 42 -4 32 -4 22C-7 29 -15 34 -25 34C-37 34 -46 25 -46 13C-46 2 -38 -8 -26 -8C-22 -8 -18 -7 -15 -5C-20 -9 -23 -15 -23 -22C-23 -34 -13 -44 0 -44Z",
    Star = "M0 -5.500L1.500 -1.800L5.500 -1.700L2.300 .700L3.400 4.500L0 2.200L-3.400 4.500L-2.300 .700L-5.500 -1.700L-1.500 -1.800Z";

// The winner's leaves, open at the top.
Write("Laurel", "#FFE9A8", "#E8A42C", "#8E5A0A",
    On(Enumerable.Range(0, 9).SelectMany(leaf => new[] { 152 - leaf * 15.5, 208 + leaf * 15.5 }), (angle, _) =>
    angle < 180 ? Leaf(-62) : Leaf(62, -1)) + At(180, """<circle r="7" fill="#A8660B"/><circle r="5.500" cy="-.700" fill="#FFD978"/>"""));

Write("Roses", "#FFC7D2", "#E26D88", "#8E2A47",
    On([118, 140, 220, 242], (angle, _) => angle < 180 ? Leaf(10) : Leaf(-10, -1)) + At(152, Rose(.8)) + At(208, Rose(.8))
        + At(180, Rose(1.05)));

Write("Stars", "#8E9BFF", "#4A4FC4", "#20226B", On(Enumerable.Range(0, 12).Select(star => star * 30.0), (_, star) =>
    $"""<path d="{Star}" transform="scale({(star % 3 == 0 ? 1.5 : .7)})" fill="#FFE9A8"/>""")
    + At(0, """<circle r="12" fill="#20226B"/><path d="M3 -9A9 9 0 1 0 9 4A8 8 0 0 1 3 -9Z" fill="#FFE39A"/>"""));

Write("Crown", "#C9B2FF", "#7F4CD8", "#3A1B7C",
    On([60, 120, 180, 240, 300], (_, _) => """<path d="M0 -6L6 0L0 6L-6 0Z" fill="#FFD978"/><path d="M0 -6L6 0H-6Z" fill="#FFF1C9"/>""")
    + At(0, """
        <path d="M-25 11L-28 -9L-14 0L0 -14L14 0L28 -9L25 11Z" transform="translate(0 5)" fill="#A8660B"/><path d="M-25 10L-28 -10L-14 -1L0 -15L14 -1L28 -10L25 10Z" transform="translate(0 3)" fill="#FFD978"/><path d="M0 -12L14 2L28 -7L25 13H0Z" fill="#EDB03A"/>
        <circle cx="0" cy="7" r="3.500" fill="#E5484D"/><circle cx="-13" cy="8" r="2.500" fill="#58C7FF"/><circle cx="13" cy="8" r="2.500" fill="#58C7FF"/>
    """));

// The cup for a week, with the ribbons of the season.
Write("Champion", "#FF9DA6", "#D2303F", "#6E0F1C", On(Enumerable.Range(1, 11).Select(star => star * 30.0).Where(angle => angle != 180), (_, star) =>
    $"""<path d="{Star}" transform="scale({(star % 2 == 0 ? 1.3 : .8)})" fill="#FFE39A"/>""") + At(180, """
        <path d="M-12 2L-20 20L-12 17L-7 23L0 4ZM12 2L20 20L12 17L7 23L0 4Z" transform="rotate(180)" fill="#C8891E"/><circle r="13" fill="#A8660B"/><circle r="12" cy="-.800" fill="#FFD978"/><path d="M2.500 -8V8H-1.500V-3.500H-4.500V-6Q-1.500 -6 -1 -8Z" transform="rotate(180)" fill="#8E2A12"/>
    """) + At(0, """
        <path d="M-14 -13H14V-9H22Q22 5 9 6Q6 9 3.500 9.500V13H10V18H-10V13H-3.500V9.500Q-6 9 -9 6Q-22 5 -22 -9H-14ZM-14 -5H-18Q-17 1 -12 2ZM14 -5H18Q17 1 12 2Z" transform="translate(0 1)" fill="#A8660B" fill-rule="evenodd"/>
        <path d="M-14 -13H14V-9H22Q22 5 9 6Q6 9 3.500 9.500V13H10V18H-10V13H-3.500V9.500Q-6 9 -9 6Q-22 5 -22 -9H-14ZM-14 -5H-18Q-17 1 -12 2ZM14 -5H18Q17 1 12 2Z" transform="translate(0 -1)" fill="#FFD978" fill-rule="evenodd"/><path d="M0 -14H14Q14 4 4 8.500H0Z" fill="#EDB03A"/><path d="M0 -9L2.200 -4.500L7 -4L3.500 -.700L4.300 4L0 1.600L-4.300 4L-3.500 -.700L-7 -4L-2.200 -4.500Z" fill="#FFF7DC"/>
    """));

// Burns from the foot upwards.
Write("Flame", "#FFD978", "#F0643A", "#8B2016", On([180, 158, 202, 136, 224, 114, 246, 94, 266], (_, flame) => $"""
    <g transform="rotate(180) scale({1.15 - flame * .07:0.##})"><path d="M0 9C-11 7 -11 -3 -4 -9C-4 -4 -1 -5 1 -13C9 -6 12 5 0 9Z" fill="#E5484D"/><path d="M0 8C-7 6 -6 0 -2 -4C-1 0 1 -1 2 -6C7 0 7 6 0 8Z" fill="#FFB13D"/><path d="M0 7.500C-3 6 -2 3 0 0C3 3 3 6 0 7.500Z" fill="#FFF1C9"/></g>
    """));

Write("Suits", "#5A6788", "#2C3752", "#121929",
    new[] { (0, Spade, "#FFFFFF"), (90, Heart, "#FF6B7B"), (180, Club, "#FFFFFF"), (270, Diamond, "#FF6B7B") }.Aggregate("",
        (all, suit) => all + At(suit.Item1,
    $"""<g transform="rotate({-suit.Item1})"><circle r="12" fill="#A8660B"/><circle r="11" cy="-.700" fill="#FFD978"/><circle r="8.800" cy="-.700" fill="#1B2437"/><path d="{suit.Item2}" transform="translate(0 -.7) scale(.13)" fill="{suit.Item3}"/></g>""")));

Write("Wave", "#BFF3F2", "#2E9FB0", "#0E4D63", On(Enumerable.Range(0, 10).Select(wave => wave * 36.0 + 18), (_, wave) =>
    """<path d="M-15 5Q-13 -9 1 -9Q10 -8 8 -1Q4 -5 0 -2Q-2 4 9 5Z" fill="#0E6E8C"/><path d="M-13 4Q-11 -7 1 -7Q7 -7 7 -3Q2 -6 -2 -2Q-4 3 3 4Z" fill="#EAFBFF"/>"""));

void Write(string name, string light, string middle, string foot, string ornaments) => File.WriteAllText($"AvatarFrame_{name}.svg", $"""
    <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 140 140" data-bleed="12">
      <defs>
        <linearGradient id="metal" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="{light}"/><stop offset="1" stop-color="{middle}"/></linearGradient>
      </defs>
      <circle cx="70" cy="70" r="64.5" fill="none" stroke="{foot}" stroke-width="11"/>
      <circle cx="70" cy="69.3" r="64.2" fill="none" stroke="url(#metal)" stroke-width="9"/>
    {ornaments}</svg>

    """);

// Something on the ring, so many degrees clockwise from the top, with its own top outwards.
static string At(double angle, string drawing) =>
    $"""  <g transform="translate(70 70) rotate({angle:0.#}) translate(0 -64)">{drawing}</g>""" + "\n";

static string On(IEnumerable<double> angles, Func<double, int, string> draw) =>
    string.Concat(angles.Select((angle, number) => At(angle, draw(angle, number))));

static string Leaf(double turn, int side = 1) =>
    $"""<g transform="rotate({turn}) scale({side} 1)"><path d="M0 10C-9 4 -8 -7 0 -14C8 -7 9 4 0 10Z" fill="#1F7F55"/><path d="M0 9C-7 4 -6 -6 0 -12Z" fill="#4FCB8E"/></g>""";

static string Rose(double size) =>
    $"""<g transform="scale({size})"><circle r="12" fill="#B8324F"/><circle r="11" cy="-.800" fill="#EE6A86"/><path d="M-9 -4A10 10 0 0 1 8 -6Q2 -2 -2 -4Q-6 -6 -9 -4Z" fill="#FFB3C1"/><path d="M9 3A10 10 0 0 1 -7 7Q0 6 3 2Q6 0 9 3Z" fill="#C8425F"/><path d="M-4 0A4 4 0 1 1 3 2.500A3 3 0 0 1 -1.500 .500" fill="none" stroke="#FFE0E6" stroke-width="1.800" stroke-linecap="round"/></g>""";
