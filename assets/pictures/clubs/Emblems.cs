// Draws what clubs carry: run "dotnet run Emblems.cs" in this folder. An emblem is a shape with a symbol on it, both in one of eight
// colours; clubs.json names them. Every file it writes is a plain picture that may be changed by hand instead.
using System.Globalization;

CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;

(string Name, Tones Tones)[] colours =
[
    ("ruby", new("#E8605F", "#C03A45", "#7B1F28")),
    ("coral", new("#FA9C62", "#DE7038", "#8F421B")),
    ("gold", new("#FFCB52", "#E59F24", "#93590A")),
    ("emerald", new("#43CB8A", "#1F9862", "#0D5B3B")),
    ("teal", new("#41C9CF", "#1C929E", "#0C5862")),
    ("sapphire", new("#639CF2", "#3C6DCB", "#214489")),
    ("amethyst", new("#B287F8", "#7F4CD8", "#4B2496")),
    ("slate", new("#8594B2", "#566585", "#2C3750")),
];

// Each is drawn around the middle of a square of 128. What lies on its lower or right half is in the shade.
(string Name, string Outline, string Shade)[] shapes =
[
    ("Shield", "M-46 -50H46Q52 -50 52 -44V-4C52 26 30 46 0 58C-30 46 -52 26 -52 -4V-44Q-52 -50 -46 -50Z", "M0 -64H64V64H0Z"),
    ("Crest",
        "M0 -58C14 -50 26 -50 44 -56Q46 -40 54 -30C46 -18 52 -2 52 4C50 34 26 46 0 58C-26 46 -50 34 -52 4C-52 -2 -46 -18 -54 -30Q-46 -40 -44 -56C-26 -50 -14 -50 0 -58Z",
        "M-64 2L0 -34L64 2V64H-64Z"),
    ("Round", "M0 -56A56 56 0 1 1 0 56A56 56 0 1 1 0 -56Z", string.Concat(Enumerable.Range(0, 8).Select(i => Ray(i * 45, 22.5)))),
    ("Rosette", Scallops(12, 50, 11), "M0 -34A34 34 0 1 1 0 34A34 34 0 1 1 0 -34Z"),
    ("Hexagon", "M-4 -57Q0 -59 4 -57L47 -32Q51 -30 51 -25V25Q51 30 47 32L4 57Q0 59 -4 57L-47 32Q-51 30 -51 25V-25Q-51 -30 -47 -32Z",
        "M0 0L64 -37V37L0 74L-64 37Z"),
    ("Lozenge", "M-5 -58Q0 -62 5 -58L58 -5Q62 0 58 5L5 58Q0 62 -5 58L-58 5Q-62 0 -58 -5Z", "M0 -64H64V0H0ZM-64 0H0V64H-64Z"),
    ("Banner", "M-44 -56H44Q50 -56 50 -50V50Q50 58 43 54L0 32L-43 54Q-50 58 -50 50V-50Q-50 -56 -44 -56Z",
        "M-64 -64H-17V64H-64ZM17 -64H64V64H17Z"),
    ("Arch", "M-46 58Q-52 58 -52 52V-10C-52 -38 -28 -58 0 -58C28 -58 52 -38 52 -10V52Q52 58 46 58Z", "M-64 6L0 42L64 6V64H-64Z"),
    ("Burst", Star(14, 59, 47), "M-64 64L64 -64V64Z"),
    ("Clover",
        "M0 -58C20 -58 34 -44 32 -32C44 -34 58 -20 58 0C58 20 44 34 32 32C34 44 20 58 0 58C-20 58 -34 44 -32 32C-44 34 -58 20 -58 0C-58 -20 -44 -34 -32 -32C-34 -44 -20 -58 0 -58Z", "M0 -40L40 0L0 40L-40 0Z"),
    ("Gem", "M-26 -54H26Q30 -54 33 -51L55 -24Q59 -19 55 -14L5 54Q0 60 -5 54L-55 -14Q-59 -19 -55 -24L-33 -51Q-30 -54 -26 -54Z",
        "M-64 -19H64V64H-64ZM-24 -19L0 -64L24 -19Z"),
    ("Card", "M-30 -58H30Q42 -58 42 -46V46Q42 58 30 58H-30Q-42 58 -42 46V-46Q-42 -58 -30 -58Z", "M-64 44L64 -44V64H-64Z"),
];

