// Draws the regulars of the card room who aren't people: run "dotnet run Animals.cs" in this folder. Every file it writes is a plain
// picture that may be changed by hand instead.
using System.Globalization;

CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;

const string BowTie =
    """<path d="M60 103L44 95V112ZM60 103L76 95V112Z" fill="tie"/><path d="M60 103L44 104V112ZM60 103L76 104V112Z" fill="tie2"/><rect x="55" y="98" width="10" height="10" rx="3" fill="tie2"/>""";

Write("Fox", "#2F9A8A", "#1C6C66", Body("#E9732E", "#C85A20", "#FFF6E8") + """
    <path d="M28 18Q44 20 52 36L34 58ZM92 18Q76 20 68 36L86 58Z" fill="#F0803A"/><path d="M33 26Q42 28 47 38L37 50ZM87 26Q78 28 73 38L83 50Z" fill="#4A2A2A"/>
    <path d="M60 30C84 30 94 46 90 62C86 78 72 90 60 94C48 90 34 78 30 62C26 46 36 30 60 30Z" fill="#F0803A"/><path d="M60 30C84 30 94 46 90 62C86 78 72 90 60 94Z" fill="#DD6A29"/>
    <path d="M30 60C40 56 52 62 54 74Q56 82 60 94C46 90 33 76 30 60ZM90 60C80 56 68 62 66 74Q64 82 60 94C74 90 87 76 90 60Z" fill="#FFF6E8"/>
    """ + Eyes(46, 74, 58) + """<path d="M53 82Q60 78 67 82Q64 90 60 91Q56 90 53 82Z" fill="#2A2230"/>""" + Tie("#7A3FC0", "#55268F"));

Write("Owl", "#4B5CA8", "#2E3A78", Body("#8A5B3C", "#6B4329", "#D9B48A") + """
    <path d="M30 26Q44 26 52 34H68Q76 26 90 26Q94 52 90 66C86 84 72 92 60 92C48 92 34 84 30 66Q26 52 30 26Z" fill="#A26D46"/><path d="M68 34Q76 26 90 26Q94 52 90 66C86 84 72 92 60 92V34Z" fill="#8A5B3C"/>
    <circle cx="45" cy="56" r="17" fill="#F3DDBB"/><circle cx="75" cy="56" r="17" fill="#F3DDBB"/><circle cx="45" cy="56" r="10" fill="#FFC53D"/><circle cx="75" cy="56" r="10" fill="#FFC53D"/>
    <circle cx="45" cy="56" r="5.500" fill="#2A2230"/><circle cx="75" cy="56" r="5.500" fill="#2A2230"/><circle cx="47" cy="54" r="1.800" fill="#FFFFFF"/><circle cx="77" cy="54" r="1.800" fill="#FFFFFF"/>
    <path d="M53 66Q60 60 67 66L60 79Z" fill="#F2A33A"/><circle cx="75" cy="56" r="17.500" fill="none" stroke="#FFD978" stroke-width="3"/><path d="M91 64Q97 84 90 104" fill="none" stroke="#FFD978" stroke-width="2"/>
    """ + Tie("#E5484D", "#B5303A"));

Write("Cat", "#E0708A", "#B4486A", Body("#2E3448", "#20253A", "#FFFFFF") + """
    <path d="M30 22Q46 26 54 38L32 60ZM90 22Q74 26 66 38L88 60Z" fill="#3A4158"/><path d="M35 30Q44 32 48 40L36 52ZM85 30Q76 32 72 40L84 52Z" fill="#E88BA0"/>
    <path d="M60 33C82 33 92 47 90 64C88 82 74 91 60 91C46 91 32 82 30 64C28 47 38 33 60 33Z" fill="#3A4158"/><path d="M60 33C82 33 92 47 90 64C88 82 74 91 60 91Z" fill="#2E3448"/>
    <ellipse cx="46" cy="60" rx="8" ry="9" fill="#B9E86B"/><ellipse cx="74" cy="60" rx="8" ry="9" fill="#B9E86B"/><ellipse cx="46" cy="60" rx="2.600" ry="7.500" fill="#1C2333"/><ellipse cx="74" cy="60" rx="2.600" ry="7.500" fill="#1C2333"/>
    <path d="M55 72H65L60 77Z" fill="#F08BA0"/><path d="M60 77Q56 84 50 81M60 77Q64 84 70 81M36 72L20 69M36 77L21 80M84 72L100 69M84 77L99 80" fill="none" stroke="#DDE3F2" stroke-width="1.800" stroke-linecap="round"/>
    <path d="M36 30H84V35H36Z" fill="#12182A"/><path d="M44 4H76L74 31H46Z" fill="#1C2438"/><path d="M60 4H76L74 31H60Z" fill="#12182A"/><path d="M45.500 23H74.500L74 30H46Z" fill="#E5484D"/>
    """ + Tie("#FFD978", "#E59A1F"));

