using SkiaSharp;

namespace GinRummy.Engine;

/// <summary>The content of a window, which also receives its events. The <see cref="Stage"/> is one.</summary>
/// <remarks>All calls come from the main thread. Positions are pixels from the window's upper left corner.</remarks>
public interface IWindowContent
{
    /// <summary>The drawable size in pixels, and how many pixels make up one density-independent unit.</summary>
    void Resized(int width, int height, float density);

    void PointerMoved(SKPoint position);
    void PointerPressed(SKPoint position);
    void PointerReleased(SKPoint position);

    /// <summary>The mouse has left the window, or the finger the screen.</summary>
    /// <param name="isCancelled">The system has taken the finger's gesture for itself, such as a swipe with three fingers.</param>
    void PointerLeft(bool isCancelled = false);

    /// <summary>The wheel or touchpad, in lines; positive y scrolls up.</summary>
    void Scrolled(SKPoint position, float x, float y);

    void KeyPressed(Key key, KeyModifiers modifiers);
    void KeyReleased(Key key);

    /// <summary>Text typed on the keyboard or committed by an input method.</summary>
    void TextEntered(string text);

    /// <summary>Text an input method is still composing; empty when it is done.</summary>
    void TextComposed(string text);

    /// <summary>The player has switched to another window. What the pointer does there doesn't concern the game.</summary>
    void Left();

    void Minimised();
    void Restored();

    /// <summary>Whether anybody can see the window. If not, it may only be covered by others, and is still in use.</summary>
    void Seen(bool isSeen);

    void SoundDeviceRemoved(uint device);

    /// <summary>The player wants to close the window. The content may have something to ask first, and then the window stays open.</summary>
    bool MayClose();

    /// <summary>The window has been closed, or shows something else from now on.</summary>
    void Closing();

    /// <summary>Runs everything that is due. True if the picture changed and has to be drawn.</summary>
    bool Advance();

    /// <summary>
    /// How long the window may sleep before the next <see cref="Advance"/>, unless an event or <see cref="IWindow.Wake"/> comes.
    /// </summary>
    TimeSpan UntilNextFrame { get; }

    /// <summary>The most frames per second, however many events arrive.</summary>
    int FrameRate { get; }

    void Draw(SKCanvas canvas);

    /// <summary>
    /// The part of the picture, in pixels, that the last <see cref="Advance"/> has changed; null if that may be all of it.
    /// </summary>
    SKRectI? Outdated { get; }
}

/// <summary>What the stage needs from the window around it. A stage without a screen has a <see cref="MemoryWindow"/>.</summary>
public interface IWindow
{
    /// <summary>Wakes the main thread. The only member that may be called from any thread.</summary>
    void Wake();

    /// <summary>Brings the window to the front, even if it is minimised.</summary>
    void Raise();

    /// <summary>Ends the program after this frame.</summary>
    void Close();

    /// <summary>After this frame, makes what the window shows instead, and then ends what it has shown.</summary>
    void Replace(Func<IWindowContent> create);

    /// <summary>Opens or closes text input. An input method may show its candidates beside the area, which is in pixels.</summary>
    void ShowTextInput(SKRect? area);

    /// <summary>A copy of what the window shows, for use until the next one is taken. Null if there is none.</summary>
    SKImage? TakePicture();

    string Clipboard { get; set; }

    /// <summary>Drawn on a graphics card or its emulation; null when drawing into memory.</summary>
    GRContext? Graphics { get; }

    GraphicsCard Card { get; }

    /// <summary>Raised when a picture has appeared in the window, with the time that the whole frame took.</summary>
    event Action<TimeSpan>? Shown;
}

/// <summary>The device that draws the picture.</summary>
public sealed record GraphicsCard(string Name, string Vendor, string Version, int MemoryMegabytes)
{
    public static readonly GraphicsCard None =
        new("Processor", "None", "", (int)(GC.GetGCMemoryInfo().TotalAvailableMemoryBytes >> 20));
}