// In a square of 100 around the middle. Marks are holes through which one sees the emblem.
(string Name, string Body, string Marks)[] symbols =
[
    ("Spade",
        "M0 -44C26 -20 44 -4 44 14C44 28 34 36 23 36C14 36 7 31 3 25C4 34 8 42 15 46H-15C-8 42 -4 34 -3 25C-7 31 -14 36 -23 36C-34 36 -44 28 -44 14C-44 -4 -26 -20 0 -44Z", ""),
    ("Heart",
        "M0 42C-26 20 -44 4 -44 -16C-44 -33 -32 -42 -20 -42C-10 -42 -3 -36 0 -28C3 -36 10 -42 20 -42C32 -42 44 -33 44 -16C44 4 26 20 0 42Z",
        ""),
    ("Diamond", "M0 -46C7 -28 18 -12 36 0C18 12 7 28 0 46C-7 28 -18 12 -36 0C-18 -12 -7 -28 0 -46Z", ""),
    ("Club",
        "M0 -44C13 -44 23 -34 23 -22C23 -15 20 -9 15 -5C18 -7 22 -8 26 -8C38 -8 46 2 46 13C46 25 37 34 25 34C15 34 7 29 4 22C4 32 8 42 16 46H-16C-8 42 -4 32 -4 22C-7 29 -15 34 -25 34C-37 34 -46 25 -46 13C-46 2 -38 -8 -26 -8C-22 -8 -18 -7 -15 -5C-20 -9 -23 -15 -23 -22C-23 -34 -13 -44 0 -44Z", ""),
    ("Crown", "M-42 32V-16Q-42 -22 -37 -18L-19 -2L-4 -32Q0 -38 4 -32L19 -2L37 -18Q42 -22 42 -16V32Q42 38 36 38H-36Q-42 38 -42 32Z",
        "M-30 20H30V26H-30Z"),
    ("Star", "M0 -46L13 -17L44 -14L21 7L28 38L0 22L-28 38L-21 7L-44 -14L-13 -17Z", ""),
    ("Sun",
        "M0 -24A24 24 0 1 1 0 24A24 24 0 1 1 0 -24Z" + string.Concat(Enumerable.Range(0, 10).Select(i => Tooth(i * 36, 29, 46, 7))), ""),
    ("Moon", "M12 -44A45 45 0 1 0 44 20A36 36 0 0 1 12 -44Z", ""),
    ("Bolt", "M12 -46L-30 8H-5L-14 46L30 -12H5Z", ""),
    ("Flame",
        "M2 -46C8 -26 32 -14 32 14C32 34 17 46 0 46C-17 46 -32 34 -32 14C-32 0 -26 -8 -18 -16C-17 -8 -13 -3 -8 -2C-12 -18 -6 -36 2 -46Z",
        "M2 8C6 16 13 20 13 29C13 37 7 41 0 41C-7 41 -13 37 -13 29C-13 20 -3 17 2 8Z"),
    ("Cup",
        "M-36 -12H24V-8H30C42 -8 46 0 46 8C46 18 38 25 26 25H21C16 33 7 36 -6 36C-24 36 -36 28 -36 8ZM24 0V10Q24 14 23 17H27C34 17 38 13 38 8C38 3 35 0 30 0ZM-40 40H28Q28 46 20 46H-32Q-40 46 -40 40Z" +
        "M-22 -18C-30 -28 -14 -32 -22 -44C-10 -36 -24 -28 -14 -18ZM-2 -18C-10 -28 6 -32 -2 -44C10 -36 -4 -28 6 -18Z", ""),
    ("Owl", "M-32 -42L-15 -30C-6 -34 6 -34 15 -30L32 -42C36 -26 36 -10 33 8C30 32 16 46 0 46C-16 46 -30 32 -33 8C-36 -10 -36 -26 -32 -42Z",
        "M-14 -24A14 14 0 1 1 -14 4A14 14 0 1 1 -14 -24ZM14 -24A14 14 0 1 1 14 4A14 14 0 1 1 14 -24ZM-12 -16A6 6 0 1 1 -12 -4A6 6 0 1 1 -12 -16ZM12 -16A6 6 0 1 1 12 -4A6 6 0 1 1 12 -16Z" +
        "M-5 8H5L0 17ZM-16 20L-11 27L-6 20V24L-11 32L-16 24ZM6 20L11 27L16 20V24L11 32L6 24ZM-5 30L0 37L5 30V34L0 42L-5 34Z"),
    ("Cat", "M-38 -42L-15 -27C-5 -30 5 -30 15 -27L38 -42C42 -22 42 -6 37 10C31 30 16 40 0 40C-16 40 -31 30 -37 10C-42 -6 -42 -22 -38 -42Z",
        "M-16 -14C-11 -14 -9 -9 -9 -4C-9 1 -11 5 -16 5C-21 5 -23 1 -23 -4C-23 -9 -21 -14 -16 -14ZM16 -14C21 -14 23 -9 23 -4C23 1 21 5 16 5C11 5 9 1 9 -4C9 -9 11 -14 16 -14Z" +
        "M-6 11H6L0 18ZM-13 21Q-6 27 0 20Q6 27 13 21Q9 32 0 27Q-9 32 -13 21Z"),
    ("Key", "M0 -46A20 20 0 0 1 6 -7V16H18V26H6V32H14V42H6V46H-6V-7A20 20 0 0 1 0 -46Z", "M0 -36A10 10 0 1 1 0 -16A10 10 0 1 1 0 -36Z"),
    ("Anchor",
        "M0 -46A12 12 0 0 1 6 -23V-18H20V-8H6V33C18 31 26 23 28 13L20 17L33 -4L44 18L38 15C35 34 19 46 0 46C-19 46 -35 34 -38 15L-44 18L-33 -4L-20 17L-28 13C-26 23 -18 31 -6 33V-8H-20V-18H-6V-23A12 12 0 0 1 0 -46Z", "M0 -39A5 5 0 1 1 0 -29A5 5 0 1 1 0 -39Z"),
    ("Rose", string.Concat(Enumerable.Range(0, 5).Select(i => Petal(i * 72))), "M0 -11A11 11 0 1 1 0 11A11 11 0 1 1 0 -11Z"),
];

