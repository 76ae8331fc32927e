using SkiaSharp;

namespace GinRummy.Game;

/// <summary>
/// A card of an album: its picture and name in a frame that shows how rare it is. A missing one is a dark shape in the place for it.
/// </summary>
sealed class PictureCard : Component
{
    public const float Width = 146, Height = 200;

    static readonly TextStyle Name = new(16, 700) { Colour = SKColor.Parse("#1C2333"), LineHeight = 1.05f },
        MissingName = Name with { Colour = SKColor.Parse("#B4C3E3") };
    static readonly SKColor Shadow = SKColor.Parse("#25355E");

    Image face = null!, picture = null!;
    Label title = null!;
    SceneObject? mark;

    protected override void Created()
    {
        this.Size(Width, Height);
        face = Object.Add<Image>("Face").Fill();
        picture = Object.Add<Image>("Picture").Size(104, 104).At(Corner.Top, 0, -22);
        title = Object.AddText("", Name).Size(118, 32).At(Corner.Bottom, 0, 28);
        title.Fit = new(Shrinks: true);
    }

    public CollectionItemDTO Item { get; private set; } = new();

    /// <summary>One that the game doesn't know counts as the highest.</summary>
    public int Rarity { get; private set; }

    /// <param name="missing">The player doesn't have the card yet.</param>
    public PictureCard Show(CollectionItemDTO item, LocalizationService texts, bool missing = false)
    {
        Item = item;
        Rarity = item.rarity is > 0 and < CardFaces.Rarities ? item.rarity : CardFaces.Rarities;
        face.Show(missing ? CardFaces.Places[Rarity - 1] : CardFaces.Faces[Rarity - 1]);
        picture.Picture = null;
        (picture.Tint, picture.Grey) = missing ? (Shadow, 1) : (SKColors.White, 0);
        if (item.image is { } image && Stage.Pictures.Has(image)) picture.Show(image);
        texts.Describe(item);
        title.Write(texts.Say("collections.items.collection.item.label"), missing ? MissingName : Name);
        Mark(null);
        return this;
    }

    /// <summary>Puts a short text on its upper edge, above the picture, such as that it is new. Null removes it.</summary>
    public PictureCard Mark(string? text, Tone? tone = null)
    {
        mark?.Destroy();
        mark = text == null ? null : Object.AddRibbon(text, tone).Object.Parent!.At(Corner.TopLeft, -5, 8);
        return this;
    }

    /// <summary>Turns it over to its back, or to its face, at once.</summary>
    public PictureCard TurnTo(bool back)
    {
        face.Show(back ? CardFaces.Back : CardFaces.Faces[Rarity - 1]);
        picture.Object.Active = title.Object.Active = !back;
        return this;
    }

    /// <summary>Turns it face up with an animation.</summary>
    public async Task TurnUp(float seconds)
    {
        await Object.ScaleTo(new System.Numerics.Vector2(0, 1.06f), seconds / 2).Ease(Easing.InCubic);
        if (Object.IsDestroyed) return;
        TurnTo(back: false);
        await Object.ScaleTo(1, seconds / 2).Ease(Easing.OutBack);
    }
}

/// <summary>The paper that the cards are printed on. Each rarity has its own colour and number of gems.</summary>
static class CardFaces
{
    public const int Rarities = 5;

    static readonly SKColor[] Colours = [SKColor.Parse("#93A7C9"), SKColor.Parse("#3DB87C"), SKColor.Parse("#4A89E8"),
        SKColor.Parse("#9059E2"), SKColor.Parse("#EBA52A")];

    static readonly SKColor Ivory = SKColor.Parse("#FFFDF6"), Place = SKColor.Parse("#263759"), Window = SKColor.Parse("#7388B8");

    public static readonly Picture[] Faces = [.. Colours.Select((colour, index) => Paint(canvas =>
    {
        Fill(canvas, 0, 14, Ivory, SKColor.Parse("#F1EADA"));
        Fill(canvas, 7, 9, colour, Mix(colour, SKColors.Black, 0.18f));
        Fill(canvas, 11, 6, Mix(colour, Ivory, 0.72f), Mix(colour, Ivory, 0.86f), bottom: 68);
        Fill(canvas, 11, 6, Ivory, Ivory, top: PictureCard.Height - 64);
        Gems(canvas, index + 1, colour);
    }))];

