using System.Numerics;

namespace GinRummy.Engine;

/// <summary>Scrolls one object that is longer than the view. Its length follows what is in it.</summary>
public sealed class ScrollView : Scroller, IArranges
{
    /// <summary>The object that is scrolled. If another one replaces it, the old one stays where it was.</summary>
    public SceneObject Content
    {
        get;
        set
        {
            field = value;
            Anchor();
        }
    } = null!;

    public override Axis Direction
    {
        get => base.Direction;
        set
        {
            base.Direction = value;
            if (Content != null!) Anchor();
        }
    }

    public override double ContentLength => Direction == Axis.Vertical ? Content.Height : Content.Width;

    protected override void Created()
    {
        base.Created();
        Content = Object.Add("Content");
    }

    void Anchor()
    {
        Hang(Content);
        Content.SizeDelta = Vector2.Zero;
        var fit = Content.Get<FitContent>() ?? Content.Attach<FitContent>();
        (fit.Width, fit.Height) = (Direction == Axis.Horizontal, Direction == Axis.Vertical);
        Place();
    }

    protected override void Place() =>
        Content.Position = Direction == Axis.Vertical ? new(0, (float)Offset) : new((float)-Offset, 0);

    /// <summary>Content that has become shorter may have to move back into sight.</summary>
    public void Arrange(Axis axis) => Wake();
}