foreach (var (colour, tones) in colours)
{
    foreach (var (name, outline, shade) in shapes)
        Write($"Club{name}_{colour}", $"""
              <defs><clipPath id="field"><path d="{outline}" transform="scale(.86)"/></clipPath></defs>
              <g transform="translate(64 64)">
                <path d="{outline}" transform="translate(0 4)" fill="{tones.Foot}"/>
                <path d="{outline}" fill="#E8A42C"/>
                <path d="{outline}" transform="translate(0 -1.500) scale(.965)" fill="#FFE3A0"/>
                <path d="{outline}" transform="scale(.9)" fill="{tones.Foot}"/>
                <g clip-path="url(#field)"><path d="M-64 -64H64V64H-64Z" fill="{tones.Light}"/><path d="{shade}" fill="{tones.Shade}"/></g>
              </g>
            """);
    foreach (var (name, body, marks) in symbols)
        Write($"ClubSymbol{name}_{colour}", $"""
              <defs><clipPath id="low"><path d="M-64 2H64V64H-64Z"/></clipPath></defs>
              <g transform="translate(64 61) scale(.62)" fill-rule="evenodd">
                <path d="{body}{marks}" transform="translate(0 6)" fill="{tones.Foot}"/>
                <path d="{body}{marks}" fill="#FFFFFF"/>
                <path d="{body}{marks}" clip-path="url(#low)" fill="{Mix(tones.Light, 0.28)}"/>
              </g>
            """);
}

// For won seasons: the better the metal, the more of them.
Tones[] metals = [new("#E3A47A", "#B9714A", "#6E3B20"), new("#E6ECF6", "#AFBBD1", "#6B7894"), new("#FFD978", "#E8A42C", "#94590A"),
    new("#7FEFCB", "#2BB68B", "#0C6A50")];
for (var tier = 0; tier < metals.Length; tier++)
{
    var metal = metals[tier];
    var leaves = string.Concat(
        new[] { 1, -1 }.SelectMany(side => new[] { (20, 44, -60), (13, 33, -25), (13, 21, 5), (19, 11, 35) }.Select((leaf, i) =>
        $"""<path d="M0 -9C6 -5 6 4 0 9C-6 4 -6 -5 0 -9Z" transform="translate({(side > 0 ? leaf.Item1 : 64 - leaf.Item1) - side * 6} {leaf.Item2 + 3}) rotate({side * leaf.Item3})" fill="{(i % 2 == 0 ? metal.Light : metal.Shade)}"/>""")));
    File.WriteAllText($"ClubRank{tier + 1}.svg", $"""
        <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64">
          {leaves}
          <circle cx="32" cy="34" r="19" fill="{metal.Foot}"/>
          <circle cx="32" cy="31.500" r="19" fill="{metal.Shade}"/>
          <path d="M32 12.500A19 19 0 0 1 51 31.500H13A19 19 0 0 1 32 12.500Z" fill="{metal.Light}"/>
          <circle cx="32" cy="31.500" r="14" fill="{metal.Foot}"/>
        </svg>

        """);
}

