using SkiaSharp;

namespace GinRummy.Engine.Tests;

public class TextTests
{
    static readonly TextStyle Style = new(20);

    readonly TextLayout text = new();

    [Theory]
    [InlineData("Plain words", 11)]
    [InlineData("<color=#FF0000>Red</color> and <b>bold</b>", 12)]
    [InlineData("You win <sprite=0> 500", 13)]
    [InlineData("You win <sprite=\"chip\"> 500", 13)]
    [InlineData("2 < 3 and 5 > 4, <3 <unknown>", 29)]
    [InlineData("<color=nonsense>", 16)]
    public void Tags_are_read_and_everything_else_stays(string source, int letters)
    {
        text.Set(source, Style, _ => Chip);
        Assert.Equal(letters, text.Count);
        text.Set(source, Style);
        Assert.Equal(source.Length, text.Count);
    }

    [Theory]
    [InlineData("#f00", 0xFFFF0000)]
    [InlineData("#f008", 0x88FF0000)]
    [InlineData("#FF000080", 0x80FF0000)]
    [InlineData("grey", 0xFF808080)]
    [InlineData("window", null)]
    [InlineData("", null)]
    public void Colours_are_read_as_on_the_web(string text, uint? expected) => Assert.Equal(expected, (uint?)Colours.Read(text));

    [Fact]
    public void Lines_break_between_words_and_text_that_does_not_fit_shrinks_or_ends_in_an_ellipsis()
    {
        Arrange("One two three four five six", 100, 200, new());
        Assert.InRange(text.LineCount, 3, 4);
        Assert.True(text.Size.Width <= 100 && !text.IsCut);
        Arrange("One\ntwo<br>three", 500, 200, new());
        Assert.Equal(3, text.LineCount);
        Arrange("Donaudampfschifffahrtsgesellschaft", 100, 200, new());
        Assert.True(text.LineCount > 2 && text.Size.Width <= 100);

        Arrange("One two three four five six", 100, 50, new());
        Assert.True(text.IsCut && text.LineCount == 2 && text.Size.Width <= 100);
        Arrange("Sofort kostenlos spielen", 150, 25, new(SingleLine: true));
        Assert.True(text.IsCut && text.LineCount == 1 && text.Size.Width <= 150);
        Arrange("Sofort kostenlos spielen", 170, 25, new(SingleLine: true, Shrinks: true));
        Assert.True(!text.IsCut && text.Scale is > 0.65f and < 0.8f && text.Size.Width <= 170.1f);
        Arrange("Sofort kostenlos spielen", 100, 25, new(SingleLine: true, Shrinks: true));
        Assert.Equal((true, 13), (text.IsCut, Style.Size * text.Scale));
        // Letters are kept for each size, so there must not be too many sizes.
        Assert.InRange(Enumerable.Range(0, 500).Select(i => ScaleFor(90 + i * 0.1f)).Distinct().Count(), 2, 25);

        float ScaleFor(float width)
        {
            Arrange("Sofort kostenlos", width, 25, new(SingleLine: true, Shrinks: true));
            return text.Scale;
        }
    }

    [Theory]
    [InlineData("Short", 25, 75), InlineData("Much longer than the curve", 0, 10)]
    public void Words_along_a_curve_stay_in_its_middle_and_shrink_to_its_length(string words, int least, int most)
    {
        using var bitmap = new SKBitmap(200, 40);
        using var canvas = new SKCanvas(bitmap);
        using var builder = new SKPathBuilder();
        builder.MoveTo(50, 30);
        builder.LineTo(150, 30);
        using var curve = builder.Detach();
        text.Set(words, Style);
        text.DrawAlong(curve, canvas);
        var inked = Enumerable.Range(0, 200).Where(x => Enumerable.Range(0, 40).Any(y => bitmap.GetPixel(x, y).Alpha > 0)).ToArray();
        Assert.InRange(inked[0] - 50, least - 1, most);
        Assert.InRange(150 - inked[^1], least - 1, most);
    }

