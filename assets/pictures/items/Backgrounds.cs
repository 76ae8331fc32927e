// Draws what the cards lie on: run "dotnet run Backgrounds.cs" in this folder. A narrow window shows the middle 540 units, a wide one
// all of it. Every file it writes is a plain picture that may be changed by hand instead.
using System.Globalization;

CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;

const int Width = 1600, Height = 960, Middle = Width / 2;

// The house felt is that of each room, so only its tile is a picture.
string[] rooms = ["#A03A50", "#74448F", "#1F748C", "#1E8467"];
Tile("Felt", """
      <defs><radialGradient id="shade" gradientUnits="userSpaceOnUse" cx="800" cy="425" r="700"><stop offset=".2" stop-opacity="0"/><stop offset="1" stop-opacity=".65"/></radialGradient></defs>
      <rect width="1600" height="960" fill="#41475E"/>

    """ + string.Concat(rooms.Select((colour, i) => $"""  <path d="M0 0H{1294 - i * 236}L{1014 - i * 236} 960H0Z" fill="{colour}"/>""" + "\n"))
    + """  <rect width="1600" height="960" fill="url(#shade)"/>""");

// Cloth with moons and stars woven into it.
Write("Night", "#35538F", "#1C305C", "#0A1226", Woven("#B9CFFF", string.Concat(
    from column in Enumerable.Range(-10, 21)
    from row in Enumerable.Range(-5, 12)
    let at = $"M{Middle + column * 88} {425 + row * 88}"
    select (column + row) % 2 == 0 ? at + "m10 -18a21 21 0 1 0 9 29a18 18 0 1 1 -9 -29Z" : at + "m0 -12q0 12 12 12q-12 0 -12 12q0 -12 -12 -12q12 0 12 -12Z")));

// Hearts in a trellis.
Write("Velvet", "#A33A52", "#6A1E36", "#2C0A18", Woven("#FFB0C0", string.Concat(
    from column in Enumerable.Range(-13, 27)
    from row in Enumerable.Range(-3, 8)
    let at = $"M{Middle + column * 64} {425 + row * 168 + column % 2 * 84}"
    select at + "m0 20c-8 -9 -19 -16 -19 -27c0 -13 15 -14 19 -4c4 -10 19 -9 19 4c0 11 -11 18 -19 27Z"
        + at + "m-64 0c0 -50 64 -34 64 -84c0 50 64 34 64 84h-3c0 -46 -61 -34 -61 -76c0 42 -61 30 -61 76Z")));

// A walnut table with a field of green leather.
Write("Walnut", "#8A5A38", "#6A4128", "#3A2114", string.Concat(Enumerable.Range(0, 11).Select(board => $"""
      <path d="M{board * 150 - 10} 0V960" stroke="#2C180D" stroke-opacity=".5" stroke-width="3"/>
      <path d="M{board * 150 + 40} 0C{board * 150 + 70} 300 {board * 150 + 20} 620 {board * 150 + 56} 960M{board * 150 + 92} 0C{board * 150 + 76} 260 {board * 150 + 116} 700 {board * 150 + 90} 960" fill="none" stroke="#2C180D" stroke-opacity=".2" stroke-width="5"/>

    """)) + """
      <rect x="552" y="118" width="496" height="716" rx="60" fill="#2C180D" fill-opacity=".45"/>
      <rect x="556" y="118" width="488" height="708" rx="56" fill="url(#leather)"/>
      <rect x="568" y="130" width="464" height="684" rx="46" fill="none" stroke="#E8B54E" stroke-opacity=".6" stroke-width="3"/>
      <rect x="576" y="138" width="448" height="668" rx="40" fill="none" stroke="#E8B54E" stroke-opacity=".3" stroke-width="1.500"/>
    """, """<radialGradient id="leather" gradientUnits="userSpaceOnUse" cx="800" cy="425" r="480"><stop offset="0" stop-color="#26765F"/><stop offset="1" stop-color="#0F4437"/></radialGradient>""");

// Under palms, with the light in the clearing.
Write("Garden", "#3C9A6A", "#1C6A4E", "#0A3330", string.Concat(
    from leaf in new (double X, double Y, double Size, double Turn)[]
    {
        (520, -20, 1, 60), (640, -60, .8, 88), (1080, -20, 1, 120), (950, -60, .8, 96), (510, 980, 1.1, -50), (640, 1010, .8, -84),
        (1090, 980, 1.1, -130), (970, 1010, .8, -98), (250, 0, 1.5, 60), (1350, 0, 1.5, 120), (200, 960, 1.6, -50), (1400, 960, 1.6, -130),
        (60, 460, 1.4, 0), (1540, 460, 1.4, 180),
    }
    select Palm(leaf.X, leaf.Y, leaf.Size, leaf.Turn)));

// Quiet water with the moon in it.
Write("Lagoon", "#2E9FB0", "#176A86", "#0A2F4A", string.Concat(
    from row in Enumerable.Range(0, 17)
    from wave in Enumerable.Range(0, 14)
    select $"""  <path d="M{wave * 124 - 40 + row % 2 * 62} {row * 60 + 20}q31 -22 62 0t62 0" fill="none" stroke="#BFF3F2" stroke-opacity="{.05 + row * .006:0.###}" stroke-width="4" stroke-linecap="round"/>""" + "\n"));

// The sky over a terrace.
Write("Stars", "#4A3F9A", "#29235F", "#0D0B26", Sky());

