using SkiaSharp;

namespace GinRummy.Game;

/// <summary>A player's face in its frame, and the level on a badge.</summary>
sealed class AvatarViewInterface
{
    static readonly Picture Badge = Shapes.Pill(Look.Gold, SKColor.Parse("#E59A1F"));
    static readonly TextStyle OnBadge = new(13, 800) { Colour = SKColor.Parse("#5B3704"), EqualDigits = true };

    public readonly Image avatarImage, avatarFrameImage;

    /// <summary>Hidden until somebody shows a level.</summary>
    public readonly SceneObject levelObject;
    public readonly Label levelTextLabel;

    public AvatarViewInterface(SceneObject parent, float size)
    {
        Object = parent.Add("Avatar").Size(size, size);
        // The frame's ring takes a fourteenth on each side.
        avatarImage = Object.Add<Image>("Face").Size(size * 6 / 7, size * 6 / 7);
        avatarFrameImage = Object.Add<Image>("Frame").Fill();
        var badge = Math.Clamp(size * 0.36f, 22, 30);
        levelObject = Object.Add<Image>("Level").Show(Badge).Size(badge, badge).At(Corner.BottomRight, badge / 12, -badge / 12).Object;
        levelTextLabel = levelObject.Add<Label>("Text").Write("", OnBadge).Fill(2, 0, 2, 0);
        levelTextLabel.Fit = new(SingleLine: true, Shrinks: true);
        levelObject.Active = false;
    }

    public SceneObject Object { get; }

    public void ShowLevel(long level)
    {
        levelTextLabel.Text = level.ToString();
        levelObject.Active = true;
    }
}