File.WriteAllText("ClubTicket.svg", """
    <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 128 128">
      <g transform="rotate(-12 64 64)">
        <path d="M16 36H112Q120 36 120 44V56A12 12 0 0 0 120 80V92Q120 100 112 100H16Q8 100 8 92V80A12 12 0 0 0 8 56V44Q8 36 16 36Z" fill="#94590A"/>
        <path d="M16 31H112Q120 31 120 39V51A12 12 0 0 0 120 75V87Q120 95 112 95H16Q8 95 8 87V75A12 12 0 0 0 8 51V39Q8 31 16 31Z" fill="#FFD978"/>
        <path d="M120 75V87Q120 95 112 95H16Q8 95 8 87V75A12 12 0 0 0 20 63H108A12 12 0 0 0 120 75Z" fill="#E8A42C"/>
        <path d="M88 38V46M88 53V61M88 68V76M88 83V90" stroke="#94590A" stroke-width="4" stroke-linecap="round"/>
        <path d="M0 -44C13 -44 23 -34 23 -22C23 -15 20 -9 15 -5C18 -7 22 -8 26 -8C38 -8 46 2 46 13C46 25 37 34 25 34C15 34 7 29 4 22C4 32 8 42 16 46H-16C-8 42 -4 32 -4 22C-7 29 -15 34 -25 34C-37 34 -46 25 -46 13C-46 2 -38 -8 -26 -8C-22 -8 -18 -7 -15 -5C-20 -9 -23 -15 -23 -22C-23 -34 -13 -44 0 -44Z" transform="translate(52 63) scale(.48)" fill="#94590A"/>
      </g>
    </svg>

    """);

void Write(string name, string drawing) => File.WriteAllText(name + ".svg", $"""
    <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 128 128">
    {drawing}
    </svg>

    """);

static (double X, double Y) At(double degrees, double radius) =>
    (Math.Round(radius * Math.Sin(degrees * Math.PI / 180), 1), Math.Round(-radius * Math.Cos(degrees * Math.PI / 180), 1));

static string Ray(double degrees, double breadth)
{
    var (a, b) = (At(degrees, 80), At(degrees + breadth, 80));
    return $"M0 0L{a.X} {a.Y}L{b.X} {b.Y}Z";
}

static string Tooth(double degrees, double from, double to, double half)
{
    var (a, b, c) = (At(degrees - half * 1.6, from), At(degrees, to), At(degrees + half * 1.6, from));
    return $"M{a.X} {a.Y}L{b.X} {b.Y}L{c.X} {c.Y}Z";
}

static string Scallops(int count, double radius, double size)
{
    var start = At(0, radius);
    return $"M{start.X} {start.Y}"
        + string.Concat(Enumerable.Range(1, count).Select(i => At(i * 360.0 / count, radius))
            .Select(end => $"A{size + 3} {size + 3} 0 0 1 {end.X} {end.Y}")) + "Z";
}

static string Star(int points, double radius, double inner) => "M" + string.Join('L', Enumerable.Range(0, 2 * points).Select(i =>
{
    var (x, y) = At(i * 180.0 / points, i % 2 == 0 ? radius : inner);
    return $"{x} {y}";
})) + "Z";

static string Petal(double degrees)
{
    var (a, b, tip) = (At(degrees - 36, 17), At(degrees + 36, 17), At(degrees, 44));
    return $"M{a.X} {a.Y}C{At(degrees - 42, 50).X} {At(degrees - 42, 50).Y} {At(degrees - 14, 50).X} {At(degrees - 14, 50).Y} {tip.X} {tip.Y}" +
        $"C{At(degrees + 14, 50).X} {At(degrees + 14, 50).Y} {At(degrees + 42, 50).X} {At(degrees + 42, 50).Y} {b.X} {b.Y}L0 0Z";
}

// Mixes a colour with white.
static string Mix(string colour, double part) =>
    "#" + string.Concat(Enumerable.Range(0, 3)
        .Select(i => ((int)(255 - part * (255 - Convert.ToInt32(colour.Substring(1 + 2 * i, 2), 16)))).ToString("X2")));

record Tones(string Light, string Shade, string Foot);