    [Fact]
    public void Letters_that_our_font_lacks_come_from_the_fonts_of_the_machine()
    {
        var lacking = "中ع".Where(letter => Fonts.FindFallback(letter, 500) != null).ToArray();
        Assert.SkipWhen(lacking.Length == 0, "No font here has Arabic letters. On Debian, fonts-dejavu-core brings them.");
        Assert.All(lacking, letter => Assert.NotEqual(0, Fonts.Get(500).Find(letter, false).Id));
        // macOS has a font with a box for whatever no other font has.
        if (!OperatingSystem.IsMacOS()) Assert.Null(Fonts.FindFallback(0x10FFFF, 500));
        Assert.Equal(Width("👍", Style), Width("👍🏽", Style), 0);
        if (!lacking.Contains('ع')) return;
        // Joined, and from right to left.
        Assert.NotEqual(Width("عمر", Style), Width("ع", Style) + Width("م", Style) + Width("ر", Style), 2);
        text.Set("Ada عمر علي!", Style);
        Assert.Equal([10, 9, 8, 7, 6, 5, 4], Seen(0).Where(index => index is > 3 and < 11));

        // Lines break where a reader expects it, and what is cut off is the end.
        Arrange("عمر علي حسن", Width("عمر علي", Style) + 1, 100, new());
        Assert.Equal((2, 0, 8), (text.LineCount, Seen(0).Max() - 7, Seen(1).Min()));
        Arrange("Ada عمر علي حسن", Width("Ada عمر علي…", Style) + 1, 25, new(SingleLine: true));
        Assert.True(text.IsCut);
        Assert.Equal([4, 5, 6], Seen(0).Where(index => index is > 3 and < 7).Order());
        // A number between Arabic words isn't turned around.
        text.Set("عمر 42 علي", Style);
        Assert.True(text.CaretAt(4).Left < text.CaretAt(5).Left && text.CaretAt(5).Left < text.CaretAt(2).Left);

        IEnumerable<int> Seen(int line) =>
            Enumerable.Range(0, 200).Select(x => text.IndexAt(new(x, (line + 0.5f) * Style.Size * Style.LineHeight), 12)).Distinct();
    }

    [Theory]
    // Brackets stay together, and numbers are read from left to right, with their commas and units.
    [InlineData("Ada עומר (42) x", "000011111122100")]
    [InlineData("Ada עומר (x) 42", "000011110000000")]
    [InlineData("עומר 1,000.50%, 7!", "111112222222221121")]
    [InlineData("עומר (Ada [42])", "111111222222221")]
    [InlineData("عمر ٤٢٫٥ (۴۲)", "1111222211221")]
    [InlineData("Ada ٤٢ x", "00002200")]
    public void Letters_of_several_scripts_are_read_as_everywhere(string source, string levels)
    {
        var letters = source.Select(letter => new Letter { Code = letter }).ToArray();
        Bidi.Find(letters, (byte)(Bidi.WritesLeft(source[0]) ? 1 : 0));
        Assert.Equal(levels, string.Concat(letters.Select(letter => letter.Level)));
    }

    [Theory]
    [InlineData("{0} (42) x", 0, 5, 6, 8)]
    [InlineData("{0} 3 : 2 {0}", 0, 5, 9, 11)]
    public void Numbers_and_brackets_beside_a_name_stay_where_our_text_has_them(string source, params int[] inOrder)
    {
        Assert.SkipWhen(Fonts.FindFallback('ע', 500) == null, "No font here has Hebrew letters. On Debian, fonts-dejavu-core brings them.");
        text.Set(string.Format(source, Label.Literal("עומר")), Style, _ => Chip);
        // The marks around the name aren't shown, but count as places of the text.
        var places = inOrder.Select(index => text.CaretAt(index == 0 ? 4 : index + 2).Left).ToArray();
        Assert.Equal(places.Order(), places);
    }

