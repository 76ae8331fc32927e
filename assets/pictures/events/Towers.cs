// Draws the towers of events, cut open so that one sees into their rooms: run "dotnet run Towers.cs" in this folder. Every file it writes
// is a plain picture that may be changed by hand instead.
using System.Globalization;
using System.Text.RegularExpressions;

CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;

const string
    Bleed = " data-bleed=\"2\"",
    Heart = "M24 43C10 33 4 25.500 4 16.500C4 9.500 9 5 14.500 5C18.500 5 22 7.500 24 11.500C26 7.500 29.500 5 33.500 5C39 5 44 9.500 44 16.500C44 25.500 38 33 24 43Z",
    Moon = "M60 10A40 40 0 1 0 86 62A32 32 0 1 1 60 10Z",
    Ticket = "M8 30Q8 22 16 22H80Q88 22 88 30V40Q80 41 80 48Q80 55 88 56V66Q88 74 80 74H16Q8 74 8 66V56Q16 55 16 48Q16 41 8 40Z";

Look[] looks =
[
    new("Lantern", new("#7385B4", "#536491", "#33406A"), new("#E2605C", "#B9434A", "#7B2632"), new("#FFCB78", "#C9773A", "#7A4122"),
        new("#24345C", "#18233F", "#101829")),
    new("Moon", new("#A59DE0", "#7C73BE", "#4D4589"), new("#FFD978", "#E09A2C", "#9A5F10"), new("#D9B8FF", "#8A5CE0", "#4A2B94"),
        new("#2B2560", "#1C1845", "#120F30")),
    new("Lighthouse", new("#F7EFDC", "#D9CCAE", "#8C7F66"), new("#E2605C", "#B9434A", "#7B2632"), new("#8FD6E8", "#3C8FB5", "#22557A"),
        new("#1F4560", "#163247", "#0E2230")),
];

foreach (var look in looks)
{
    Write($"Tower{look.Name}", "460 132", Room(look, 132, look.Dark, isLit: false), Bleed);
    Write($"Tower{look.Name}Lit", "460 132", Room(look, 132, look.Light, isLit: true), Bleed);
    Write($"Tower{look.Name}Top", "460 286",
        (look.IsLighthouse ? Lamp(look, isLit: false) : Roof(look)) + Shift(126, Room(look, 160, look.Dark, isLit: false)), Bleed);
    Write($"Tower{look.Name}TopLit", "460 286",
        (look.IsLighthouse ? Lamp(look, isLit: true) : "") + Shift(126, Room(look, 160, look.Light, isLit: true)), Bleed);
    Write($"Tower{look.Name}Sign", "96 96", look.IsLighthouse ? Picture("../albums/ItemLighthouse") : Sign(look));
}
// The tower stands in the middle of a wide country.
Write("TowerGround", "1600 222", $"""
      <defs><radialGradient id="light"><stop offset="0" stop-color="#FFE9A8" stop-opacity=".5"/><stop offset="1" stop-color="#FFE9A8" stop-opacity="0"/></radialGradient></defs>
      <g transform="translate(530 0)">
      <path d="M-530 60C-360 60 -150 60 0 30Q120 6 270 6Q420 6 540 30C690 60 900 60 1070 60V222H-530Z" fill="#1B4344"/>
      <path d="M-530 98C-360 98 -130 98 0 62Q130 26 270 26Q410 26 540 62C670 98 900 98 1070 98V222H-530Z" fill="#153437"/>
      <path d="M-530 166C-360 166 -130 166 0 128Q150 84 300 96Q430 104 540 150C610 179 830 166 1070 166V222H-530Z" fill="#10292E"/>
      <path d="M214 6H326Q336 60 372 104Q410 150 404 222H136Q130 150 168 104Q204 60 214 6Z" fill="#4A4668"/>
      <path d="M214 6H270V222H136Q130 150 168 104Q204 60 214 6Z" fill="#575379"/>
      <path d="M211 24H329M205 46H335M191 74H349M171 104H369M153 138H387M142 176H398" stroke="#0B1326" stroke-opacity=".3" stroke-width="3"/>
      <g fill="#1F5148"><circle cx="96" cy="22" r="19"/><circle cx="120" cy="28" r="14"/><circle cx="74" cy="30" r="13"/><circle cx="444" cy="22" r="19"/><circle cx="420" cy="28" r="14"/><circle cx="466" cy="30" r="13"/></g>
      <g fill="#2F7466"><circle cx="91" cy="16" r="10"/><circle cx="439" cy="16" r="10"/><circle cx="68" cy="26" r="6"/><circle cx="415" cy="24" r="7"/></g>
      <path d="M40 150Q38 138 34 132M40 150Q41 136 46 129M40 150Q46 141 54 139M492 128Q490 116 486 110M492 128Q493 114 498 107M492 128Q498 119 506 117M70 196Q68 186 64 181M70 196Q72 185 77 180M470 196Q468 186 464 181M470 196Q472 185 477 180" fill="none" stroke="#2F7466" stroke-width="3" stroke-linecap="round"/>
      {Lantern(116, 68)}{Lantern(424, 68)}
      </g>
    """);
