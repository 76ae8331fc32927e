// Draws the players' faces and their frames: run "dotnet run Avatars.cs" in this folder. Every file it writes is a plain picture that
// may be changed by hand instead.
using System.Globalization;

CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;

// Each colour has two tones; the second one lies in the shade.
Tones pale = new("#F9D9BC", "#E8B794"), fair = new("#F4CDA6", "#DFA97C"), tan = new("#DDA574", "#C08752"),
    brown = new("#A86E45", "#8A5533"), dark = new("#7A4B31", "#5F3823");
Tones black = new("#2F2A3D", "#1F1B2A"), chestnut = new("#6B3E26", "#4F2C1A"), blond = new("#E9B958", "#CC9637"),
    red = new("#C65A2C", "#A3441E"), grey = new("#C9CEDA", "#A5ACBD"), white = new("#F2F1EE", "#D3D4DA");
Tones ruby = new("#DE4257", "#B72A41"), sapphire = new("#4A6FD0", "#34519F"), emerald = new("#2F9A72", "#207555"),
    amethyst = new("#8E56BE", "#6E3D9C"), gold = new("#F2B33D", "#D08E1F"), slate = new("#3A4A6E", "#28365A"),
    ivory = new("#F6F1E4", "#D9D2C2"), teal = new("#2FA3B5", "#1E7C8D"), rose = new("#F08A9B", "#D4667A"),
    orange = new("#EE8B3C", "#CB6A1F");

// Hair, beards, hats and the like: what lies behind the head, and what lies on it.
Part parted = new("", """
        <path d="M38 56 C33 34 44 20 62 20 C80 20 87 35 82 56 C81 48 79 42 74 38 C65 43 54 42 47 37 C42 42 40 48 38 56Z" fill="hair"/>
        <path d="M47 37 C52 28 66 25 76 32 C68 27 56 27 47 37Z" fill="hair2"/>
    """);
Part quiff = new("", """
        <path d="M38 56 C35 44 37 36 42 32 C38 22 54 14 70 18 C82 20 87 34 82 56 C81 48 79 43 76 39 C66 40 54 38 45 40 C41 44 39 50 38 56Z" fill="hair"/>
        <path d="M45 40 C44 30 58 24 72 29 C62 28 52 31 50 39Z" fill="hair2"/>
    """);
Part cropped =
    new("",
        """<path d="M39 52 C37 33 46 24 60 24 C74 24 83 33 81 52 C79 43 76 38 72 36 C64 34 56 34 48 36 C44 38 41 43 39 52Z" fill="hair"/>""");
Part receding = new("", """
        <path d="M38 58 C34 46 37 36 43 32 C42 40 42 46 40 50Z" fill="hair"/>
        <path d="M82 58 C86 46 83 36 77 32 C78 40 78 46 80 50Z" fill="hair2"/>
    """);
Part curls = new("", """
        <path d="M38 54 C31 50 33 41 38 38 C36 29 44 24 50 26 C53 19 64 19 68 24 C76 21 84 28 82 36 C88 40 88 50 82 54 C82 47 79 42 74 40 C70 43 66 38 61 40 C56 43 52 38 47 40 C42 42 39 47 38 54Z" fill="hair"/>
        <g fill="hair2"><circle cx="48" cy="33" r="3.4"/><circle cx="60" cy="29" r="3.4"/><circle cx="72" cy="33" r="3.4"/></g>
    """);
Part turban = new("", """
        <path d="M36 45 C30 26 44 12 60 12 C76 12 90 26 84 45 C77 36 68 33 60 33 C52 33 43 36 36 45Z" fill="cloth"/>
        <path d="M36 45 C39 33 50 24 66 23 C54 27 46 34 43 39Z M84 45 C82 32 72 22 54 16 C72 17 86 30 84 45Z" fill="cloth2"/>
    """);
Part flatCap = new("""<path d="M39 42 C36 50 37 58 40 62 L80 62 C83 58 84 50 81 42Z" fill="hair"/>""", """
        <path d="M34 40 C32 24 46 16 62 17 C80 18 88 28 86 40 C70 34 50 34 34 40Z" fill="cloth"/>
        <path d="M34 40 C48 33 72 33 86 40 C91 42 90 46 85 45 C70 39 52 39 37 44 C33 45 31 42 34 40Z" fill="cloth2"/>
    """);
Part shortBeard =
    new("",
        """<path d="M40 58 C41 74 49 82 60 82 C71 82 79 74 80 58 C77 65 72 66 67 65 C63 63 57 63 53 65 C48 66 43 65 40 58Z" fill="hair" opacity=".85"/>""");
