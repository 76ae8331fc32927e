// Draws the families of things that a player can own or win: run "dotnet run Items.cs" in this folder. Every file it writes is a plain
// picture that may be changed by hand instead.
#:project ../../../src/Engine/Engine.csproj
using System.Globalization;
using System.Text.RegularExpressions;
using GinRummy.Engine;
using SkiaSharp;

CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;

const string
    Spade = "M0 -50C8 -34 40 -12 40 13C40 27 31 34 21 34C13 34 7 30 3 24C4 34 8 42 14 46L-14 46C-8 42 -4 34 -3 24C-7 30 -13 34 -21 34C-31 34 -40 27 -40 13C-40 -12 -8 -34 0 -50Z",
    Heart =
        "M0 42C-26 20 -44 4 -44 -16C-44 -33 -32 -42 -20 -42C-10 -42 -3 -36 0 -28C3 -36 10 -42 20 -42C32 -42 44 -33 44 -16C44 4 26 20 0 42Z",
    Diamond = "M0 -46C7 -28 18 -12 36 0C18 12 7 28 0 46C-7 28 -18 12 -36 0C-18 -12 -7 -28 0 -46Z",
    Club = "M0 -47C12 -47 21 -38 21 -26C21 -17 15 -10 7 -6L7 3C9 -6 17 -11 27 -11C39 -11 48 -2 48 10C48 22 39 31 27 31C17 31 9 26 5 18C5 32 9 41 16 46L-16 46C-9 41 -5 32 -5 18C-9 26 -17 31 -27 31C-39 31 -48 22 -48 10C-48 -2 -39 -11 -27 -11C-17 -11 -9 -6 -7 3L-7 -6C-15 -10 -21 -17 -21 -26C-21 -38 -12 -47 0 -47Z",
    Crown = "M-40 30V-14L-18 6L0 -32L18 6L40 -14V30Q40 36 34 36H-34Q-40 36 -40 30Z",
    Star = "M0 -46L13 -17L44 -14L21 7L28 38L0 22L-28 38L-21 7L-44 -14L-13 -17Z";

// Each colour in the light, in the shade, and for the dark edge below.
Tones steel = new("#DCE3F0", "#A9B5CC", "#6F7D99"), gold = new("#FFD978", "#E8A42C", "#A8660B");

Boxes();
CardBacks();
Boosters();
Rewards();
Packages();
Tickets();

void Write(string name, string box, string drawing, string root = "") => File.WriteAllText(name + ".svg", $"""
    <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 {box}"{root}>
    {drawing.Trim('\n')}
    </svg>

    """);

// What another picture shows, to be put into this one.
static string Picture(string file) =>
    Regex.Match(File.ReadAllText(file + ".svg"), "<svg[^>]*>\n(.*)</svg>", RegexOptions.Singleline).Groups[1].Value.TrimEnd();

static string Place(string drawing, double x, double y, double scale, double turn = 0) =>
    $"""  <g transform="translate({x} {y}) rotate({turn}) scale({scale})">{drawing}</g>""" + "\n";

