using System.Globalization;
using System.Text.RegularExpressions;
using SkiaSharp;

namespace GinRummy.PracticeTable;

/// <summary>Films the table without a window: a series of pictures, side by side on a sheet.</summary>
/// <remarks>
/// Arguments: the file to write, the start and end time, the seconds between two pictures, and the window's size. Then come things to do at
/// certain times: "F2@1" presses that key after a second, "+F2@1" with Shift, "192,425@3" taps there, "192,425-300,800@4" drags.
/// </remarks>
/// <example><code>
/// dotnet run --project bench/PracticeTable -- --film knock.png 4 8 0.05 540x960 F1@0
/// </code></example>
sealed partial class Film
{
    const int Columns = 6;
    const float Zoom = 0.34f, Frame = 1 / 60f;

    readonly Clock time = new();
    readonly Stage stage;
    readonly Practice practice;
    readonly List<(float Time, System.Action Do)> script = [];
    float now;

    Film(int width, int height, string[] events)
    {
        stage = new(new MemoryWindow(), time) { IsStrict = true };
        stage.Resized(width, height, 1);
        practice = new(stage, seed: 7);
        foreach (var item in events) Plan(item.Split('@'));
        // Pictures are loaded on other threads while the film's clock stands still.
        for (var i = 0; i < 60; i++)
        {
            Thread.Sleep(5);
            stage.Advance();
        }
        practice.Start();
    }

    public static int Shoot(string file, string from, string to, string step, string size, params string[] events)
    {
        var pixels = Array.ConvertAll(size.Split('x'), int.Parse);
        new Film(pixels[0], pixels[1], events).Shoot(file, Number(from), Number(to), Number(step));
        return 0;
    }

    static float Number(string text) => float.Parse(text, CultureInfo.InvariantCulture);

    void Plan(string[] item)
    {
        var start = Number(item[1]);
        if (!Gesture().IsMatch(item[0]))
        {
            var key = Enum.Parse<Key>(item[0].TrimStart('+'));
            script.Add((start, () => practice.Press(key, shift: item[0][0] == '+')));
            return;
        }
        SKPoint[] points = [.. item[0].Split('-').Select(point => new SKPoint(Number(point.Split(',')[0]), Number(point.Split(',')[1])))];
        IWindowContent content = stage;
        script.Add((start, () => content.PointerPressed(points[0])));
        for (var i = 1; i <= 20 && points.Length > 1; i++)
        {
            var (a, b, part) = (points[0], points[1], i / 20f);
            script.Add((start + i * Frame, () => content.PointerMoved(new(a.X + (b.X - a.X) * part, a.Y + (b.Y - a.Y) * part))));
        }
        script.Add((start + points.Length * 21 * Frame / 2, () => content.PointerReleased(points[^1])));
    }

    void Shoot(string file, float from, float to, float step)
    {
        Advance(from);
        var count = (int)MathF.Round((to - from) / step) + 1;
        var (width, height) = (stage.View.Width * stage.PixelsPerUnit, stage.View.Height * stage.PixelsPerUnit);
        // A single picture is shown at its full size.
        var zoom = count == 1 ? 1 : Zoom * 960 / height;
        using var sheet = new SKBitmap((int)(Math.Min(count, Columns) * (width * zoom + 4)),
            (int)((count + Columns - 1) / Columns * (height * zoom + 22)));
        using var canvas = new SKCanvas(sheet);
        using var picture = new SKBitmap((int)width, (int)height);
        using var film = new SKCanvas(picture);
        using var font = new SKFont(Fonts.Inter(700), 15);
        using var ink = new SKPaint { Color = SKColors.White, IsAntialias = true };
        for (var i = 0; i < count; i++)
        {
            stage.Draw(film);
            using var image = SKImage.FromBitmap(picture);
            var corner = new SKPoint(i % Columns * (width * zoom + 4), i / Columns * (height * zoom + 22));
            canvas.DrawImage(image, SKRect.Create(corner.X, corner.Y + 18, width * zoom, height * zoom),
                new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
            canvas.DrawText(FormattableString.Invariant($"{now:0.00}"), corner.X + 4, corner.Y + 14, SKTextAlign.Left, font, ink);
            Advance(step);
        }
        using var output = File.Create(file);
        sheet.Encode(output, SKEncodedImageFormat.Png, 90);
    }

    void Advance(float seconds)
    {
        for (var end = now + seconds; now < end - 0.001f;)
        {
            now = Math.Min(now + Frame, end);
            time.Now = (long)(now * (double)TimeSpan.TicksPerSecond);
            foreach (var item in script.Where(item => item.Time <= now).ToArray())
            {
                script.Remove(item);
                item.Do();
            }
            stage.Advance();
        }
    }

    [GeneratedRegex(@"^\d+,\d+")]
    private static partial Regex Gesture();

    sealed class Clock : TimeProvider
    {
        public long Now { get; set; }
        public override long TimestampFrequency => TimeSpan.TicksPerSecond;
        public override long GetTimestamp() => Now;
    }
}
