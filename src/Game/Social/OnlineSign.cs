using SkiaSharp;

namespace GinRummy.Game;

/// <summary>Shows whether somebody is online, with a light and a word.</summary>
sealed class OnlineSign(Corner side = Corner.Center) : Component
{
    static readonly Picture Light = Picture.Paint(12, 12, canvas =>
    {
        using var paint = new SKPaint { IsAntialias = true, Color = SKColors.White };
        canvas.DrawCircle(6, 6, 5, paint);
    });

    Image dot = null!;
    Label word = null!;

    protected override void Created()
    {
        Object.Attach(new Line { Direction = Axis.Horizontal, Alignment = side, Gap = 6 });
        var place = Object.Add("Place");
        place.Attach<FixedSize>().Width = 12;
        dot = place.Add<Image>("Light").Show(Light).Size(12, 12);
        word = Object.AddText("", Look.Note);
        word.Fit = new(SingleLine: true);
    }

    public void Show(string? status)
    {
        var (colour, text) = status switch
        {
            BuddyOnlineStatus.Online => (Tone.Go.Light, "profile.onlinestatus.online"),
            BuddyOnlineStatus.Busy => (Look.Gold, "profile.onlinestatus.busy"),
            _ => (Tone.Quiet.Light, "profile.onlinestatus.offline"),
        };
        dot.Tint = colour;
        word.SetText(text);
        word.Colour = status is BuddyOnlineStatus.Online or BuddyOnlineStatus.Busy ? colour : Look.Quiet;
    }
}