// From a plain canvas bag to jade and gold: what is better has more metal on it.
void Boxes()
{
    const string Shadow = """<ellipse cx="64" cy="117" rx="62" ry="8" fill="#000000" fill-opacity=".25"/>""";
    (Tones Case, Tones Straps, Tones Metal)[] tiers =
    [
        (new("#E3D3B0", "#C6B185", "#8A764C"), new("#A9845A", "#866440", "#5D4328"), steel),
        (new("#C98548", "#A5652E", "#6B3D17"), new("#7D4A22", "#5F3616", "#3F220C"), steel),
        (new("#E2605C", "#BC3B40", "#7B1F28"), new("#8C2831", "#6D1B25", "#471019"), steel),
        (new("#5E97EE", "#3C6DCB", "#214489"), new("#2B529F", "#1F3E7E", "#142A58"), gold),
        (new("#AE80F5", "#7F4CD8", "#4B2496"), new("#5B2FB0", "#45218C", "#2E1363"), gold),
        (new("#4BDBAE", "#1FA880", "#0C6A50"), new("#FFD978", "#E8A42C", "#A8660B"), gold),
    ];
    for (var tier = 0; tier < tiers.Length; tier++)
    {
        var (body, straps, metal) = tiers[tier];
        string Corners(int left, int top, int right, int bottom, double size) => tier < 2 ? "" : string.Concat(
            new[] { (left, top, size, size), (right, top, -size, size), (left, bottom, size, -size), (right, bottom, -size, -size) }
                .Select(corner =>
            $"""<path d="M0 22V14Q0 0 14 0H22Q20 20 0 22Z" transform="translate({corner.Item1} {corner.Item2}) scale({corner.Item3} {corner.Item4})" fill="{(corner.Item4 > 0 ? metal.Light : metal.Shade)}"/>"""));
        string Studs(int[] columns, int[] rows) => tier < 4 ? "" : string.Concat(rows.SelectMany(y => columns.Select(x =>
            $"""<circle cx="{x}" cy="{y}" r="2.6" fill="{(tier == 5 ? "#FFF3CF" : metal.Light)}"/>""")));
        var seal = tier == 5
            ? """<path d="M59.500 57H68.500L74 63L64 75L54 63Z" fill="#17906C"/><path d="M59.500 57H68.500L74 63H54Z" fill="#7FEFCB"/>"""
            : Place($"""<path d="{Spade}" fill="{metal.Foot}"/>""", 64, 67.5, 0.15).Trim();
        var box = $"""
              {Shadow}
              <rect x="8" y="24" width="112" height="94" rx="14" fill="{body.Foot}"/>
              <rect x="8" y="20" width="112" height="92" rx="14" fill="{body.Shade}"/>
              <path d="M22 20H106Q120 20 120 34V62H8V34Q8 20 22 20Z" fill="{body.Light}"/>
              <path d="M8 62H120V66H8Z" fill="{body.Foot}"/>
            """;
        var belts = string.Concat(new[] { 27, 89 }.Select(x => $"""
              <path d="M{x} 20H{x + 12}V62H{x}Z" fill="{straps.Light}"/><path d="M{x} 62H{x + 12}V112H{x}Z" fill="{straps.Shade}"/>

            """));
        var latch = $"""
              <rect x="50" y="54" width="28" height="29" rx="7" fill="{metal.Foot}"/>
              <rect x="50" y="52" width="28" height="28" rx="7" fill="{metal.Light}"/>
              <path d="M50 66H78V73Q78 80 71 80H57Q50 80 50 73Z" fill="{metal.Shade}"/>
              {seal}
            """;
        Write($"RewardTier{tier:00}_Medium", "128 128", $"{box}\n  {Corners(8, 20, 120, 112, 1)}\n{belts}  {Studs([33, 95], [27, 45, 88, 104])}\n{latch}");
        // Open, with the light of what is in it.
        Write($"RewardTier{tier:00}_Open", "128 128", $"""
              <defs><radialGradient id="light" cx=".5" cy="1" r=".9"><stop offset="0" stop-color="#FFF6DA"/><stop offset=".45" stop-color="#FFD978"/><stop offset="1" stop-color="#FFD978" stop-opacity="0"/></radialGradient></defs>
              {Shadow}
              <rect x="10" y="6" width="108" height="66" rx="13" fill="{body.Foot}"/>
              <rect x="10" y="3" width="108" height="66" rx="13" fill="{body.Light}"/>
              <rect x="17" y="10" width="94" height="58" rx="8" fill="{straps.Foot}"/>
              <path d="M25 10H103Q111 10 111 18V22H17V18Q17 10 25 10Z" fill="#000000" fill-opacity=".25"/>
              <rect x="17" y="10" width="94" height="58" rx="8" fill="url(#light)"/>
              <path d="M8 64H120V104Q120 118 106 118H22Q8 118 8 104Z" fill="{body.Foot}"/>
              <path d="M8 62H120V98Q120 112 106 112H22Q8 112 8 98Z" fill="{body.Shade}"/>
              <path d="M8 62H120V68H8Z" fill="{body.Light}"/>
              {(tier < 2 ? "" : string.Concat(new[] { (8, 1), (120, -1) }.Select(corner =>
                $"""<path d="M0 22V14Q0 0 14 0H22Q20 20 0 22Z" transform="translate({corner.Item1} 112) scale({corner.Item2} -1)" fill="{metal.Shade}"/>""")))}
              <path d="M27 62H39V112H27ZM89 62H101V112H89Z" fill="{straps.Shade}"/><path d="M27 62H39V68H27ZM89 62H101V68H89Z" fill="{straps.Light}"/>
              <path d="M52 68H76V80Q76 86 70 86H58Q52 86 52 80Z" fill="{metal.Foot}"/><path d="M52 68H76V78Q76 84 70 84H58Q52 84 52 78Z" fill="{metal.Shade}"/>
            """);
        // Small ones stand among letters: bolder, and without what nobody would see. Not everybody can tell them apart by their colours.
        Write($"RewardTier{tier:00}_Small", "48 48", $"""
              <rect x="2" y="9" width="44" height="35" rx="7" fill="{body.Foot}"/>
              <rect x="2" y="6" width="44" height="35" rx="7" fill="{body.Shade}"/>
              <path d="M9 6H39Q46 6 46 13V22H2V13Q2 6 9 6Z" fill="{body.Light}"/><path d="M2 22H46V24H2Z" fill="{body.Foot}"/>
              <path d="M9 6H14V41H9ZM34 6H39V41H34Z" fill="{straps.Shade}"/>{Corners(2, 6, 46, 41, 0.5)}{Studs([12, 36], [20, 28])}
              <rect x="18" y="17" width="12" height="12" rx="3" fill="{metal.Light}"/>
              <path d="M18 23H30V26Q30 29 27 29H21Q18 29 18 26Z" fill="{metal.Shade}"/>
            """);
    }
}