Write("Panda", "#7BC47F", "#4A9460", Body("#2E3448", "#20253A", "#FFFFFF") + """
    <circle cx="35" cy="34" r="13" fill="#2E3448"/><circle cx="85" cy="34" r="13" fill="#20253A"/>
    <path d="M60 28C84 28 95 44 93 63C91 82 75 92 60 92C45 92 29 82 27 63C25 44 36 28 60 28Z" fill="#FFFDF6"/><path d="M60 28C84 28 95 44 93 63C91 82 75 92 60 92C78 84 86 52 60 28Z" fill="#E6E0D2"/>
    <ellipse cx="45" cy="60" rx="10" ry="12" transform="rotate(24 45 60)" fill="#2E3448"/><ellipse cx="75" cy="60" rx="10" ry="12" transform="rotate(-24 75 60)" fill="#2E3448"/>
    <circle cx="47" cy="59" r="4" fill="#FFFFFF"/><circle cx="73" cy="59" r="4" fill="#FFFFFF"/><circle cx="47.500" cy="59.500" r="2.200" fill="#1C2333"/><circle cx="72.500" cy="59.500" r="2.200" fill="#1C2333"/>
    <path d="M54 73Q60 70 66 73Q64 79 60 79Q56 79 54 73Z" fill="#2A2230"/><path d="M60 79Q57 86 51 83M60 79Q63 86 69 83" fill="none" stroke="#2A2230" stroke-width="2" stroke-linecap="round"/>
    """ + Tie("#2F9A72", "#207555"));

Write("Lion", "#F2B33D", "#C98420", Body("#D98F3A", "#B87228", "#F7DDA8") + $"""
    <g fill="#A3521F">{string.Concat(Enumerable.Range(0, 14).Select(lock_ => $"""<path d="M-11 -30Q0 -52 11 -30Z" transform="translate(60 60) rotate({lock_ * 360 / 14.0:0.#}) scale(1.02)"/>"""))}<circle cx="60" cy="60" r="37"/></g>
    <circle cx="37" cy="36" r="9" fill="#E8A850"/><circle cx="83" cy="36" r="9" fill="#D08E3A"/>
    <path d="M60 32C78 32 87 44 86 60C85 78 73 88 60 88C47 88 35 78 34 60C33 44 42 32 60 32Z" fill="#F2B860"/><path d="M60 32C78 32 87 44 86 60C85 78 73 88 60 88Z" fill="#E0A046"/>
    <ellipse cx="60" cy="76" rx="15" ry="11" fill="#FFF1D2"/>
    """ + Eyes(48, 72, 57) + """<path d="M52 67Q60 63 68 67Q65 74 60 75Q55 74 52 67Z" fill="#5A2A1A"/><path d="M60 75Q57 82 51 79M60 75Q63 82 69 79" fill="none" stroke="#5A2A1A" stroke-width="2" stroke-linecap="round"/>"""
    + """<path d="M41 24L38 6L50 14L60 2L70 14L82 6L79 24Q60 18 41 24Z" fill="#FFE08A"/><path d="M60 2L70 14L82 6L79 24Q70 21 60 21Z" fill="#F0B63F"/><circle cx="60" cy="15" r="3" fill="#E5484D"/>""");

Write("Rabbit", "#8FA8F0", "#5F78C8", Body("#C9B8A8", "#A8968A", "#FFFFFF") + """
    <path d="M40 44C28 26 30 2 38 2C48 2 54 24 53 40ZM80 44C92 26 90 2 82 2C72 2 66 24 67 40Z" fill="#E9DDD0"/><path d="M42 38C36 24 36 10 39 9C44 10 48 26 48 37ZM78 38C84 24 84 10 81 9C76 10 72 26 72 37Z" fill="#F3A6B4"/>
    <path d="M60 36C80 36 90 49 88 65C86 82 74 91 60 91C46 91 34 82 32 65C30 49 40 36 60 36Z" fill="#F4EBE0"/><path d="M60 36C80 36 90 49 88 65C86 82 74 91 60 91Z" fill="#E2D5C6"/>
    <circle cx="43" cy="73" r="6" fill="#F6B8C2" fill-opacity=".7"/><circle cx="77" cy="73" r="6" fill="#F6B8C2" fill-opacity=".7"/>
    """ + Eyes(47, 73, 61) + """<path d="M55 70H65L60 75Z" fill="#E26D88"/><path d="M60 75V79" stroke="#8A6A5A" stroke-width="2"/><path d="M55 79H65V86Q65 88 63 88H57Q55 88 55 86Z" fill="#FFFFFF"/><path d="M60 79V88" stroke="#C9B8A8" stroke-width="1.200"/>"""
    + Tie("#4A6FD0", "#34519F"));