    public static readonly Picture[] Places = [.. Colours.Select((colour, index) => Paint(canvas =>
    {
        Fill(canvas, 0, 14, Place, SKColor.Parse("#1F2E4D"));
        Fill(canvas, 13, 6, Mix(colour, Window, 0.8f), Mix(colour, Window, 0.9f), bottom: 68);
        using var line = new SKPaint { IsAntialias = true, IsStroke = true, StrokeWidth = 2, Color = colour };
        using var dashes = SKPathEffect.CreateDash([7, 6], 0);
        line.PathEffect = dashes;
        canvas.DrawRoundRect(SKRect.Create(7, 7, PictureCard.Width - 14, PictureCard.Height - 14), 9, 9, line);
        Gems(canvas, index + 1, colour);
    }, isFlat: true))];

    public static readonly Picture Back = Paint(canvas =>
    {
        Fill(canvas, 0, 14, Ivory, SKColor.Parse("#F1EADA"));
        Fill(canvas, 7, 9, SKColor.Parse("#C2455A"), SKColor.Parse("#8E2740"));
        using var line = new SKPaint { IsAntialias = true, IsStroke = true, StrokeWidth = 2, Color = Look.Gold };
        canvas.DrawRoundRect(SKRect.Create(13, 13, PictureCard.Width - 26, PictureCard.Height - 26), 6, 6, line);
        using var gold = new SKPaint { IsAntialias = true, Color = Look.Gold };
        var (x, y) = (PictureCard.Width / 2, PictureCard.Height / 2);
        canvas.DrawCircle(x, y, 30, line);
        for (var i = 0; i < 4; i++)
        {
            Gem(canvas, x, y - 15, 8, gold);
            Gem(canvas, x, y - 60, 5, gold);
            canvas.RotateDegrees(90, x, y);
        }
    });

    static Picture Paint(Action<SKCanvas> draw, bool isFlat = false) => Picture.Paint(PictureCard.Width, PictureCard.Height, canvas =>
    {
        if (!isFlat) Shapes.Shadow(canvas, SKRect.Create(2, 0, PictureCard.Width - 4, PictureCard.Height - 2), 14, 4);
        draw(canvas);
    }, bleed: isFlat ? 0 : 12);

    static void Fill(SKCanvas canvas, float margin, float radius, SKColor above, SKColor below, float top = 0, float bottom = 0)
    {
        var area = new SKRect(margin, Math.Max(margin, top), PictureCard.Width - margin, PictureCard.Height - Math.Max(margin, bottom));
        using var paint = new SKPaint
        {
            IsAntialias = true,
            Shader = SKShader.CreateLinearGradient(new(0, area.Top), new(0, area.Bottom), [above, below], SKShaderTileMode.Clamp)
        };
        canvas.DrawRoundRect(area, radius, radius, paint);
    }

    static void Gems(SKCanvas canvas, int count, SKColor colour)
    {
        using var paint = new SKPaint { IsAntialias = true, Color = colour };
        for (var i = 0; i < count; i++) Gem(canvas, PictureCard.Width / 2 + (i - (count - 1) / 2f) * 13, PictureCard.Height - 18, 5, paint);
    }

    static void Gem(SKCanvas canvas, float x, float y, float size, SKPaint paint)
    {
        using var shape = new SKPathBuilder();
        shape.AddPoly([new(x, y - size * 1.2f), new(x + size, y), new(x, y + size * 1.2f), new(x - size, y)], close: true);
        using var path = shape.Detach();
        canvas.DrawPath(path, paint);
    }

    static SKColor Mix(SKColor a, SKColor b, float part) =>
        new((byte)(a.Red + (b.Red - a.Red) * part), (byte)(a.Green + (b.Green - a.Green) * part),
            (byte)(a.Blue + (b.Blue - a.Blue) * part));
}