// All three, for a poster.
Write("TowersBanner", "792 308", $"""
      <defs><linearGradient id="sky" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#1B2A57"/><stop offset="1" stop-color="#7C5A8C"/></linearGradient><clipPath id="edge"><rect width="792" height="308" rx="24"/></clipPath></defs>
      <g clip-path="url(#edge)"><rect width="792" height="308" fill="url(#sky)"/><path d="{Moon}" transform="translate(470 8) scale(.7)" fill="#FFE39A"/>
      <path d="M60 50h4v4h-4ZM210 30h3v3h-3ZM300 74h4v4h-4ZM620 40h4v4h-4ZM742 84h3v3h-3Z" fill="#FFFDF6"/>
      <path d="M0 262Q200 218 396 246Q600 274 792 230V308H0Z" fill="#153437"/>
      {Small(looks[0], 96, 66)}{Small(looks[1], 326, 42)}{Small(looks[2], 560, 66)}
      <path d="M0 288Q200 262 396 280Q600 298 792 272V308H0Z" fill="#1F5148"/></g>
    """);
Write("Heart", "48 48", $"""
      <path d="{Heart}" transform="translate(0 2)" fill="#8F1D21"/><path d="{Heart}" fill="#F0585F"/>
      <path d="M24 43C38 33 44 25.500 44 16.500C44 13 42.800 10.200 41 8.200C41 20 34 32 24 43Z" fill="#D5363B"/>
      <path d="M11 14Q12 10 16 9.500" fill="none" stroke="#FFFFFF" stroke-opacity=".65" stroke-width="3.500" stroke-linecap="round"/>
    """);
Write("TowerTicket", "96 96", $"""
      <g transform="rotate(-12 48 48)">
        <path d="{Ticket}" transform="translate(0 5)" fill="#43249B"/><path d="{Ticket}" fill="#9B7CF2"/>
        <path d="M88 30V40Q80 41 80 48Q80 55 88 56V66Q88 74 80 74H16Q12 74 10 72L84 23Q88 25 88 30Z" fill="#7650E2"/>
        <path d="M66 26V70" stroke="#FFFDF6" stroke-opacity=".7" stroke-width="2.500" stroke-dasharray="4 4"/>
        <rect x="22" y="30" width="36" height="36" rx="7" fill="#1B2148"/><path d="{Moon}" transform="translate(27 35) scale(.27)" fill="#FFE39A"/>
        <circle cx="73" cy="40" r="2.500" fill="#FFE39A"/><circle cx="76" cy="54" r="3.500" fill="#FFE39A"/>
      </g>
    """);

static void Write(string name, string size, string drawing, string root = "") => File.WriteAllText(name + ".svg", $"""
    <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 {size}"{root}>
    {drawing.Trim('\n')}
    </svg>

    """);

// A lantern on a post, with the light around it.
static string Lantern(int x, int y) => $"""
    <g transform="translate({x} {y})"><circle cy="14" r="52" fill="url(#light)"/><path d="M0 26V84" stroke="#0B1326" stroke-width="5" stroke-linecap="round"/><path d="M-11 4H11L8 26H-8Z" fill="#FFE9A8"/><path d="M0 4H11L8 26H0Z" fill="#FFD978"/><path d="M-14 5L0 -8L14 5Z" fill="#33406A"/><rect x="-9" y="25" width="18" height="4" rx="2" fill="#33406A"/></g>
    """.Trim();

// What another picture shows, to be put into this one.
static string Picture(string file) =>
    Regex.Match(File.ReadAllText(file + ".svg"), "<svg[^>]*>\n(.*)</svg>", RegexOptions.Singleline).Groups[1].Value.TrimEnd();

