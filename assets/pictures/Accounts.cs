// Draws the pictures that linked accounts have: run "dotnet run Accounts.cs" in this folder. See assets/server/accounts.json.
#:project ../../src/Engine/Engine.csproj
using SkiaSharp;
using Svg.Skia;

const string Folder = "../media/accounts/";

// What people have taken a picture of: the sea in the evening, their dog, a flower, and the mountains on a holiday.
Write("sea", """
    <defs>
      <linearGradient id="sky" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#3D3A78"/><stop offset="0.55" stop-color="#E0637A"/><stop offset="1" stop-color="#FFC56B"/></linearGradient>
      <linearGradient id="sea" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#D9705F"/><stop offset="0.35" stop-color="#5A4A82"/><stop offset="1" stop-color="#1E2550"/></linearGradient>
    </defs>
    <rect width="250" height="150" fill="url(#sky)"/><circle cx="150" cy="134" r="36" fill="#FFF0B8"/>
    <rect y="148" width="250" height="102" fill="url(#sea)"/>
    <path d="M112 156H188V160H112ZM122 168H180V172H122ZM106 182H170V186H106ZM132 198H182V202H132Z" fill="#FFE2A0" fill-opacity="0.8"/>
    <path d="M52 176H112L100 194H66Z" fill="#1B1E3C"/><path d="M80 172V92L112 168Z" fill="#FFFDF6"/><path d="M76 172V104L52 168Z" fill="#F2D9C4"/>
    """);
Write("dog", """
    <rect width="250" height="250" fill="#8FC7B4"/><path d="M0 190Q120 160 250 196V250H0Z" fill="#5E9E7C"/>
    <path d="M58 250Q62 176 125 176Q188 176 192 250Z" fill="#C98548"/><path d="M98 250Q100 200 125 200Q150 200 152 250Z" fill="#FFF3E0"/>
    <path d="M72 74Q34 78 40 150Q52 168 74 150Z" fill="#8A5427"/><path d="M178 74Q216 78 210 150Q198 168 176 150Z" fill="#8A5427"/>
    <path d="M125 44Q186 44 186 112Q186 186 125 190Q64 186 64 112Q64 44 125 44Z" fill="#D99A5B"/>
    <path d="M125 46Q140 46 142 108Q166 122 162 152Q154 186 125 188Q96 186 88 152Q84 122 108 108Q110 46 125 46Z" fill="#FFF3E0"/>
    <circle cx="94" cy="108" r="9.500" fill="#2B1C14"/><circle cx="156" cy="108" r="9.500" fill="#2B1C14"/><circle cx="97" cy="105" r="3" fill="#FFFFFF"/><circle cx="159" cy="105" r="3" fill="#FFFFFF"/>
    <path d="M108 132Q125 122 142 132Q142 148 125 150Q108 148 108 132Z" fill="#2B1C14"/>
    <path d="M125 148V160M100 158Q112 170 125 160Q138 170 150 158" fill="none" stroke="#2B1C14" stroke-width="4" stroke-linecap="round"/>
    <path d="M114 165Q125 170 136 165V180Q125 192 114 180Z" fill="#E8707C"/>
    """);
Write("flower", $"""
    <rect width="250" height="250" fill="#7DBBE8"/><circle cx="40" cy="36" r="70" fill="#FFFFFF" fill-opacity="0.25"/>
    <path d="M0 206Q80 184 160 204T250 200V250H0Z" fill="#5DA05A"/>
    <path d="M125 130Q132 200 122 250" fill="none" stroke="#2F7A3C" stroke-width="12"/><path d="M128 214Q170 176 196 196Q174 230 128 228Z" fill="#3E944B"/>
    {string.Concat(Enumerable.Range(0, 16).Select(i => $"<path d=\"M0 -36Q20 -68 0 -94Q-20 -68 0 -36Z\" transform=\"translate(125 112) rotate({i * 22.5 + 11})\" fill=\"#F0A020\"/>"))}
    {string.Concat(Enumerable.Range(0, 16).Select(i => $"<path d=\"M0 -34Q17 -62 0 -86Q-17 -62 0 -34Z\" transform=\"translate(125 112) rotate({i * 22.5})\" fill=\"#FFD04A\"/>"))}
    <circle cx="125" cy="112" r="40" fill="#6B3D17"/><circle cx="125" cy="112" r="28" fill="#8A5427"/><circle cx="125" cy="112" r="14" fill="#A5652E"/>
    """);
Write("mountains", """
    <defs><linearGradient id="sky" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#4E9BD8"/><stop offset="1" stop-color="#D5ECF7"/></linearGradient></defs>
    <rect width="250" height="250" fill="url(#sky)"/><circle cx="196" cy="48" r="20" fill="#FFF3B8"/>
    <path d="M-20 190L74 60L150 190Z" fill="#6D7F9E"/><path d="M74 60L46 100L62 94L74 108L88 92L102 106Z" fill="#FFFFFF"/>
    <path d="M80 200L168 84L262 200Z" fill="#56688A"/><path d="M168 84L140 120L156 114L168 128L182 112L198 122Z" fill="#F4FAFF"/>
    <path d="M0 176Q70 160 130 178T250 172V250H0Z" fill="#3E8458"/><path d="M0 214Q90 190 250 222V250H0Z" fill="#2B6644"/>
    <path d="M40 208L54 172L68 208ZM200 214L212 182L224 214ZM70 216L80 190L90 216Z" fill="#1B4B33"/>
    """);

static void Write(string name, string drawing)
{
    using var svg = new SKSvg();
    var picture = svg.FromSvg($"<svg xmlns=\"http://www.w3.org/2000/svg\" viewBox=\"0 0 250 250\" width=\"250\" height=\"250\">{drawing}</svg>")!;
    using var bitmap = new SKBitmap(250, 250);
    using (var canvas = new SKCanvas(bitmap)) canvas.DrawPicture(picture);
    Directory.CreateDirectory(Folder);
    using var file = File.Create($"{Folder}{name}.png");
    bitmap.Encode(file, SKEncodedImageFormat.Png, 100);
}
