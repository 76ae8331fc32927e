using SkiaSharp;

namespace GinRummy.Game;

/// <summary>Stickers that consist of words.</summary>
static class StickerArt
{
    static readonly Picture Bubble = Shapes.Panel(18, SKColors.White, SKColor.Parse("#E9EEF8"), shadow: 5);

    public static SceneObject Words(SceneObject parent)
    {
        var bubble = parent.Add<Image>("Bubble").Show(Bubble).Size(136, 60).Object;
        bubble.AddText("", new(18, 800) { Colour = SKColor.Parse("#1C2333"), LineHeight = 1.05f })
            .Fill(8, 4, 8, 4).Fit = new(Shrinks: true);
        return bubble;
    }

    /// <summary>Writes a text on a sticker, and hides it if there is none.</summary>
    public static SceneObject Write(SceneObject view, string? text)
    {
        if (view.Find<Label>() is { } label)
        {
            label.Text = text ?? "";
            view.Active = !string.IsNullOrWhiteSpace(text);
        }
        return view;
    }

    public static SceneObject Icon(SceneObject parent) => parent.Add<Image>("Words").Show("Chat").Fill().Object;
}