static string Shift(int y, string drawing) => $"""  <g transform="translate(0 {y})">{drawing}</g>""";

// A whole tower with four lit rooms. Colours are known by their names in the whole picture, so each tower has its own.
static string Small(Look look, int x, int y) => $"""
    <g transform="translate({x} {y}) scale(.3)">{(look.IsLighthouse ? Lamp(look, isLit: true) : Roof(look))}{string.Concat(Enumerable.Range(0, 4).Select(i => Shift(126 + i * 132, Room(look, 134, look.Light, isLit: true))))}</g>
    """.Trim().Replace("paperTrue", "paper" + look.Name);

// Two walls of stone, a wall papered in stripes between them, and the ceiling of the room below. All of it reaches a little under its
// neighbours, or the moon would shine through the joints.
static string Room(Look look, int height, Tones paper, bool isLit)
{
    var floor = height - 12;
    var stripes = string.Concat(Enumerable.Range(0, 14).Select(i => $"M{50 + i * 28} 0V{floor - 26}"));
    var stones = string.Concat(Enumerable.Range(0, height / 22).Select(i =>
        $"M0 {i * 22 + 21}H38M422 {i * 22 + 21}H460M{(i % 2 == 0 ? 14 : 25)} {i * 22}V{i * 22 + 21}M{(i % 2 == 0 ? 446 : 435)} {i * 22}V{i * 22 + 21}"));
    var bands = !look.IsLighthouse ? "" : "\n" + $"""
        <rect y="{floor - 66}" width="38" height="66" fill="{look.Roof.Light}"/><rect x="422" y="{floor - 66}" width="38" height="66" fill="{look.Roof.Shade}"/>
        """;
    var glow = !isLit ? "" : $"""
        <radialGradient id="glow" gradientUnits="userSpaceOnUse" cx="230" cy="24" r="210" gradientTransform="translate(0 0) scale(1 .8)"><stop offset="0" stop-color="#FFFFFF" stop-opacity=".6"/><stop offset=".35" stop-color="#FFF1C8" stop-opacity=".2"/><stop offset="1" stop-color="#FFF1C8" stop-opacity="0"/></radialGradient>
        """;
    return $"""
        <defs>
          <linearGradient id="paper{isLit}" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="{paper.Light}"/><stop offset="1" stop-color="{paper.Shade}"/></linearGradient>{glow}
        </defs>
        <rect x="30" width="400" height="{floor + 2}" fill="url(#paper{isLit})"/>
        <path d="{stripes}" stroke="#FFFFFF" stroke-opacity="{(isLit ? .12 : .035)}" stroke-width="10"/>
        <rect x="38" y="{floor - 26}" width="384" height="26" fill="{paper.Foot}"/><rect x="38" y="{floor - 26}" width="384" height="3" fill="{paper.Light}" fill-opacity=".5"/>
        {(isLit ? $"""<rect x="38" width="384" height="{floor}" fill="url(#glow)"/>""" : "")}
        <path d="M230 0V10" stroke="{paper.Foot}" stroke-width="3"/><path d="M216 20Q218 9 230 9Q242 9 244 20Z" fill="{(isLit ? "#FFF6DA" : paper.Foot)}"/>
        <rect width="38" height="{height}" fill="{look.Stone.Light}"/><rect x="422" width="38" height="{height}" fill="{look.Stone.Shade}"/>{bands}
        <path d="{stones}" stroke="{look.Stone.Foot}" stroke-opacity=".5" stroke-width="2"/>
        <rect x="38" width="9" height="{floor}" fill="#060A18" fill-opacity=".28"/><rect x="34" width="4" height="{height}" fill="#FFFFFF" fill-opacity=".14"/>
        <rect y="{floor}" width="460" height="14" fill="{look.Stone.Foot}"/><rect y="{floor}" width="460" height="4" fill="{look.Stone.Light}"/>
        """;
}