Part fullBeard = new("", """
        <path d="M39 56 C39 80 46 95 60 95 C74 95 81 80 81 56 C78 64 73 66 67 64 C63 62 57 62 53 64 C47 66 42 64 39 56Z" fill="hair"/>
        <path d="M60 95 C74 95 81 80 81 56 C79 73 71 86 60 95Z" fill="hair2"/>
    """);
Part moustache =
    new("", """<path d="M60 64 C55 61 48 64 46 69 C52 70 57 69 60 67 C63 69 68 70 74 69 C72 64 65 61 60 64Z" fill="hair2"/>""");
Part bob = new(
        """<path d="M60 18 C38 18 31 36 33 56 C34 68 33 74 36 80 L84 80 C87 74 86 68 87 56 C89 36 82 18 60 18Z" fill="hair2"/>""", """
        <path d="M60 18 C40 18 32 36 33 56 C34 68 33 74 36 80 C42 78 43 70 41 60 C40 52 42 45 46 40 C56 42 68 40 74 33 C76 42 80 48 79 60 C77 70 78 78 84 80 C87 74 86 68 87 56 C88 36 80 18 60 18Z" fill="hair"/>
    """);
Part longHair = new(
        """<path d="M60 17 C38 17 31 34 32 54 C33 76 26 92 24 104 L96 104 C94 92 87 76 88 54 C89 34 82 17 60 17Z" fill="hair2"/>""", """
        <path d="M60 17 C39 17 31 34 32 54 C33 72 30 84 26 96 C38 92 42 78 41 60 C41 48 48 38 60 32 C72 38 79 48 79 60 C78 78 82 92 94 96 C90 84 87 72 88 54 C89 34 81 17 60 17Z" fill="hair"/>
    """);
Part bun = new("""<circle cx="60" cy="15" r="11" fill="hair2"/>""", """
        <path d="M38 58 C33 36 42 22 60 22 C78 22 87 36 82 58 C81 46 74 37 60 36 C46 37 39 46 38 58Z" fill="hair"/>
        <path d="M49 16 C51 8 66 5 70 12 C64 8 54 9 49 16Z" fill="hair"/>
    """);
Part afro = new(
    """<circle cx="60" cy="44" r="35" fill="hair"/><path d="M60 79 C79 79 95 63 95 44 C95 32 89 22 80 16 C92 38 82 66 60 79Z" fill="hair2"/>""",
    """<path d="M37 56 C33 34 44 23 60 23 C76 23 87 34 83 56 C80 44 72 38 60 38 C48 38 40 44 37 56Z" fill="hair"/>""");
Part ponytail = new("""<path d="M78 26 C96 24 102 44 94 62 C92 70 94 76 98 80 C86 82 80 70 82 56 C83 44 82 36 74 32Z" fill="hair2"/>""", """
        <path d="M38 58 C33 36 42 20 60 20 C78 20 87 36 82 58 C81 48 78 42 73 37 C64 44 50 44 44 42 C40 46 39 52 38 58Z" fill="hair"/>
    """);
Part waves = new(
        """<path d="M60 18 C40 16 32 32 34 46 C30 54 34 62 38 66 L82 66 C86 62 90 54 86 46 C88 32 80 16 60 18Z" fill="hair2"/>""", """
        <path d="M40 64 C32 60 30 52 34 46 C31 36 38 24 48 23 C54 16 68 16 74 23 C84 25 89 36 86 46 C90 52 88 60 80 64 C82 54 80 46 75 42 C68 44 62 38 58 35 C54 41 49 43 45 43 C41 48 39 55 40 64Z" fill="hair"/>
    """);
Part braids = new("""
        <g fill="hair"><circle cx="33" cy="66" r="7"/><circle cx="31" cy="78" r="6.5"/><circle cx="31" cy="89" r="6"/></g>
        <g fill="hair2"><circle cx="87" cy="66" r="7"/><circle cx="89" cy="78" r="6.5"/><circle cx="89" cy="89" r="6"/></g>
        <g fill="cloth"><circle cx="31" cy="97" r="4"/><circle cx="89" cy="97" r="4"/></g>
    """, """
        <path d="M36 60 C30 36 42 20 60 20 C78 20 90 36 84 60 C82 48 74 38 60 33 C46 38 38 48 36 60Z" fill="hair"/>
        <path d="M59 20 L61 20 L60.6 34 L59.4 34Z" fill="skin2"/>
    """);
Part scarf = new(
        """<path d="M60 15 C37 15 30 36 32 56 C33 74 28 88 24 100 L96 100 C92 88 87 74 88 56 C90 36 83 15 60 15Z" fill="cloth2"/>""", """
        <path d="M60 15 C38 15 31 36 32 56 C33 74 40 90 60 96 C80 90 87 74 88 56 C89 36 82 15 60 15Z M60 29 C73 29 79 40 79 54 C79 69 71 79 60 79 C49 79 41 69 41 54 C41 40 47 29 60 29Z" fill="cloth" fill-rule="evenodd"/>
    """);
