using SkiaSharp;

namespace GinRummy.Engine;

/// <summary>Shows a picture as large as its object, or nothing while it has none.</summary>
public sealed class Image : Graphic, ISized
{
    Task<Picture>? awaited;

    public Picture? Picture
    {
        get;
        set
        {
            awaited = null;
            if (field == value) return;
            field = value;
            Stage.Layouts.Changed(Object);
            Invalidate();
        }
    }

    /// <summary>Multiplies the picture's colours.</summary>
    public SKColor Tint { get; set { field = value; Invalidate(); } } = SKColors.White;

    /// <summary>From 0, in colour, to 1, without any: for things that can't be used now.</summary>
    public float Grey { get; set { field = value; Invalidate(); } }

    /// <summary>Keeps the picture's proportions and leaves the rest of the rectangle empty.</summary>
    public bool KeepsShape { get; set { field = value; Invalidate(); } } = true;

    /// <summary>Keeps the picture's proportions and fills the whole rectangle, even if the picture reaches beyond the edges.</summary>
    public bool Covers { get; set { field = value; Invalidate(); } }

    public Image Show(Picture? picture)
    {
        Picture = picture;
        return this;
    }

    /// <summary>Shows a picture as soon as it has been read. Null or empty: there is none.</summary>
    public Image Show(string? name)
    {
        if (string.IsNullOrEmpty(name)) return Show(picture: null);
        var isInNewRow = Stage.IsFillingRow;
        // After an await, code continues on the main thread only if it began within a frame. Called from elsewhere, loading waits for one.
        if (SynchronizationContext.Current == Stage.Context) _ = Load();
        else
        {
            var turn = awaited = new TaskCompletionSource<Picture>().Task;
            Stage.Post(() => { if (awaited == turn) _ = Load(); });
        }
        return this;

        async Task Load()
        {
            var pictures = Stage.Pictures;
            var coming = pictures.Load(name);
            if (!coming.IsCompletedSuccessfully)
            {
                // A download may take long, and what the image was about before would be wrong.
                if (pictures.IsFromElsewhere(name)) Picture = pictures.FindAtHand(name);
                else if (isInNewRow) Picture = null;
            }
            try { await Show(coming); }
            // Nobody here can help it if a download fails.
            catch (Exception error) { if (!pictures.IsFromElsewhere(name)) Stage.Report(error); }
        }
    }

    /// <summary>
    /// Shows a picture once it has arrived. If that fails, the old one stays and the task fails. If another picture has been asked for in
    /// the meantime, this one is ignored.
    /// </summary>
    public async Task Show(Task<Picture> coming)
    {
        awaited = coming;
        try
        {
            var picture = await coming;
            if (awaited == coming && !Object.IsDestroyed) Picture = picture;
        }
        catch when (awaited != coming) { }
    }

    public override void Draw(Painter painter)
    {
        if (Picture is not { } picture) return;
        var area = SKRect.Create(painter.Size);
        if (Covers) area = area.AspectFill(picture.Size);
        else if (KeepsShape && !picture.IsStretchable) area = area.AspectFit(picture.Size);
        painter.Draw(picture, area, Tint, Grey);
    }

    public Wish Measure(Axis axis)
    {
        var size = Picture switch
        {
            null => 0,
            { IsStretchable: true } picture => axis == Axis.Horizontal ? 2 * picture.Border.Width : 2 * picture.Border.Height,
            var picture => axis == Axis.Horizontal ? picture.Size.Width : picture.Size.Height,
        };
        return new(0, size);
    }
}

/// <summary>Fills its object with one colour.</summary>
public sealed class Shade : Graphic
{
    public SKColor Colour { get; set { field = value; Invalidate(); } } = SKColors.Black;

    public override void Draw(Painter painter) => painter.Fill(SKRect.Create(painter.Size), Colour);
}
