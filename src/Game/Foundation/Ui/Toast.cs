namespace GinRummy.Game;

/// <summary>A short message that disappears by itself. It doesn't get in the way: touches go through it.</summary>
static class Toast
{
    public const float Seconds = 2.2f;

    /// <summary>For a message that takes longer to read.</summary>
    public const float LongSeconds = 4;

    /// <summary>Tells the player something that needs no answer, such as "Copied". It replaces the previous message.</summary>
    public static void Tell(this IPlaced it, string text, float seconds = Seconds)
    {
        var canvas = it.Object.Scene.Canvas;
        canvas.Child("Toast")?.Destroy();
        var toast = canvas.Add("Toast").Size(440, 100).At(Corner.Bottom, 0, 150);
        toast.Lift = 600;
        (toast.Touchable, toast.Opacity) = (false, 0);
        var panel = toast.Add<Image>("Panel").Show(Look.Menu).Object;
        panel.Attach(new FitContent { Width = true, Most = 440 });
        panel.Attach(new Line { Padding = new(24, 14) });
        panel.AddText(text, Look.Body);
        toast.Shift = new(0, -16);
        toast.Stage.Tweens.Value(-16, 0, 0.2f, y => toast.Shift = new(0, y), toast).Ease(Easing.OutCubic);
        toast.FadeTo(1, 0.2f);
        toast.After(seconds, () => toast.FadeTo(0, 0.25f).Then(toast.Destroy));
    }
}

/// <summary>Tells the player something on whatever screen they are, since the one that caused the message may be gone.</summary>
sealed class Toasts(Stage stage, LocalizationService texts)
{
    public void Tell(string text, float seconds = Toast.Seconds) => stage.Overlay.Canvas.Tell(texts.Say(text), seconds);
}