Part sunHat = new("", """
        <ellipse cx="60" cy="36" rx="44" ry="9" fill="#E6C27E"/>
        <path d="M38 35 C38 18 46 11 60 11 C74 11 82 18 82 35 C70 39 50 39 38 35Z" fill="#F4D9A0"/>
        <path d="M38 35 L38.4 28 C50 32 70 32 81.6 28 L82 35 C70 39 50 39 38 35Z" fill="cloth"/>
    """);
Part glasses = new("", """
        <g fill="#FFFFFF" fill-opacity=".14" stroke="#2A3045" stroke-width="2"><circle cx="51" cy="55" r="7.5"/><circle cx="69" cy="55" r="7.5"/></g>
        <path d="M58.5 54 Q60 52.5 61.5 54" fill="none" stroke="#2A3045" stroke-width="2"/>
    """);
Part earrings = new("", """<g fill="#FFD978"><circle cx="39.5" cy="64" r="3"/><circle cx="80.5" cy="64" r="3"/></g>""");
Part tie = new("", """<path d="M60 92 L66 96 L63 100 L66 120 L54 120 L57 100 L54 96Z" fill="#B72A41"/>""");

Face[] male =
[
    new(sapphire, fair, chestnut, ruby, [parted]),
    new(emerald, brown, black, gold, [curls, shortBeard]),
    new(gold, tan, black, slate, [quiff]),
    new(amethyst, pale, red, emerald, [parted, fullBeard]),
    new(ruby, fair, grey, ivory, [receding, moustache, tie]),
    new(teal, dark, black, orange, [cropped]),
    new(orange, pale, blond, teal, [quiff, glasses]),
    new(slate, brown, black, amethyst, [fullBeard, turban]),
    new(rose, tan, chestnut, sapphire, [shortBeard, flatCap]),
];
Face[] female =
[
    new(amethyst, fair, chestnut, emerald, [bob]),
    new(teal, pale, blond, ruby, [longHair]),
    new(ruby, brown, black, gold, [bun, earrings]),
    new(gold, dark, black, amethyst, [afro, earrings]),
    new(emerald, pale, red, ivory, [ponytail]),
    new(sapphire, fair, white, rose, [waves, glasses]),
    new(orange, tan, black, teal, [braids]),
    new(rose, tan, black, slate, [scarf]),
    new(slate, fair, chestnut, orange, [longHair, sunHat]),
];
for (var i = 0; i < 9; i++)
{
    File.WriteAllText($"Avatar_male_{i + 1:00}.svg", Draw(male[i]));
    File.WriteAllText($"Avatar_female_{i + 1:00}.svg", Draw(female[i]));
}

// The page who shows new players around, in the house's livery.
Part livery = new("", """
        <path d="M42 30 L43 17 C54 13 66 13 77 17 L78 30 C66 35 54 35 42 30Z" fill="cloth"/>
        <path d="M42 30 L42.4 25 C54 30 66 30 77.6 25 L78 30 C66 35 54 35 42 30Z" fill="#FFD978"/>
        <path d="M58 90 L62 90 L62 120 L58 120Z" fill="cloth2"/>
        <g fill="#FFD978"><circle cx="50" cy="100" r="2.6"/><circle cx="50" cy="111" r="2.6"/><circle cx="70" cy="100" r="2.6"/><circle cx="70" cy="111" r="2.6"/></g>
    """);
File.WriteAllText("AvatarBellhop.svg", Draw(new(emerald, fair, chestnut, ruby, [cropped, livery])));

// Nobody in particular: a golden figure with a spade for a heart.
File.WriteAllText("AvatarGold.svg", Round(slate, """
        <path d="M50 68 L50 92 C54 97 66 97 70 92 L70 68Z" fill="#C9801A"/>
        <path d="M8 126 C10 100 28 91 49 87 C53 94 67 94 71 87 C92 91 110 100 112 126Z" fill="#F2B33D"/>
        <path d="M71 87 C92 91 110 100 112 126 L84 126 C86 110 82 98 68 91Z" fill="#DB9422"/>
        <path d="M40 52 C40 35 48 26 60 26 C72 26 80 35 80 52 C80 69 71 81 60 81 C49 81 40 69 40 52Z" fill="#FFD978"/>
        <path d="M60 81 C71 81 80 69 80 52 C80 42 77 35 72 31 C77 50 72 70 60 81Z" fill="#F2B33D"/>
        <path d="M0 -50 C8 -34 40 -12 40 13 C40 27 31 34 21 34 C13 34 7 30 3 24 C4 34 8 42 14 46 L-14 46 C-8 42 -4 34 -3 24 C-7 30 -13 34 -21 34 C-31 34 -40 27 -40 13 C-40 -12 -8 -34 0 -50Z" transform="translate(60 109) scale(.18)" fill="#A8660B"/>
    """));

