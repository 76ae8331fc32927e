using SkiaSharp;

namespace GinRummy.Engine;

/// <summary>Shows a text in its object's rectangle. Tags colour and size it and bring in pictures.</summary>
public sealed class Label : Graphic, ISized
{
    readonly TextLayout layout = new();
    char[] letters = [];
    int length;
    string? text = "";
    bool isRead = true;
    SKSize arrangedFor = new(-1, -1);

    /// <summary>The text as it was set, with its tags.</summary>
    public string Text
    {
        get => text ??= new string(letters, 0, length);
        set
        {
            if (Set(value)) text = value;
        }
    }

    public TextStyle Style { get; set { if (field != value) { field = value; Changed(); } } } = new();

    /// <summary>Where the text is placed in the rectangle.</summary>
    public Corner Alignment { get; set { field = value; Changed(); } } = Corner.Center;

    public TextFit Fit { get; set { field = value; Changed(); } }

    /// <summary>Shows tags as they are written, for players' names and messages.</summary>
    public bool IsLiteral { get; set { field = value; Changed(); } }

    /// <summary>Replaces the style's colour, for fades and changes of state.</summary>
    public SKColor? Colour { get; set { field = value; Invalidate(); } }

    /// <summary>How many letters and inline pictures are shown. The others only take up their room.</summary>
    public int MostVisible { get => layout.MostVisible; set { layout.MostVisible = value; Invalidate(); } }

    /// <summary>Letters and inline pictures, without tags.</summary>
    public int LetterCount => Read().Count;

    public float PreferredWidth => Read().PreferredWidth;

    /// <summary>The text as it is laid out now.</summary>
    public TextLayout Layout => Arrange(new(Object.Width, Object.Height));

    public Label Write(string text, TextStyle? style = null, Corner? alignment = null)
    {
        if (style != null) Style = style;
        if (alignment is { } corner) Alignment = corner;
        Text = text;
        return this;
    }

    /// <summary>
    /// Sets a text without making a string of it, for numbers that change quickly. False if the label already had this text.
    /// </summary>
    public bool Set(ReadOnlySpan<char> value)
    {
        if (value.SequenceEqual(letters.AsSpan(0, length))) return false;
        if (value.Length > letters.Length) letters = new char[Math.Max(value.Length, 16)];
        value.CopyTo(letters);
        (length, text) = (value.Length, null);
        Changed();
        return true;
    }

    /// <summary>
    /// For text from players within a text of ours: its tags are shown as they are written. If it is read from right to left, the words,
    /// numbers and brackets beside it are still ours.
    /// </summary>
    public static string Literal(string text)
    {
        text = text.Replace("<", "<\u0001");
        return text.Any(letter => Bidi.WritesLeft(letter)) ? $"{TextParser.QuoteStart}{text}{TextParser.QuoteEnd}" : text;
    }

    /// <summary>A text of ours without the marks of <see cref="Literal"/>, for places that have no labels, such as the clipboard.</summary>
    public static string Plain(string text) =>
        string.Concat(text.Where(letter => letter is not ('\u0001' or TextParser.QuoteStart or TextParser.QuoteEnd)));

    void Changed()
    {
        isRead = false;
        if (Object == null!) return;
        Stage.Layouts.Changed(Object);
        if (Fit.Overflows) Invalidate();
        // Nothing moves, so only the letters are drawn again, with a margin for long ones and shadows that go beyond the edges.
        else if (Object.IsActive && !Object.Scene.IsCovered) Stage.Invalidate(Object, Style.Size);
    }

    TextLayout Read()
    {
        if (isRead) return layout;
        layout.Set(letters.AsSpan(0, length), Style, IsLiteral ? null : Stage.Pictures.InText);
        isRead = true;
        arrangedFor = new(-1, -1);
        return layout;
    }

    TextLayout Arrange(SKSize size)
    {
        Read();
        if (arrangedFor == size) return layout;
        layout.Arrange(size, Alignment, Fit);
        arrangedFor = size;
        return layout;
    }

    public Wish Measure(Axis axis)
    {
        if (axis == Axis.Horizontal) return new(0, MathF.Ceiling(PreferredWidth));
        var height = MathF.Ceiling(Arrange(new(Object.Width, float.MaxValue)).Size.Height);
        // Smaller letters need less room in both directions.
        var smallest = Fit.Shrinks ? Math.Min(1, TextLayout.LeastSize / Style.Size) : 1;
        return new(height * smallest * smallest, height);
    }

    public override void Draw(Painter painter)
    {
        if (length > 0) painter.Draw(Arrange(painter.Size), default, Colour);
    }
}
