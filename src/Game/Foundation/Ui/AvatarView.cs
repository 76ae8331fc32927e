using SkiaSharp;

namespace GinRummy.Game;

/// <summary>Names or web addresses of a player's picture and its frame.</summary>
sealed record ProfileUrls(string? avatarUrl, string? avatarFrameUrl);

/// <summary>A player's face in its frame, and the level on a badge.</summary>
sealed class AvatarViewInterface
{
    static readonly Picture Badge = Shapes.Pill(Look.Gold, SKColor.Parse("#E59A1F"));
    static readonly TextStyle OnBadge = new(15, 800) { Colour = SKColor.Parse("#5B3704"), EqualDigits = true };

    /// <summary>Shown for players whose picture isn't available.</summary>
    static readonly Picture Nobody = Picture.Paint(96, 96, canvas =>
    {
        canvas.ClipRoundRect(new(SKRect.Create(96, 96), 48), antialias: true);
        canvas.Clear(SKColor.Parse("#2B3E6B"));
        using var figure = new SKPaint { IsAntialias = true, Color = SKColor.Parse("#6479A8") };
        canvas.DrawCircle(48, 38, 17, figure);
        canvas.DrawOval(48, 88, 32, 28, figure);
    });

    /// <summary>How much of its frame a face fills. The frame's ring takes up a fourteenth on each side.</summary>
    public const float FacePart = 6 / 7f;

    ProfileUrls? shown;

    public readonly Image avatarImage, avatarFrameImage;

    /// <summary>Hidden until a level is shown.</summary>
    public readonly SceneObject levelObject;
    public readonly Label levelTextLabel;

    public AvatarViewInterface(SceneObject parent, float size)
    {
        Object = parent.Add("Avatar").Size(size, size);
        avatarImage = Object.Add<Image>("Face").Size(size * FacePart, size * FacePart);
        avatarFrameImage = Object.Add<Image>("Frame").Fill();
        var badge = Math.Clamp(size * 0.36f, 22, 30);
        // In the corner of a large face, the badge would hang beside the round frame.
        var overhang = Math.Min(badge / 12, badge / 2 - size * 0.14f);
        levelObject = Object.Add<Image>("Level").Show(Badge).Size(badge, badge).At(Corner.BottomRight, overhang, -overhang).Object;
        levelObject.Attach(new FitContent { Width = true, Height = false, Least = badge });
        levelObject.Attach(new Line { Padding = new(5, 0), Alignment = Corner.Center });
        levelTextLabel = levelObject.Add<Label>("Text").Write("", OnBadge);
        levelObject.Active = false;
    }

    public SceneObject Object { get; }

    /// <summary>
    /// Shows a player. Until their picture has been loaded, or if it can't be, a neutral one is shown, never that of the previous player.
    /// </summary>
    public void Show(ProfileUrls player)
    {
        if (shown == player) return;
        shown = player;
        avatarImage.Picture = Nobody;
        avatarFrameImage.Picture = null;
        Load(player).Forget();
    }

    async Task Load(ProfileUrls player)
    {
        try { await AvatarHelper.SetAvatar(player, this, Object.Above<Context>()!.Container!.Resolve<IAssetManager>()); }
        catch (Exception error)
        {
            Log.Warn($"A player's picture couldn't be loaded: {error.Message}");
            if (shown == player) shown = null;
        }
    }

    public void ShowLevel(long level)
    {
        levelTextLabel.Text = level.ToString();
        levelObject.Active = true;
    }
}