// Everybody has it from the start, so it is the plainest of all.
File.WriteAllText("AvatarFrame_Default.svg", Ring("#9FB1D1", "#5C6F95", "#2F3D5C", "", width: 4.5));
File.WriteAllText("AvatarFrame_Silver.svg", Ring("#F4F7FC", "#A9B4CB", "#5F6B85", Studs("#FFFFFF", 8)));
File.WriteAllText("AvatarFrame_Gold.svg", Ring("#FFE9A8", "#F2A52B", "#A8660B", Studs("#6A3FE0", 12)));

static string Draw(Face face) => Round(face.Background, $"""
    {string.Concat(face.Parts.Select(part => part.Behind))}
        <path d="M50 68 L50 92 C54 97 66 97 70 92 L70 68Z" fill="skin2"/>
        <path d="M8 126 C10 100 28 91 49 87 C53 94 67 94 71 87 C92 91 110 100 112 126Z" fill="cloth"/>
        <path d="M71 87 C92 91 110 100 112 126 L84 126 C86 110 82 98 68 91Z" fill="cloth2"/>
        <g fill="skin2"><circle cx="39.5" cy="56" r="5"/><circle cx="80.5" cy="56" r="5"/></g>
        <path d="M40 50 C40 34 48 26 60 26 C72 26 80 34 80 50 C80 68 71 80 60 80 C49 80 40 68 40 50Z" fill="skin"/>
        <g fill="#2A2230"><ellipse cx="51.5" cy="55" rx="2.3" ry="2.9"/><ellipse cx="68.5" cy="55" rx="2.3" ry="2.9"/></g>
        <path d="M47 49 Q51.5 46 56 48.6 M64 48.6 Q68.5 46 73 49" fill="none" stroke="hair2" stroke-width="2" stroke-linecap="round"/>
        <path d="M57.5 62.5 Q60 64.6 62.5 62.5 Q61 60 60 56 Q59 60 57.5 62.5Z" fill="skin2"/>
    {string.Concat(face.Parts.Select(part => part.Front))}
        <path d="M54 69.5 Q60 71.5 66 69.5 Q64 75 60 75 Q56 75 54 69.5Z" fill="#FFFFFF"/>

    """
    .Replace("\"hair\"", $"\"{face.Hair.Light}\"").Replace("\"hair2\"", $"\"{face.Hair.Shade}\"")
    .Replace("\"skin\"", $"\"{face.Skin.Light}\"").Replace("\"skin2\"", $"\"{face.Skin.Shade}\"")
    .Replace("\"cloth\"", $"\"{face.Cloth.Light}\"").Replace("\"cloth2\"", $"\"{face.Cloth.Shade}\""));

static string Round(Tones background, string drawing) => $"""
    <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 120 120">
      <defs>
        <linearGradient id="light" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="{background.Light}"/><stop offset="1" stop-color="{background.Shade}"/></linearGradient>
        <clipPath id="round"><circle cx="60" cy="60" r="60"/></clipPath>
      </defs>
      <g clip-path="url(#round)">
        <rect width="120" height="120" fill="url(#light)"/>
    {drawing}  </g>
    </svg>

    """;

// The face lies in the hole of the ring, six sevenths as wide as it.
static string Ring(string light, string middle, string foot, string studs, double width = 9) => $"""
    <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 140 140">
      <defs>
        <linearGradient id="metal" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="{light}"/><stop offset="1" stop-color="{middle}"/></linearGradient>
      </defs>
      <circle cx="70" cy="70" r="{60 + width / 2}" fill="none" stroke="{foot}" stroke-width="{width + 2}"/>
      <circle cx="70" cy="69.3" r="{59.7 + width / 2}" fill="none" stroke="url(#metal)" stroke-width="{width}"/>
    {studs}</svg>

    """;

static string Studs(string colour, int count) => string.Concat(Enumerable.Range(0, count).Select(number =>
{
    var (sin, cos) = Math.SinCos(2 * Math.PI * number / count);
    return $"  <circle cx=\"{70 + 64.2 * sin:0.#}\" cy=\"{69.3 - 64.2 * cos:0.#}\" r=\"3\" fill=\"{colour}\"/>\n";
}));

record Tones(string Light, string Shade);

record Part(string Behind, string Front);

record Face(Tones Background, Tones Skin, Tones Hair, Tones Cloth, Part[] Parts);