// The sea from the top of the lighthouse, with its beam and the lamps of the boats that are coming home.
Write("Harbour", "#3C6C9E", "#1B3A66", "#0A1630", """
      <path d="M800 425L-60 40V300ZM800 425L1660 560V820Z" fill="#FFCF5C" fill-opacity=".13"/><path d="M800 425L-60 110V230ZM800 425L1660 630V750Z" fill="#FFD978" fill-opacity=".14"/>

    """ + string.Concat(from row in Enumerable.Range(0, 12)
                        from wave in Enumerable.Range(0, 11)
                        select $"""  <path d="M{wave * 160 - 60 + row % 2 * 80} {row * 84 + 26}q40 -16 80 0" fill="none" stroke="#BFE0FF" stroke-opacity=".13" stroke-width="4" stroke-linecap="round"/>""" + "\n")
    + string.Concat(new (int X, int Y, double Size)[] { (590, 130, 1), (1010, 250, .8), (575, 700, .9), (1000, 850, 1.1), (250, 520, 1.3), (1370, 300, 1.2), (180, 860, 1), (1440, 900, 1.3) }
        .Select(boat => $"""
      <g transform="translate({boat.X} {boat.Y}) scale({boat.Size})"><ellipse cy="30" rx="30" ry="5" fill="#FFC96B" fill-opacity=".25"/><path d="M-34 8H34L24 24H-24Z" fill="#2A4C80"/><path d="M-4 4V-44L-30 4ZM2 4V-36L24 4Z" fill="#DCEBFF" fill-opacity=".55"/><circle cy="-50" r="14" fill="#FFC96B" fill-opacity=".25"/><circle cy="-50" r="5" fill="#FFE39A"/></g>

    """)));

void Write(string name, string light, string shade, string foot, string drawing = "", string defs = "")
{
    var picture = $"""
          <defs><radialGradient id="light" gradientUnits="userSpaceOnUse" cx="{Middle}" cy="425" r="700"><stop offset="0" stop-color="{light}"/><stop offset=".55" stop-color="{shade}"/><stop offset="1" stop-color="{foot}"/></radialGradient>{defs}</defs>
          <rect width="{Width}" height="{Height}" fill="url(#light)"/>
        {drawing}
        """.TrimEnd();
    File.WriteAllText($"Background{name}.svg", $"""
        <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 {Width} {Height}">
        {picture}
        </svg>

        """);
    Tile(name, picture);
}

// Players choose the background by this: a small table with it.
static void Tile(string name, string picture)
{
    const double Scale = 150.0 / 1180;
    File.WriteAllText($"Background{name}Tile.svg", $"""
        <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 150 100">
          <defs><clipPath id="table"><rect x="3" y="2" width="144" height="92" rx="16"/></clipPath></defs>
          <rect y="3" width="150" height="97" rx="19" fill="#3B2212"/>
          <rect width="150" height="96" rx="18" fill="#8A5A38"/>
          <g clip-path="url(#table)"><g transform="translate(75 46) scale({Scale:0.####}) translate(-{Middle} -460)">
        {picture}
          </g></g>
        </svg>

        """);
}

// In one colour, since a gradient as large as the table takes as long to draw again as the rest.
static string Woven(string thread, string pattern) => $"""  <path d="{pattern}" fill="{thread}" fill-opacity=".08"/>""";

static string Palm(double x, double y, double size, double turn) => $"""
      <g transform="translate({x} {y}) rotate({turn}) scale({size})" fill="#0C4A3C" fill-opacity=".75">{string.Concat(Enumerable.Range(1, 9).Select(leaf =>
        $"""<path d="M{leaf * 24} 0Q{leaf * 24 + 30} {-70 + leaf * 4} {leaf * 24 + 74} {-84 + leaf * 7}Q{leaf * 24 + 54} -30 {leaf * 24} 0ZM{leaf * 24} 0Q{leaf * 24 + 30} {70 - leaf * 4} {leaf * 24 + 74} {84 - leaf * 7}Q{leaf * 24 + 54} 30 {leaf * 24} 0Z"/>"""))}<path d="M0 -4Q140 -8 300 0Q140 8 0 4Z"/></g>

    """;

static string Sky()
{
    // The same stars every time.
    var random = new Random(7);
    var dust = string.Concat(Enumerable.Range(0, 150).Select(_ =>
        $"""  <circle cx="{random.Next(Width)}" cy="{random.Next(Height)}" r="{.8 + random.NextDouble() * 1.8:0.#}" fill="#FFFFFF" fill-opacity="{.2 + random.NextDouble() * .5:0.##}"/>""" + "\n"));
    (int X, int Y)[][] signs =
    [
        [(560, 120), (610, 90), (668, 112), (640, 176), (676, 226)], [(900, 110), (960, 70), (1020, 120), (980, 190), (900, 110)],
        [(570, 800), (592, 852), (670, 866), (736, 856)],
        [(930, 860), (1000, 800), (1040, 860)], [(120, 200), (220, 160), (300, 240), (260, 340), (160, 320), (120, 200)],
        [(1280, 220), (1360, 180), (1460, 240), (1500, 340)],
        [(140, 700), (240, 760), (340, 720), (400, 800)], [(1220, 720), (1300, 800), (1420, 760), (1380, 660), (1220, 720)],
    ];
    return dust + string.Concat(signs.Select(sign => $"""
          <path d="M{string.Join("L", sign.Select(star => $"{star.X} {star.Y}"))}" fill="none" stroke="#C9C2FF" stroke-opacity=".45" stroke-width="2.500"/>
          {string.Concat(sign.Select(star => $"""<circle cx="{star.X}" cy="{star.Y}" r="5" fill="#FFF1C9"/>"""))}

        """));
}
