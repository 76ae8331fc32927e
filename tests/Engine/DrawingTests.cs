using System.Numerics;
using System.Text;
using SkiaSharp;

namespace GinRummy.Engine.Tests;

public class DrawingTests
{
    static readonly SKColor Red = new(200, 40, 20);

    readonly TestStage test = new();

    [Fact]
    public void Pictures_can_be_sharp_tinted_faded_and_greyed_and_reach_beyond_their_edges()
    {
        var square = Picture.Paint(10, 10, canvas => canvas.Clear(Red), bleed: 2);
        Add(square, 100, 850);
        Add(square, 200, 850).Tint = new SKColor(0, 255, 255);
        Add(square, 300, 850).Grey = 1;
        Add(square, 400, 850).Object.Opacity = 0.5f;
        using var picture = test.Frame().Picture();

        Assert.Equal(Red, picture.GetPixel(98, 850));
        Assert.Equal(default, picture.GetPixel(97, 850));
        Assert.Equal(Red, picture.GetPixel(111, 850));
        Assert.Equal(default, picture.GetPixel(112, 850));
        Assert.Equal(new SKColor(0, 40, 20), picture.GetPixel(205, 855));
        var grey = picture.GetPixel(305, 855);
        Assert.True(grey.Red == grey.Green && grey.Green == grey.Blue && grey.Red is > 50 and < 100);
        Assert.InRange(picture.GetPixel(405, 855).Alpha, 127, 128);
    }

    [Fact]
    public void Whoever_puts_a_picture_beside_one_with_its_name_is_told_that_it_is_not_used()
    {
        var folder = Directory.CreateDirectory(Path.Combine(AppContext.BaseDirectory, "assets", "twice")).FullName;
        foreach (var name in new[] { "Rose.usual", "Rose.own", "Moon.own" }) File.WriteAllText(Path.Combine(folder, name), "");
        var told = new List<string>();
        EngineConsole.Written += Listen;
        var files = new AssetFolder(".usual", ".own");
        Assert.EndsWith("Rose.usual", files.Find("Rose"));
        EngineConsole.Written -= Listen;
        Directory.Delete(folder, recursive: true);
        Assert.Contains("Rose.own isn't used", Assert.Single(told));

        void Listen(ConsoleLine line)
        {
            if (line.Text.Contains(".own")) told.Add(line.Text);
        }
    }

    [Fact]
    public void Stretched_pictures_keep_their_corners()
    {
        var panel = Picture.Stretch(new(10, 10), (canvas, size) =>
        {
            using var paint = new SKPaint { Color = Red, IsAntialias = true };
            canvas.DrawRoundRect(SKRect.Create(size), 10, 10, paint);
        });
        Add(panel, 100, 820, 200, 40);
        using var picture = test.Frame().Picture();

        Assert.Equal(0, picture.GetPixel(101, 821).Alpha);
        Assert.Equal(0, picture.GetPixel(298, 858).Alpha);
        foreach (var (x, y) in new[] { (110, 820), (289, 859), (100, 840), (299, 840), (200, 840) })
            Assert.Equal(Red, picture.GetPixel(x, y));
    }

    [Fact]
    public void In_a_small_window_panels_keep_their_corners()
    {
        using var small = new TestStage(162, 288);
        small.Canvas.Add<Image>("Panel").Show(Shapes.Panel(15, Red)).Size(400, 300);
        using var picture = small.Frame().Picture();
        var rows = Enumerable.Range(100, 88).Select(y => Enumerable.Range(0, 162).Count(x => picture.GetPixel(x, y).Alpha > 200));
        Assert.Equal(120, rows.Skip(6).SkipLast(6).Min(), 1f);
    }

    [Fact]
    public void In_a_small_window_a_thin_line_is_as_long_as_it_should_be()
    {
        using var small = new TestStage(432, 768);
        small.Canvas.Add<Image>("Line").Show(Shapes.Panel(2.5f, Red, SKColors.Navy)).Size(200, 5);
        using var picture = small.Frame().Picture();
        var rows = Enumerable.Range(380, 8).Select(y => Enumerable.Range(0, 432).Count(x => picture.GetPixel(x, y).Alpha > 200));
        Assert.Equal(160, rows.Max(), 2f);
    }

    [Fact]
    public void Small_panels_are_round_on_all_sides()
    {
        Add(Shapes.Panel(5, Red), 100, 850, 10, 10);
        using var picture = test.Frame().Picture();

        for (var y = 850; y < 860; y++)
            for (var x = 100; x < 110; x++)
                foreach (var mirrored in new[] { picture.GetPixel(209 - x, y), picture.GetPixel(x, 1709 - y) })
                    Assert.InRange(mirrored.Alpha - picture.GetPixel(x, y).Alpha, -50, 50);
        Assert.Equal((0, 255), (picture.GetPixel(100, 850).Alpha, picture.GetPixel(105, 855).Alpha));
    }

