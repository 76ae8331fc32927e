namespace GinRummy.Game;

/// <summary>What the player sees from the first moment on: the game's name at night, and how far the start is.</summary>
static class FirstPicture
{
    public static ProgressBar Build(SceneObject canvas)
    {
        canvas.AddBackdrop(Look.Night);
        canvas.AddPicture("LogoPixels", 400, 245).At(0, 90);
        return canvas.AddProgressBar(Tone.Gold).Size(320, 18).At(Corner.Bottom, 0, 214);
    }
}