    [Theory, InlineData("Ada"), InlineData("עומר"), InlineData("Ada עומר")]
    public void A_Hebrew_text_of_ours_ends_on_the_left_whoever_it_begins_with(string name)
    {
        Assert.SkipWhen(Fonts.FindFallback('ע', 500) == null, "No font here has Hebrew letters. On Debian, fonts-dejavu-core brings them.");
        text.Set($"{Label.Literal(name)} ניצח 3 : 2!", Style, _ => Chip);
        Assert.Equal(0, text.CaretAt(99).Left, 2);
    }

    [Theory, InlineData("👍🏽"), InlineData("👨‍👩‍👧"), InlineData("🇳🇴"), InlineData("❤️")]
    public void Signs_that_make_one_together_stay_together(string sign)
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "Windows has no flags, and draws a family as several pictures");
        text.Set($"a{sign}b", Style);
        Assert.SkipWhen(
            Fonts.FindFallback(0x1F1F3, 500)?.FamilyName.Contains("Emoji") != true,
            "No font here has coloured signs. On Debian, fonts-noto-color-emoji brings them.");
        Assert.Equal(3, text.Count);
        Assert.Equal(1 + sign.Length, text.IndexAt(new(text.CaretAt(1 + sign.Length).Left, 5), 99));
    }

    [Fact]
    public void Numbers_keep_their_width_and_our_fonts_cover_all_our_languages()
    {
        var digits = Style with { EqualDigits = true };
        Assert.Equal(Width("1111", digits), Width("4098", digits), 2);
        Assert.NotEqual(Width("1111", Style), Width("4098", Style), 2);
        Assert.True(Width("AV", Style) < Width("A", Style) + Width("V", Style));
        Assert.True(Width("=>", Style) > Width("=", Style) + Width(">", Style) - 2, "The letters overlap");
        Assert.Equal(Width("Phở Việt", Style), Width("Phở Việt".Normalize(System.Text.NormalizationForm.FormD), Style));
        Assert.Equal(Width("á", Style), Width("a\uFFFE\u0301", Style));
        foreach (var letter in "äöüßÄÖÜ ąćęłńóśźż ЖжЫыЭэЮюЯя ΑαΒβΓγΩωάέή €…–„“")
            Assert.NotEqual(0, Fonts.Get(500).Find(letter, false).Id);
    }

    [Fact]
    public void The_cursor_finds_its_place_in_the_text()
    {
        Arrange("Gin\nRummy", 300, 100, new());
        Assert.Equal(0, text.CaretAt(0).Left);
        Assert.True(text.CaretAt(5).Top > text.CaretAt(3).Top && text.CaretAt(5).Left > 0);
        for (var index = 0; index <= 9; index++)
        {
            var caret = text.CaretAt(index);
            Assert.Equal(index, text.IndexAt(new(caret.Left + 0.1f, caret.MidY), 9));
        }
    }

    [Fact]
    public void A_text_looks_the_same_whether_it_is_changing_or_not()
    {
        using var stage = new TestStage();
        var label = stage.Canvas.Add("text").Fill().Attach<Probe>();
        label.Text = text;
        Arrange("<color=#FF4040>12</color> <b>Größe</b> <sprite=0>", 300, 100, new());
        using var changing = stage.Picture();
        stage.Picture().Dispose();
        stage.Picture().Dispose();
        using var still = stage.Picture();
        Assert.Contains(changing.Pixels, pixel => pixel is { Red: > 200, Green: < 100, Alpha: > 200 });
        Assert.Equal(changing.Pixels, still.Pixels);
    }

    static readonly Picture Chip = Picture.Paint(30, 30, canvas => canvas.Clear(SKColors.Gold));

    float Width(string source, TextStyle style)
    {
        text.Set(source, style);
        return text.PreferredWidth;
    }

    void Arrange(string source, float width, float height, TextFit fit)
    {
        text.Set(source, Style, _ => Chip);
        text.Arrange(new(width, height), Corner.TopLeft, fit);
    }

    sealed class Probe : Graphic
    {
        public TextLayout Text = null!;
        public override void Draw(Painter painter) => painter.Draw(Text, default);
    }
}