// One frame, one light, a seal of its own for each.
void CardBacks()
{
    (string Name, Tones Ground, string Seal, string Pattern)[] backs =
    [
        ("Ruby", new("#C2455A", "#962B41", "#6C1C2F"), Spade, "M0 -5L5.600 0L0 5L-5.600 0Z"),
        ("Sapphire", new("#4E7FDB", "#2F56AC", "#1F3C80"), Diamond, "M-7.300 2.500L0 -4.500L7.300 2.500V5L0 -2L-7.300 5Z"),
        ("Emerald", new("#2FA87C", "#187A58", "#0E573E"), Club,
            "M0 -4.500A4.500 4.500 0 1 1 0 4.500A4.500 4.500 0 1 1 0 -4.500M0 -2A2 2 0 1 0 0 2A2 2 0 1 0 0 -2Z"),
        ("Amethyst", new("#9A66DA", "#6B3BB0", "#4A2484"), Heart, "M0 -5.500Q1 -1 5.500 0Q1 1 0 5.500Q-1 1 -5.500 0Q-1 -1 0 -5.500Z"),
        ("Onyx", new("#46506B", "#2A3247", "#181E2E"), Crown, "M-1.200 -5H1.200V-1.200H5V1.200H1.200V5H-1.200V1.200H-5V-1.200H-1.200Z"),
        ("Gold", new("#EDB94C", "#C98A1E", "#925C0A"), Star,
            "M0 -5.500L1.500 -1.800L5.500 -1.700L2.300 .700L3.400 4.500L0 2.200L-3.400 4.500L-2.300 .700L-5.500 -1.700L-1.500 -1.800Z"),
    ];
    foreach (var (name, ground, seal, pattern) in backs)
    {
        Write("Cardback" + name, "96 140", Back(ground, seal, pattern), " data-bleed=\"10\"");
        Write($"Cardback{name}Counter", "56 30", $"""
              <rect width="56" height="30" rx="15" fill="{ground.Foot}"/>
              <rect x="1" y="1" width="54" height="28" rx="14" fill="none" stroke="{gold.Light}" stroke-opacity=".7" stroke-width="1.600"/>
            """);
    }
    // The ruby back is that of the cards on the table.
    File.Copy("CardbackRuby.svg", "../../cards/card-back.svg", overwrite: true);

    var ruby = backs[0].Ground;
    Write("IconCardback", "48 48",
        Place(Small(ruby, $"""<path d="{Spade}" transform="translate(15 21) scale(.19)" fill="{gold.Light}"/>"""), 9, 3, 1));
    Write("IconCardbackRandom", "96 96",
        Place(Small(backs[1].Ground, ""), 8, 22, 1.7, -13) + Place(Small(backs[3].Ground, ""), 47, 9, 1.7, 13)
            + Place(Small(ruby, Question()), 22, 9, 1.85));
}