Write("Penguin", "#9BDDF0", "#5BAFCB", """
    <path d="M10 128C10 96 34 84 60 84C86 84 110 96 110 128Z" fill="#25304C"/><path d="M36 128C36 102 46 92 60 92C74 92 84 102 84 128Z" fill="#FFFDF6"/>
    <path d="M60 20C84 20 94 40 92 60C90 82 76 94 60 94C44 94 30 82 28 60C26 40 36 20 60 20Z" fill="#33405F"/><path d="M60 20C84 20 94 40 92 60C90 82 76 94 60 94Z" fill="#25304C"/>
    <path d="M60 46C64 36 84 36 84 56C84 78 72 90 60 90C48 90 36 78 36 56C36 36 56 36 60 46Z" fill="#FFFDF6"/>
    <circle cx="40" cy="70" r="5" fill="#F6B8C2"/><circle cx="80" cy="70" r="5" fill="#F6B8C2"/>
    """ + Eyes(49, 71, 58) + """<path d="M50 67Q60 61 70 67Q66 77 60 77Q54 77 50 67Z" fill="#F2A33A"/><path d="M50 67Q60 71 70 67Q66 77 60 77Q54 77 50 67Z" fill="#D9822B"/>""" + Tie("#E5484D", "#B5303A"));

Write("Frog", "#C59BE8", "#8E5EC0", Body("#4FA95C", "#388645", "#CDEBA0") + """
    <circle cx="40" cy="36" r="15" fill="#63C070"/><circle cx="80" cy="36" r="15" fill="#4FA95C"/>
    <path d="M60 36C86 36 98 50 96 65C94 82 76 90 60 90C44 90 26 82 24 65C22 50 34 36 60 36Z" fill="#63C070"/><path d="M60 36C86 36 98 50 96 65C94 82 76 90 60 90Z" fill="#4FA95C"/>
    <circle cx="40" cy="35" r="10" fill="#FFFDF6"/><circle cx="80" cy="35" r="10" fill="#FFFDF6"/><circle cx="42" cy="36" r="5" fill="#1C2333"/><circle cx="78" cy="36" r="5" fill="#1C2333"/><circle cx="43.500" cy="34" r="1.700" fill="#FFFFFF"/><circle cx="79.500" cy="34" r="1.700" fill="#FFFFFF"/>
    <path d="M34 67Q60 84 86 67" fill="none" stroke="#1F5A33" stroke-width="3" stroke-linecap="round"/><circle cx="55" cy="58" r="1.600" fill="#1F5A33"/><circle cx="65" cy="58" r="1.600" fill="#1F5A33"/><circle cx="33" cy="72" r="5" fill="#F6A0A8" fill-opacity=".6"/><circle cx="87" cy="72" r="5" fill="#F6A0A8" fill-opacity=".6"/>
    """ + Tie("#F2B33D", "#D08E1F"));

static string Body(string light, string shade, string chest) => $"""
    <path d="M8 128C10 100 30 88 60 88C90 88 110 100 112 128Z" fill="{light}"/><path d="M60 88C90 88 110 100 112 128H60Z" fill="{shade}"/><path d="M42 92Q60 104 78 92L74 128H46Z" fill="{chest}"/>
    """;

static string Eyes(double left, double right, double y) => string.Concat(new[] { left, right }.Select(x =>
    $"""<ellipse cx="{x}" cy="{y}" rx="3.800" ry="4.800" fill="#2A2230"/><circle cx="{x + 1.3}" cy="{y - 1.6}" r="1.400" fill="#FFFFFF"/>"""));

static string Tie(string light, string shade) => BowTie.Replace("\"tie\"", $"\"{light}\"").Replace("\"tie2\"", $"\"{shade}\"");

static void Write(string name, string light, string shade, string drawing) =>
    File.WriteAllText($"Avatar_{name.ToLowerInvariant()}.svg", $"""
    <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 120 120">
      <defs>
        <linearGradient id="light" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="{light}"/><stop offset="1" stop-color="{shade}"/></linearGradient>
        <clipPath id="round"><circle cx="60" cy="60" r="60"/></clipPath>
      </defs>
      <g clip-path="url(#round)">
        <rect width="120" height="120" fill="url(#light)"/>
    {drawing}
      </g>
    </svg>

    """);
