// Draws the faces that players send each other: run "dotnet run Stickers.cs" in this folder. The files may be changed by hand instead.

const string Ink = "#5B3704";

const string Eyes = """<ellipse cx="36" cy="44" rx="5.500" ry="7.500"/><ellipse cx="64" cy="44" rx="5.500" ry="7.500"/>""";
const string ClosedEyes = """<path d="M28 46Q36 36 44 46M56 46Q64 36 72 46" class="line"/>""";
const string Tongue = """<path d="M40 72Q50 64 60 72Q58 80 50 80Q42 80 40 72Z" fill="#F0787C"/>""";
const string OpenMouth = """<path d="M28 56H72Q70 80 50 80Q30 80 28 56Z"/>""";

(string Name, string Features)[] faces =
[
    ("Smile", $"""{Eyes}<path d="M30 60Q50 80 70 60" class="line"/>"""),
    ("Laugh", ClosedEyes + OpenMouth + Tongue),
    ("Wink", """<ellipse cx="36" cy="44" rx="5.500" ry="7.500"/><path d="M56 46Q64 38 72 46M32 62Q52 78 70 58" class="line"/>"""),
    ("Cool",
        """<path d="M18 36H82V42Q80 56 68 56Q56 56 53 44H47Q44 56 32 56Q20 56 18 42Z"/><path d="M26 40L36 50M60 40L70 50" stroke="#7DD8FF" stroke-width="4"/><path d="M36 68Q52 76 66 64" class="line"/>"""),
    ("Love",
        $"""<g fill="#E5484D"><path d="M35 58C18 46 20 32 29 32C33 32 35 36 35 38C35 36 37 32 41 32C50 32 52 46 35 58Z"/><path d="M65 58C48 46 50 32 59 32C63 32 65 36 65 38C65 36 67 32 71 32C80 32 82 46 65 58Z"/></g><path d="M34 66Q50 82 66 66" class="line"/>"""),
    ("Wow",
        """<ellipse cx="35" cy="42" rx="7" ry="9"/><ellipse cx="65" cy="42" rx="7" ry="9"/><circle cx="37" cy="39" r="2.500" fill="#FFFFFF"/><circle cx="67" cy="39" r="2.500" fill="#FFFFFF"/><ellipse cx="50" cy="70" rx="9" ry="11"/>"""),
    ("Cry",
        $"""<path d="M28 42Q36 50 44 42M56 42Q64 50 72 42M34 74Q50 60 66 74" class="line"/><path d="M30 50Q22 64 30 68Q38 64 30 50ZM70 50Q62 64 70 68Q78 64 70 50Z" fill="#58C7FF"/>"""),
    ("Angry",
        $"""<path d="M26 34L44 42M74 34L56 42M34 74Q50 60 66 74" class="line"/><ellipse cx="37" cy="49" rx="5" ry="6"/><ellipse cx="63" cy="49" rx="5" ry="6"/>"""),
    ("Sleepy",
        $"""<path d="M28 48H44M56 48H72" class="line"/><ellipse cx="50" cy="68" rx="6" ry="7"/><path d="M76 8H92L76 26H92" fill="none" stroke="#9FB1D1" stroke-width="5" stroke-linejoin="round"/>"""),
];

foreach (var (name, features) in faces)
    File.WriteAllText($"Sticker{name}.svg", $$"""
        <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100">
          <defs><linearGradient id="face" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="{{(name == "Angry" ? "#FF9E7A" : "#FFE08A")}}"/><stop offset="1" stop-color="{{(name == "Angry" ? "#E5584D" : "#F2A93B")}}"/></linearGradient></defs>
          <circle cx="50" cy="52" r="46" fill="{{(name == "Angry" ? "#8F1D21" : "#A8660B")}}"/>
          <circle cx="50" cy="49" r="46" fill="url(#face)"/>
          <ellipse cx="50" cy="20" rx="27" ry="11" fill="#FFFFFF" fill-opacity=".28"/>
          <g fill="{{Ink}}">{{features.Replace("class=\"line\"", $"fill=\"none\" stroke=\"{Ink}\" stroke-width=\"5.500\" stroke-linecap=\"round\"")}}</g>
        </svg>

        """);