string Back(Tones ground, string seal, string pattern)
{
    var pips = from row in Enumerable.Range(0, 10)
               from column in Enumerable.Range(0, 6 + row % 2)
               select $"M{(row % 2 == 0 ? 13 : 6) + column * 14} {7 + row * 14}";
    return $"""
          <defs>
            <filter id="shadow" x="-20%" y="-20%" width="140%" height="140%"><feGaussianBlur stdDeviation="2.6"/></filter>
            <clipPath id="inside"><rect x="6" y="6" width="84" height="128" rx="6"/></clipPath>
          </defs>
          <rect y="2.500" width="96" height="140" rx="10" fill="#04140F" opacity=".42" filter="url(#shadow)"/>
          <rect width="96" height="140" rx="10" fill="#D9D2C2"/>
          <rect x=".600" y=".600" width="94.800" height="138.800" rx="9.400" fill="#FFFDF6"/>
          <g clip-path="url(#inside)">
            <rect x="6" y="6" width="84" height="128" fill="{ground.Light}"/>
            <path d="M90 6V134H6Z" fill="{ground.Shade}"/>
            <g fill="#FFFFFF" fill-opacity=".15">{string.Concat(pips.Select(pip => $"""<path d="{pattern}" transform="translate({pip[1..]})"/>"""))}</g>
          </g>
          <rect x="9.500" y="9.500" width="77" height="121" rx="3.500" fill="none" stroke="{gold.Light}" stroke-opacity=".75" stroke-width="1.200"/>
          <path d="M48 36L73 70L48 104L23 70Z" fill="{ground.Foot}" stroke="{gold.Light}" stroke-width="1.600" stroke-linejoin="round"/>
          <circle cx="48" cy="70" r="18" fill="{ground.Shade}" stroke="{gold.Shade}" stroke-width="2.400"/>
          <path d="{seal}" transform="translate(48 70) scale(.25)" fill="{gold.Light}"/>
        """;
}

// A card of 30×42 that is still one when it is as small as a letter.
static string Small(Tones ground, string seal) => $"""
    <rect y="1.500" width="30" height="42" rx="4.500" fill="#B9AF9A"/><rect width="30" height="42" rx="4.500" fill="#FFFDF6"/><rect x="2.500" y="2.500" width="25" height="37" rx="2.500" fill="{ground.Shade}"/><path d="M5 2.500H25Q27.500 2.500 27.500 5L2.500 37V5Q2.500 2.500 5 2.500Z" fill="{ground.Light}"/>{seal}
    """;

string Question()
{
    using var font = new SKFont(Fonts.Inter(800), 26);
    using var letter = font.GetTextPath("?", new SKPoint(0, 0));
    var bounds = letter.TightBounds;
    return $"""<path d="{Short(letter)}" transform="translate({15 - bounds.MidX:0.##} {21 - bounds.MidY:0.##})" fill="{gold.Light}"/>""";
}

static string Short(SKPath path) =>
    Regex.Replace(path.ToSvgPathData(), @"-?\d+\.\d+", number => Math.Round(double.Parse(number.Value), 2).ToString());

// Tokens that point upwards.
void Boosters()
{
    var purple = new Tones("#A98BFA", "#7C55EA", "#43249B");
    var star =
        """<path d="M48 18L55.500 35L74 36.800L60 49L64.200 67L48 57.500L31.800 67L36 49L22 36.800L40.500 35Z" fill="#8FDDFF" stroke="#8FDDFF" stroke-width="4" stroke-linejoin="round"/><path d="M48 18L55.500 35L74 36.800L60 49L64.200 67L48 57.500Z" fill="#3FAEEF" stroke="#3FAEEF" stroke-width="4" stroke-linejoin="round"/>""";
    var cup = Place(Picture("../IconTrophySmall"), 21, 17, 0.56);
    var arrows =
        """<path d="M28 47L48 27L68 47M28 68L48 48L68 68" fill="none" stroke="#FFFDF6" stroke-width="10" stroke-linecap="round" stroke-linejoin="round"/>""";
    Write("BoosterXp", "96 96", Token(purple, star));
    Write("BoosterTrophy", "96 96", Token(purple, cup));
    Write("Vip", "96 96",
        Token(gold,
            $"""<path d="{Crown}" transform="translate(48 49) scale(.62)" fill="#FFFDF6" stroke="#FFFDF6" stroke-width="8" stroke-linejoin="round"/><path d="M24 62H72V66Q72 70 68 70H28Q24 70 24 66Z" fill="#F6E7C0"/>"""));
    // The same boosters with a clock, for those that last an hour.
    var clock = Place(Picture("../Clock"), 56, 54, .84);
    Write("BoosterXpHour", "96 96", Token(purple, star) + "\n" + clock);
    Write("BoosterTrophyHour", "96 96", Token(purple, cup) + "\n" + clock);
    Write("BoosterXpIcon", "96 96", Token(purple, star));
    Write("BoosterTrophyIcon", "96 96", Token(purple, cup));
    Write("BoostersGenericSmall", "96 96", Token(purple, arrows));
}

