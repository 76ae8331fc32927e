using SkiaSharp;

namespace GinRummy.Game;

/// <summary>How good the connection is, and the notice that covers the table while there is none.</summary>
sealed class ConnectionView
{
    readonly Image indicator;
    readonly SceneObject notice, veil;
    readonly Label words;
    readonly Button leave;

    public ConnectionView(SceneObject canvas)
    {
        indicator = canvas.Add<Image>("Network").Size(28, 22).At(Corner.TopRight, -82, -41);
        veil = canvas.AddVeil(Look.Deep.WithAlpha(120)).Object;
        notice = canvas.Add<Image>("Reconnecting").Show(Look.Dialog).Object;
        notice.AddSpinner().Size(40, 40).At(Corner.TopLeft, 24, -22);
        words = notice.AddText("table.reconnecting", Look.OnTab, Corner.Left);
        words.Fit = new(Shrinks: true);
        leave = notice.AddButton("table.reconnecting.leave", ButtonKind.Quiet).Size(290, 56).At(Corner.Bottom, 0, 18);
        veil.Active = notice.Active = false;
    }

    /// <summary>Shows the quality of the connection: the better it is, the more bars.</summary>
    public void ShowQuality(NetworkQuality quality) => indicator.Show(Bars[(int)quality]);

    /// <summary>The player doesn't want to wait for the connection.</summary>
    public Signal Left => leave.Clicked;

    /// <param name="mayLeave">Whether it has taken so long that the player is allowed to leave.</param>
    public void ShowReconnecting(bool mayLeave)
    {
        veil.Active = notice.Active = true;
        leave.Hidden(!mayLeave);
        notice.Size(330, mayLeave ? 160 : 84);
        words.Fill(84, 12, 20, mayLeave ? 88 : 12);
    }

    public void ShowReconnectionSuccess() => veil.Active = notice.Active = false;

    static readonly Picture[] Bars =
    [
        Draw(0, Look.Alert), Draw(4, Tone.Go.Light), Draw(3, Tone.Go.Light), Draw(2, Look.Gold), Draw(1, Look.Alert),
    ];

    static Picture Draw(int lit, SKColor colour) => Picture.Paint(28, 22, canvas =>
    {
        using var paint = new SKPaint { IsAntialias = true, StrokeWidth = 3, StrokeCap = SKStrokeCap.Round };
        for (var i = 0; i < 4; i++)
        {
            paint.Color = i < lit ? colour : SKColors.White.WithAlpha(50);
            canvas.DrawRoundRect(1 + i * 7, 15 - i * 5, 5, 6 + i * 5, 2, 2, paint);
        }
        if (lit > 0) return;
        paint.Color = colour;
        canvas.DrawLine(3, 3, 12, 12, paint);
        canvas.DrawLine(12, 3, 3, 12, paint);
    });
}