    [Fact]
    public void Turned_pictures_look_the_same_whether_we_or_Skia_draw_them()
    {
        var card = Picture.Paint(96, 140, canvas =>
        {
            Shapes.Shadow(canvas, SKRect.Create(96, 140), 10, 3);
            using var paint = new SKPaint
            {
                IsAntialias = true,
                Shader = SKShader.CreateLinearGradient(default, new(96, 140), [Red, SKColors.White], SKShaderTileMode.Clamp)
            };
            canvas.DrawRoundRect(SKRect.Create(96, 140), 10, 10, paint);
        }, bleed: 10);
        for (var i = 0; i < 12; i++)
        {
            var image = test.Canvas.Add<Image>("Card").Show(card).Size(96, 140).At(i % 4 * 130 - 230, i / 4 * 300 - 330).Turned(i * 31 + 7);
            image.Object.Scale = new(i == 5 ? -1 : 1, i == 6 ? 0.4f : 1);
            image.Object.Opacity = i % 3 == 0 ? 0.5f : 1;
        }
        test.Frame();
        using var general = test.Picture();
        using var surface = SKSurface.Create(general.Info);
        test.Stage.Draw(surface.Canvas);
        using var fast = surface.PeekPixels();
        var different = 0;
        for (var y = 0; y < 960; y++)
            for (var x = 0; x < 540; x++)
            {
                var (a, b) = (general.GetPixel(x, y), fast.GetPixelColor(x, y));
                // On ARM processors Skia places colours less exactly, by up to 16 steps.
                if (Math.Abs(a.Alpha - b.Alpha) > 16 || Math.Abs(a.Red * a.Alpha - b.Red * b.Alpha) > 16 * 255) different++;
            }
        // At the very edges the two may round differently.
        Assert.InRange(different, 0, 300);
    }

    [Theory]
    [InlineData(1, 20_000)]
    [InlineData(0.0001f, 200_000)] // While a card is being turned over, it becomes this narrow.
    public unsafe void A_turned_picture_shows_nothing_of_the_memory_around_it(float width, int times)
    {
        var memory = new uint[3 * 64];
        Array.Fill(memory, uint.MaxValue);
        Array.Clear(memory, 64, 64);
        using var surface = SKSurface.Create(new SKImageInfo(540, 960));
        using var shown = surface.PeekPixels();
        fixed (uint* start = memory)
        {
            var window = new Pixels(shown);
            var empty = new Pixels(new SKPixmap(new SKImageInfo(8, 8), (nint)(start + 64)));
            for (var i = 0; i < times; i++)
            {
                var placing = SKMatrix.CreateTranslation(i * 7.1f % 520 + 10, i * 11.3f % 940 + 10)
                    .PreConcat(SKMatrix.CreateRotationDegrees(i * 5)).PreConcat(SKMatrix.CreateScale(width, 1));
                var bounds = SKRectI.Ceiling(placing.MapRect(new(0, 0, 8, 8)), true);
                window.Draw(empty, placing.Invert(), bounds, 256);
            }
        }
        Assert.False(shown.GetPixelSpan().ContainsAnyExcept((byte)0));
    }

    [Fact]
    public void A_picture_that_is_redrawn_in_parts_looks_as_if_it_were_drawn_whole()
    {
        test.Canvas.Add<Image>("Wall").Show(Shapes.Panel(40, Red, SKColors.Navy)).Fill();
        var label =
            test.Canvas.Add<Label>("Clock").Write("9:59", new(30, 700) { Shadow = SKColors.Black }).Size(120, 30).At(100, 300).Turned(20);
        var window = test.Canvas.Add("Window").Size(200, 100).At(-100, -200);
        window.Clips = true;
        var card = window.Add<Image>("Card").Show(Shapes.Panel(8, SKColors.White, shadow: 6)).Size(70, 90).At(-60, 0);
        var lifted = test.Canvas.Add<Image>("Lifted").Show(Shapes.Panel(8, SKColors.Gold)).Size(40, 40).At(0, 0);
        using var kept = test.Frame().Picture();
        using var canvas = new SKCanvas(kept);
        var parts = new List<int>();

        Change(() => label.Text = "10:00 is longer than before");
        Change(() => card.Object.Position += new Vector2(90, 20));
        Change(() => (label.Text, card.Object.Rotation) = ("8", 30));
        Change(() => lifted.Object.Position += new Vector2(50, 0));
        Change(() => (card.Object.Lift, card.Object.Scale) = (1, new(2, 2)));
        Change(() => card.Object.Position += new Vector2(0, 70));
        Change(() => label.Object.Active = false);
        Assert.Equal([true, true, true, false, false, false, false], parts.Select(pixels => pixels < 540 * 960 / 2));

        void Change(Action change)
        {
            change();
            test.Frame();
            var part = test.Stage.Outdated ?? new(0, 0, 540, 960);
            parts.Add(part.Width * part.Height);
            canvas.Save();
            canvas.ClipRect(part);
            canvas.Clear();
            test.Stage.Draw(canvas);
            canvas.Restore();
            using var whole = test.Picture();
            Assert.True(whole.Bytes.SequenceEqual(kept.Bytes), $"Change {parts.Count} left something behind");
        }
    }