string Token(Tones tones, string sign) => $"""
      <path d="M42 10Q48 7 54 10L82 25Q88 29 88 35V66Q88 72 82 76L54 91Q48 94 42 91L14 76Q8 72 8 66V35Q8 29 14 25Z" fill="{tones.Foot}"/>
      <path d="M42 4Q48 1 54 4L82 19Q88 23 88 29V60Q88 66 82 70L54 85Q48 88 42 85L14 70Q8 66 8 60V29Q8 23 14 19Z" fill="{tones.Shade}"/>
      <path d="M42 4Q48 1 54 4L82 19Q88 23 88 29V44H8V29Q8 23 14 19Z" fill="{tones.Light}"/>
      {sign}
    """;

// Tickets, each in the colour of its table's felt.
void Tickets()
{
    foreach (var (table, tones) in new[] { (3, new Tones("#34AEB8", "#1A7F8C", "#0A404B")), (4, new Tones("#3D9ACB", "#1F6C9A", "#0A3550")),
        (5, new Tones("#B07FD0", "#7A479E", "#3A1B52")) })
    {
        const string Shape =
            "M8 30Q8 22 16 22H80Q88 22 88 30V40Q80 41 80 48Q80 55 88 56V66Q88 74 80 74H16Q8 74 8 66V56Q16 55 16 48Q16 41 8 40Z";
        Write($"Ticket{table}", "96 96", $"""
              <g transform="rotate(-12 48 48)">
                <path d="{Shape}" transform="translate(0 5)" fill="{tones.Foot}"/>
                <path d="{Shape}" fill="{tones.Light}"/>
                <path d="M88 30V40Q80 41 80 48Q80 55 88 56V66Q88 74 80 74H16Q12 74 10 72L84 23Q88 25 88 30Z" fill="{tones.Shade}"/>
                <path d="M66 26V70" stroke="#FFFDF6" stroke-opacity=".7" stroke-width="2.500" stroke-dasharray="4 4"/>
                <rect x="22" y="30" width="36" height="36" rx="7" fill="#FFFDF6"/><path d="{Spade}" transform="translate(40 47.500) scale(.3)" fill="{tones.Shade}"/>
                <path d="{Star}" transform="translate(73 48) scale(.11)" fill="#FFE39A"/>
              </g>
            """);
    }
}

void Rewards()
{
    string chip = Picture("../ChipsSingle"), gem = Picture("../GemsSingle"), booster = Picture("BoostersGenericSmall");
    var backs = new[] { "Sapphire", "Amethyst", "Ruby" }.Select(name => Picture("Cardback" + name)).ToArray();
    const string Ground = """  <ellipse cx="96" cy="172" rx="76" ry="10" fill="#000000" fill-opacity=".25"/>""" + "\n";
    Write("Reward_Chips", "192 192", Ground + Place(chip, 12, 82, .9) + Place(chip, 94, 82, .9) + Place(chip, 46, 34, 1.06));
    Write("Reward_Gems", "192 192", Ground + Place(gem, 2, 48, .84, -16) + Place(gem, 110, 26, .84, 16) + Place(gem, 36, 58, 1.25));
    Write("Reward_Boosters", "192 192",
        Ground + Place(booster, 4, 46, .86, -10) + Place(booster, 106, 34, .86, 10) + Place(booster, 38, 56, 1.2));
    Write("Reward_Cards", "192 192", Ground + Fan(0.92));
    Write("Reward_Bundle", "192 192", Ground + Fan(0.86) + Place(gem, 0, 86, .88, -8) + Place(chip, 104, 90, .86));

    // Each card brings its own shadow and frame, which need names of their own.
    string Fan(double scale) => string.Concat(backs.Select((back, i) =>
        $"""  <g transform="translate(96 {150 - 150 * (1 - scale) / 2}) rotate({(i - 1) * 16}) translate({-48 * scale} {-140 * scale}) scale({scale})">{Regex.Replace(back, "(#|id=\")(shadow|inside)", $"$1$2{i}")}</g>""" + "\n"));
}