// Tiles, two small towers at the sides, and a flag.
static string Roof(Look look)
{
    var rows = string.Concat(Enumerable.Range(1, 4).Select(i => $"M{230 - i * 45} {30 + i * 20}H{230 + i * 45}"));
    return $"""
          <path d="M230 2V34" stroke="#C9D3EC" stroke-width="4" stroke-linecap="round"/><path d="M232 3Q250 -2 262 6Q274 12 288 7L282 17L288 26Q272 31 260 24Q248 18 232 22Z" fill="{look.Roof.Light}"/>
          <path d="M230 28L452 126H8Z" fill="{look.Roof.Light}"/><path d="M230 28L452 126H230Z" fill="{look.Roof.Shade}"/>
          <path d="{rows}" stroke="{look.Roof.Foot}" stroke-opacity=".4" stroke-width="3"/>
          <circle cx="230" cy="88" r="22" fill="{look.Roof.Foot}"/><circle cx="230" cy="88" r="17" fill="#FFE9A8"/><path d="M230 71V105M213 88H247" stroke="{look.Roof.Foot}" stroke-width="3.500"/>
          <rect y="118" width="460" height="12" rx="3" fill="{look.Stone.Foot}"/><rect y="118" width="460" height="5" rx="2" fill="{look.Stone.Light}"/>
        """;
}

// Instead of a roof: the lamp behind its panes, under a red dome. When it is lit it shines out over the sea.
static string Lamp(Look look, bool isLit)
{
    var beams = !isLit ? "" : """
          <defs><linearGradient id="left" x1="1" x2="0"><stop offset="0" stop-color="#FFE9A8" stop-opacity=".85"/><stop offset="1" stop-color="#FFE9A8" stop-opacity="0"/></linearGradient><linearGradient id="right"><stop offset="0" stop-color="#FFE9A8" stop-opacity=".85"/><stop offset="1" stop-color="#FFE9A8" stop-opacity="0"/></linearGradient></defs>
          <path d="M168 58L0 24V104L168 78Z" fill="url(#left)"/><path d="M292 58L460 24V104L292 78Z" fill="url(#right)"/>
        """ + "\n";
    return $"""
        {beams}  <path d="M230 2V16" stroke="#C9D3EC" stroke-width="4" stroke-linecap="round"/><circle cx="230" cy="4" r="4" fill="#C9D3EC"/>
          <path d="M152 46Q170 12 230 12Q290 12 308 46Z" fill="{look.Roof.Light}"/><path d="M230 12Q290 12 308 46H230Z" fill="{look.Roof.Shade}"/><rect x="146" y="42" width="168" height="8" rx="3" fill="{look.Roof.Foot}"/>
          <rect x="164" y="50" width="132" height="46" fill="{(isLit ? "#FFF3CF" : "#2C4A66")}"/><path d="M230 54Q246 64 246 73Q246 86 230 92Q214 86 214 73Q214 64 230 54Z" fill="{(isLit ? "#FFC53D" : "#5B7A94")}"/>
          <path d="M166 50V96M198 50V96M262 50V96M294 50V96" stroke="{look.Roof.Foot}" stroke-width="5"/>
          <path d="M112 74H348M116 74V98M150 74V98M310 74V98M344 74V98" fill="none" stroke="#313B5C" stroke-width="4" stroke-linecap="round"/>
          <path d="M104 96H356L404 120H56Z" fill="{look.Stone.Light}"/><path d="M230 96H356L404 120H230Z" fill="{look.Stone.Shade}"/><rect x="100" y="94" width="260" height="6" rx="2" fill="#313B5C"/>
          <rect y="118" width="460" height="12" rx="3" fill="{look.Stone.Foot}"/><rect y="118" width="460" height="5" rx="2" fill="{look.Stone.Light}"/>
        """;
}

// The whole tower, small, before the moon.
static string Sign(Look look) => $"""
      <circle cx="60" cy="38" r="30" fill="#FFE9A8"/><circle cx="50" cy="32" r="5" fill="#F0CE78"/><circle cx="72" cy="48" r="6" fill="#F0CE78"/>
      <path d="M28 40H62L66 92H24Z" fill="{look.Stone.Light}"/><path d="M45 40H62L66 92H45Z" fill="{look.Stone.Shade}"/>
      <path d="M45 8L70 42H20Z" fill="{look.Roof.Light}"/><path d="M45 8L70 42H45Z" fill="{look.Roof.Shade}"/>
      <path d="M35 54Q35 48 39.500 48Q44 48 44 54V62H35ZM49 54Q49 48 53.500 48Q58 48 58 54V62H49Z" fill="#FFD978"/><path d="M38 92V78Q38 70 45 70Q52 70 52 78V92Z" fill="#2A1B3D"/>
    """;

record Look(string Name, Tones Stone, Tones Roof, Tones Light, Tones Dark)
{
    public bool IsLighthouse => Name == "Lighthouse";
}

record Tones(string Light, string Shade, string Foot);