    [Theory]
    [InlineData(0), InlineData(1)]
    public void A_panel_that_fills_a_clipping_object_keeps_its_edges_between_two_pixels(float x)
    {
        var window = test.Canvas.Add("Window").Size(101, 101).At(x, 0);
        window.Add<Image>("Panel").Show(Shapes.Panel(8, Red)).Fill();
        using var free = test.Frame().Picture();
        window.Clips = true;
        using var clipped = test.Frame().Picture();
        Assert.True(clipped.Bytes.SequenceEqual(free.Bytes));
    }

    [Fact]
    public void Drawn_files_have_the_size_of_their_view_box()
    {
        var svg =
            """<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 20 10" data-bleed="4"><rect x="-3" width="26" height="10" fill="#C82814"/><text x="0" y="9" font-family="Inter" font-weight="700" font-size="10" fill="#fff">10</text></svg>""";
        var card = Picture.FromSvg(new MemoryStream(Encoding.UTF8.GetBytes(svg)));
        Assert.Equal((20, 10, 4), (card.Size.Width, card.Size.Height, card.Bleed));
        Add(card, 100, 850);
        using var picture = test.Frame().Picture();
        Assert.Equal(Red, picture.GetPixel(97, 855));
        Assert.True(picture.GetPixel(103, 856).Green > 150, "There is no text");
        Assert.Equal(Red, picture.GetPixel(122, 855));
        Assert.Equal(0, picture.GetPixel(96, 855).Alpha);
    }

    [Fact]
    public void Damaged_files_are_refused()
    {
        using var bitmap = new SKBitmap(60, 60);
        for (var i = 0; i < 3600; i++) bitmap.SetPixel(i % 60, i / 60, new SKColor((uint)(i * 2654435761)));
        var file = bitmap.Encode(SKEncodedImageFormat.Png, 100).ToArray();
        Assert.Equal(60, Picture.FromBytes(file).Size.Width);
        Assert.Throws<InvalidDataException>(() => Picture.FromBytes(file.AsSpan(0, file.Length / 2)));
        Assert.Throws<InvalidDataException>(() => Picture.FromBytes("<html>not found</html>"u8));
        Assert.Throws<InvalidDataException>(() => Picture.FromBytes([]));
        using var line = new SKBitmap(3000, 1);
        Assert.Throws<InvalidDataException>(() => Picture.FromBytes(line.Encode(SKEncodedImageFormat.Png, 100).ToArray()));
    }

    [Theory]
    [InlineData(SKEncodedImageFormat.Png, 3000, 2000, 1280, 853)]
    [InlineData(SKEncodedImageFormat.Jpeg, 2000, 4000, 640, 1280)]
    public void A_huge_picture_is_scaled_down_and_looks_the_same(SKEncodedImageFormat format, int width, int height, int smallWidth,
        int smallHeight)
    {
        using var bitmap = new SKBitmap(width, height);
        using (var canvas = new SKCanvas(bitmap))
        {
            canvas.Clear(SKColors.White);
            canvas.DrawRect(width / 2f, 0, width / 2f, height, new() { Color = SKColors.Black });
        }
        var picture = Picture.FromBytes(bitmap.Encode(format, 100).ToArray());
        Assert.Equal(new SKSize(smallWidth, smallHeight), picture.Size);
        Add(picture, 70, 280, 400, 400);
        using var shown = test.Frame().Picture();
        foreach (var y in new[] { 290, 480, 670 })
            Assert.True(shown.GetPixel(260, y).Red > 250 && shown.GetPixel(280, y).Red < 5,
                $"{shown.GetPixel(260, y)} {shown.GetPixel(280, y)} in line {y}");
    }

    [Fact]
    public void The_picture_that_was_requested_last_is_shown()
    {
        var last = Picture.Paint(10, 10, canvas => canvas.Clear(SKColors.Red));
        var image = test.Canvas.Add<Image>("Image").Show("not among the pictures").Show(last);
        for (var i = 0; i < 20; i++, Thread.Sleep(1)) test.Frame();
        Assert.Same(last, image.Picture);
    }

    Probe Add(Picture picture, float x, float y, float? width = null, float? height = null)
    {
        var probe = test.Canvas.Add("picture").Fill().Attach<Probe>();
        probe.Picture = picture;
        probe.Area = SKRect.Create(x, y, width ?? picture.Size.Width, height ?? picture.Size.Height);
        return probe;
    }

    sealed class Probe : Graphic
    {
        public Picture Picture = null!;
        public SKRect Area;
        public SKColor? Tint;
        public float Grey;

        public override void Draw(Painter painter) => painter.Draw(Picture, Area, Tint, Grey);
    }
}