// What the shop sells by the heap: the more it costs, the more there is to see.
void Packages()
{
    const string Shadow = """  <ellipse cx="96" cy="168" rx="84" ry="13" fill="#000000" fill-opacity=".25"/>""" + "\n";
    (int X, int Y, int Count)[][] stacks =
    [
        [(96, 138, 3)],
        [(62, 138, 5), (132, 152, 3)],
        [(98, 124, 7), (48, 146, 4), (144, 150, 5)],
        [(62, 126, 9), (122, 122, 11), (36, 150, 4), (90, 156, 6), (148, 150, 5)],
        [(44, 122, 11), (96, 116, 14), (148, 122, 12), (30, 150, 5), (74, 154, 8), (122, 156, 6), (162, 150, 4)],
        [(44, 116, 14), (96, 108, 16), (148, 116, 15), (28, 140, 9), (70, 142, 12), (120, 144, 13), (164, 140, 8), (46, 160, 5),
            (96, 164, 7), (146, 160, 4)],
    ];
    for (var i = 0; i < stacks.Length; i++)
        Write($"ShopChips{i + 1}", "192 192", Shadow
            + string.Concat(stacks[i].Select(stack => Stack(stack.X, stack.Y, stack.Count, new[] { 1.6, 1.25, 1, 0.76, 0.64, 0.62 }[i]))));

    var gem = Picture("../GemsSingle");
    (int X, int Y, double Scale, int Turn)[][] heaps =
    [
        [(96, 104, 1.6, 0)],
        [(50, 118, .95, -18), (144, 122, .86, 16), (98, 92, 1.2, 4)],
        [(46, 84, .74, -24), (146, 84, .74, 22), (96, 62, .96, 0), (56, 130, .92, -10), (134, 132, .92, 14)],
        [(62, 76, .62, -20), (128, 78, .6, 24), (96, 58, .76, 0), (36, 118, .66, -28), (154, 120, .66, 26), (94, 108, .9, 6),
            (62, 148, .7, -12), (128, 150, .72, 12)],
    ];
    for (var i = 0; i < heaps.Length; i++) Write($"ShopGems{i + 1}", "192 192", Shadow + Heap(heaps[i], gem));
    foreach (var booster in new[] { "Xp", "Trophy" })
        for (var i = 1; i < heaps.Length; i++)
            Write($"Shop{booster}Boosts{i}", "192 192", Shadow + Heap(heaps[i], Picture("Booster" + booster)));
    (int, int, double, int)[] full =
        [(52, 62, .56, -28), (138, 62, .56, 28), (96, 42, .7, 0), (72, 60, .62, -12), (120, 60, .62, 14), (40, 86, .56, -34),
            (152, 86, .56, 30), (96, 78, .8, 4), (68, 88, .6, -16), (126, 88, .6, 18)];
    Write("ShopGems5", "192 192", Shadow + Heap(full, gem) + Bowl());
    Write("ShopGems6", "192 192", Shadow + Lid() + Heap(full, gem) + Chest());

    string Show(string file, double x, double y, double scale, int turn = 0) =>
        Place(Regex.Replace(Picture(file), "(#|id=\")(shadow|inside|e\\d+)", $"$1$2{file}"), x, y, scale, turn);
    Write("OfferStarter", "192 192", Show("CardbackGold", 76, 0, 1.1, 12) + Show("ShopChips3", 2, 70, .62) + Show("ShopGems3", 76, 88, .54));
    Write("OfferWeekend", "192 192", Show("ShopChips5", 2, 4, .66) + Show("BoosterXp", 122, 14, .62, 10) + Show("ShopGems6", 40, 56, .72)
        + Show("BoosterTrophy", 4, 116, .62, -8));
    Write("OfferBoost", "192 192", Show("ShopChips3", 48, 8, .62) + Show("BoosterTrophy", 4, 76, 1, -8) + Show("BoosterXp", 92, 68, 1, 8));

    Write("OfferGemWeek", "192 192", Week("#7F4CD8", "#AE80F5") + Show("ShopGems3", 66, 64, .68));
    Write("OfferChipWeek", "192 192", Week("#BC3B40", "#E2605C") + Show("ShopChips3", 60, 62, .7));

    // A calendar with a ticked day.
    static string Week(string shade, string light) => $"""
          <rect x="10" y="18" width="124" height="124" rx="16" fill="#B9AF9A"/><rect x="10" y="14" width="124" height="122" rx="16" fill="#FFFDF6"/>
          <path d="M26 14H118Q134 14 134 30V46H10V30Q10 14 26 14Z" fill="{light}"/><path d="M134 30V46H10Z" fill="{shade}"/>
          <path d="M38 6V26M106 6V26" stroke="#6F7D99" stroke-width="8" stroke-linecap="round"/>
          <g fill="#E3DCCB">{string.Concat(Enumerable.Range(0, 12).Select(day => $"""<rect x="{22 + day % 4 * 26}" y="{56 + day / 4 * 25}" width="20" height="19" rx="5"/>"""))}</g>
          <rect x="22" y="56" width="20" height="19" rx="5" fill="#58D68A"/><path d="M27 65L31 69.500L38 61" fill="none" stroke="#FFFFFF" stroke-width="3.500" stroke-linecap="round" stroke-linejoin="round"/>
        """ + "\n";

    static string Heap((int X, int Y, double Scale, int Turn)[] places, string thing) => string.Concat(places.Select(place =>
        $"""  <g transform="translate({place.X} {place.Y}) rotate({place.Turn}) scale({place.Scale}) translate(-48 -51)">{thing}</g>"""
            + "\n"));
}

