namespace GinRummy.Game;

/// <summary>What the player sees from the first moment on: the game's name on a night background, and the loading bar.</summary>
static class FirstPicture
{
    // Read straight from their files, since the list of pictures hasn't been loaded yet.
    static readonly Lazy<Picture> Logo = new(() => Read("LogoPixels.png")), LargeLogo = new(() => Read("LogoLarge.png"));

    public static ProgressBar Build(SceneObject canvas)
    {
        canvas.AddBackdrop(Look.Night);
        canvas.Add<Image>("Logo").Show((canvas.Stage.PixelsPerUnit > 1 ? LargeLogo : Logo).Value).Size(400, 245).At(0, 90);
        return canvas.AddProgressBar(Tone.Gold).Size(320, 18).At(Corner.Bottom, 0, 214);
    }

    static Picture Read(string file) =>
        Picture.FromBytes(File.ReadAllBytes(Path.Combine(AppContext.BaseDirectory, "assets", "pictures", file)));
}