// Chips one upon the other, seen from the chair.
string Stack(int x, int y, int count, double scale)
{
    var chips = string.Concat(Enumerable.Range(0, count).Select(i => $"""<use href="#e{x}" y="{-i * 10}"/>"""));
    return $"""
          <g transform="translate({x} {y}) scale({scale})">
            <defs><g id="e{x}"><path d="M-43 0V9A43 17 0 0 0 43 9V0Z" fill="#A8660B"/><path d="M-43 -1V7A43 17 0 0 0 43 7V-1Z" fill="#E9A62B"/><path d="M-36 9V17Q-31 19.500 -24 21V13ZM-9 16.800V24.800Q0 25.300 9 24.800V16.800ZM24 13V21Q31 19.500 36 17V9Z" fill="#FFFDF6"/><ellipse cy="-1" rx="43" ry="17" fill="#F6BC48"/></g></defs>
            {chips}
            <g transform="translate(0 {-(count - 1) * 10 - 1}) scale(1 .4)"><circle r="35.500" fill="none" stroke="#FFFDF6" stroke-width="13" stroke-dasharray="13 14.880" stroke-dashoffset="6.500"/><circle r="27" fill="#FFE3A0"/><path d="{Spade}" transform="scale(.4)" fill="#B9770F"/></g>
          </g>

        """;
}

string Bowl() => $"""
      <path d="M14 96H178Q176 146 132 160H60Q16 146 14 96Z" fill="{gold.Foot}"/>
      <path d="M14 92H178Q176 140 132 154H60Q16 140 14 92Z" fill="{gold.Shade}"/>
      <path d="M14 92H178Q177 106 172 117H20Q15 106 14 92Z" fill="{gold.Light}"/>
      <rect x="56" y="152" width="80" height="14" rx="6" fill="{gold.Foot}"/>
      <path d="{Spade}" transform="translate(96 134) scale(.24)" fill="{gold.Foot}"/>
    """ + "\n";

string Lid() => """
      <path d="M18 90V44Q18 14 50 14H142Q174 14 174 44V90Z" fill="#2E1363"/>
      <path d="M26 90V48Q26 22 54 22H138Q166 22 166 48V90Z" fill="#45218C"/>
    """ + "\n";

string Chest() => $"""
      <rect x="14" y="98" width="164" height="70" rx="12" fill="#2E1363"/>
      <rect x="14" y="94" width="164" height="68" rx="12" fill="#7F4CD8"/>
      <path d="M26 94H166Q178 94 178 106V122H14V106Q14 94 26 94Z" fill="#AE80F5"/>
      <path d="M38 94H54V162H38ZM138 94H154V162H138Z" fill="{gold.Shade}"/><path d="M38 94H54V122H38ZM138 94H154V122H138Z" fill="{gold.Light}"/>
      <rect x="78" y="104" width="36" height="38" rx="9" fill="{gold.Foot}"/><rect x="78" y="101" width="36" height="37" rx="9" fill="{gold.Light}"/>
      <path d="{Spade}" transform="translate(96 120) scale(.24)" fill="{gold.Foot}"/>
    """ + "\n";

record Tones(string Light, string Shade, string Foot);
