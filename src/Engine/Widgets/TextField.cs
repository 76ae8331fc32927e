using System.Collections;
using System.Numerics;
using SkiaSharp;

namespace GinRummy.Engine;

/// <summary>Takes typed text. It draws the text, the cursor and the selection; the frame around them is a separate picture.</summary>
public sealed class TextField : Graphic, IKeyTarget, IPointerTarget
{
    static readonly SKColor SelectionColour = new(0x58, 0xC7, 0xFF, 0x66);

    readonly TextLayout layout = new();
    readonly EditedText edited = new();

    /// <summary>The text that an input method is still composing.</summary>
    string composed = "";

    /// <summary>The last key, if it was meant for the input method.</summary>
    Key foreign;

    SKSize arrangedFor = new(-1, -1);
    SKPoint scroll;
    bool blink;
    Routine? blinking;
    (double Time, int Index) press = (double.MinValue, 0);

    /// <summary>Raised with the new text by every change, even from code.</summary>
    public Signal<string> Changed { get; } = new();

    /// <summary>Raised by the enter key, which then ends the typing.</summary>
    public Signal<string> Submitted { get; } = new();

    /// <summary>Raised when something was typed or pasted that the field doesn't take.</summary>
    public Signal Refused { get; } = new();

    public Signal<bool> Focused { get; } = new();

    public string Text
    {
        get => edited.Text;
        set
        {
            var before = Text;
            SetSilently(value);
            if (Text != before) Changed.Invoke(Text);
        }
    }

    /// <summary>Shown, in its own colour, while there is no text.</summary>
    public string Placeholder { get; set { field = value; Arrange(); } } = "";
    public SKColor PlaceholderColour { get; set { field = value; Invalidate(); } } = new(0x9F, 0xB1, 0xD1);
    public TextStyle Style { get; set { field = value; Arrange(); } } = new();
    public Padding Padding { get; set { field = value; Arrange(); } } = new(14, 8);

    /// <summary>Lets the text break into lines. The enter key starts a new one instead of submitting, if that is accepted.</summary>
    public bool HasLines { get; set { field = value; Arrange(); } }

    bool TakesLines => HasLines && Accepts?.Invoke('\n') != false;

    /// <summary>Shows dots instead of what is typed, and prevents copying it.</summary>
    public bool IsSecret { get; set { field = value; Arrange(); } }

    /// <summary>The greatest number of characters; 0 for no limit.</summary>
    public int Limit { get; set; }

    /// <summary>Says which typed or pasted characters are taken. The others are dropped.</summary>
    public Func<char, bool>? Accepts { get; set; }

    /// <summary>Whether the player can go on typing after a tap elsewhere, such as on a button that sends the text.</summary>
    public bool KeepsFocus { get; set; }

    public bool Interactable { get; set; } = true;

    public bool HasFocus { get; private set; }
    public bool Answers => Interactable && Object.IsInteractable;
    public string Selection => edited.Selection;

    /// <summary>Sets the text without raising <see cref="Changed"/>.</summary>
    public void SetSilently(string? value)
    {
        edited.Set(value ?? "");
        Arrange();
    }

    public void Focus()
    {
        if (Answers && IsRunning) Stage.Keyboard.SetFocus(this);
    }

    public void Select(int from, int to)
    {
        edited.Select(from, to);
        ShowCursor();
    }

    void IKeyTarget.FocusChanged(bool focused)
    {
        if (HasFocus == focused) return;
        if (!focused && KeepsFocus && IsRunning && Stage.Keyboard.Focus == null)
        {
            Stage.Keyboard.SetFocus(this);
            return;
        }
        HasFocus = focused;
        composed = "";
        if (focused) blinking = Stage.Routines.Start(Blink(), this);
        else blinking?.Stop();
        Arrange();
        if (!focused) Stage.Window.ShowTextInput(null);
        Focused.Invoke(focused);
    }

    protected override void OnDisabled()
    {
        if (HasFocus) Stage.Keyboard.SetFocus(null);
    }

    IEnumerator Blink()
    {
        while (true)
        {
            yield return Wait.RealSeconds(0.55f);
            blink = !blink;
            Invalidate();
        }
    }

    public bool On(KeyEvent key)
    {
        switch (key.Kind)
        {
            case KeyEventKind.Text: Insert(key.Text); return true;
            case KeyEventKind.Composition:
                composed = key.Text;
                Arrange();
                return true;
            case KeyEventKind.Pressed:
                // On macOS the window also reports the keys with which a player chooses or cancels what is being composed.
                foreign = composed == "" ? Key.Unknown : key.Key;
                return composed != "" || Press(key.Key, key.Modifiers);
            default: return foreign != Key.Unknown && key.Key == foreign;
        }
    }

    bool Press(Key key, KeyModifiers modifiers)
    {
        var select = modifiers.HasFlag(KeyModifiers.Shift);
        var command = (modifiers & (KeyModifiers.Control | KeyModifiers.Command)) != 0;
        // On a Mac, Option takes a whole word, and Command everything up to the end.
        var word = (modifiers & (KeyModifiers.Control | KeyModifiers.Option)) != 0;
        var (before, after) = modifiers.HasFlag(KeyModifiers.Command) ? (0, Text.Length) : (edited.Before(word), edited.After(word));
        switch (key)
        {
            case Key.Left when edited.HasSelection && !select: Move(edited.Start, select); break;
            case Key.Right when edited.HasSelection && !select: Move(edited.End, select); break;
            case Key.Left: Move(before, select); break;
            case Key.Right: Move(after, select); break;
            case Key.Up or Key.Down when HasLines: MoveLine(key == Key.Up ? -1 : 1, select); break;
            case Key.Home or Key.End when HasLines && !word: MoveLine(0, select, key == Key.Home ? 0 : Object.Width); break;
            case Key.Home or Key.Up: Move(0, select); break;
            case Key.End or Key.Down: Move(Text.Length, select); break;
            case Key.Backspace: Delete(before); break;
            case Key.Delete: Delete(after); break;
            case Key.Enter when TakesLines: Insert("\n"); break;
            case Key.Enter:
                Submitted.Invoke(Text);
                if (HasFocus) Stage.Keyboard.SetFocus(null);
                break;
            case Key.Tab: FocusNeighbour(select ? -1 : 1); break;
            case Key.A when command: Select(0, Text.Length); break;
            case Key.C when command: Copy(); break;
            case Key.X when command:
                Copy();
                Delete(edited.Cursor);
                break;
            case Key.V when command: Insert(TakesLines ? Stage.Window.Clipboard : InOneLine(Stage.Window.Clipboard)); break;
            default: return false;
        }
        return true;
    }

    /// <summary>Goes to the next interactable field on the screen, or to the previous one. After the last comes the first.</summary>
    void FocusNeighbour(int step)
    {
        var fields = Object.Scene.Roots.SelectMany(root => root.All<TextField>(inactiveToo: false))
            .Where(field => field == this || field.Answers).ToList();
        var next = fields[(fields.IndexOf(this) + step + fields.Count) % fields.Count];
        next.Focus();
        next.Select(0, next.Text.Length);
    }

    void Copy()
    {
        if (edited.HasSelection && !IsSecret) Stage.Window.Clipboard = Selection;
    }

    static string InOneLine(string text) => text.Trim('\r', '\n').ReplaceLineEndings(" ");

    /// <summary>Replaces the selection with text, as far as the filter and the limit allow.</summary>
    public void Insert(string typed)
    {
        composed = "";
        var accepted =
            string.Concat(typed.Where(letter => (letter == '\n' ? HasLines : !char.IsControl(letter)) && Accepts?.Invoke(letter) != false));
        var room = Limit > 0 ? Math.Max(0, Limit - (Text.Length - Selection.Length)) : int.MaxValue;
        if (accepted.Length > room) accepted = accepted[..(room > 0 && char.IsHighSurrogate(accepted[room - 1]) ? room - 1 : room)];
        if (accepted.Length > 0) Replace(accepted);
        else Arrange();
        if (Accepts != null && !typed.All(Accepts)) Refused.Invoke();
    }

    /// <summary>Deletes the selection, or else everything from the cursor to an index.</summary>
    void Delete(int to)
    {
        if (!edited.HasSelection) edited.Move(to, select: true);
        if (edited.HasSelection) Replace("");
    }

    void Replace(string with)
    {
        edited.Replace(with);
        Arrange();
        Changed.Invoke(Text);
    }

    void Move(int to, bool select)
    {
        edited.Move(to, select);
        ShowCursor();
    }

    /// <param name="x">Where in the line; null for the same place as in this one.</param>
    void MoveLine(int lines, bool select, float? x = null)
    {
        var place = Read().CaretAt(edited.Cursor);
        Move(IndexAt(new SKPoint(x ?? place.Left, place.MidY + lines * place.Height)), select);
    }

    public bool Wants(PointerEventKind kind) =>
        kind is PointerEventKind.Down or PointerEventKind.BeginDrag or PointerEventKind.Drag or PointerEventKind.EndDrag;

    public void On(PointerEvent touch)
    {
        if (!Answers || touch.Kind == PointerEventKind.EndDrag) return;
        Focus();
        var index = IndexAt(touch.Position);
        Move(index, select: touch.Kind != PointerEventKind.Down);
        if (touch.Kind != PointerEventKind.Down) return;
        if (index == press.Index && touch.PressTime - press.Time < 0.4)
        {
            edited.SelectWord(index);
            ShowCursor();
        }
        press = (touch.PressTime, index);
    }

    int IndexAt(Vector2 point)
    {
        var (own, rect) = (Object.FromWorld(point), Object.Rect);
        return IndexAt(new SKPoint(own.X - rect.Left - Padding.Left, rect.Top - own.Y - Padding.Top) + scroll);
    }

    /// <summary>What is shown, such as the placeholder, may be longer than the text.</summary>
    int IndexAt(SKPoint place) => Math.Min(Read().IndexAt(place, Text.Length), Text.Length);

    void Arrange()
    {
        arrangedFor = new(-1, -1);
        if (Object != null!) ShowCursor();
    }

    /// <summary>What is being composed takes the place of the selection.</summary>
    int Caret => composed == "" ? edited.Cursor : edited.Start + composed.Length;

    TextLayout Read()
    {
        var room = new SKSize(Object.Width - Padding.Left - Padding.Right, Object.Height - Padding.Top - Padding.Bottom);
        if (room == arrangedFor) return layout;
        arrangedFor = room;
        var shown = composed == "" ? Text : Text[..edited.Start] + composed + Text[edited.End..];
        layout.Set(shown == "" ? Placeholder : IsSecret ? new('•', shown.Length) : shown, Style);
        if (HasLines) layout.Arrange(new(room.Width, float.MaxValue), Corner.TopLeft, new(Overflows: true));
        else layout.Arrange(new(float.MaxValue, room.Height), Corner.Left, new(SingleLine: true, Overflows: true));
        return layout;
    }

    /// <summary>Scrolls the text until the cursor is in sight, and tells the input method where it is.</summary>
    void ShowCursor()
    {
        blink = false;
        Invalidate();
        if (!HasFocus) return;
        var caret = Read().CaretAt(Caret);
        scroll = new(
            Math.Clamp(scroll.X, caret.Left - arrangedFor.Width + 2, caret.Left),
            HasLines ? Math.Clamp(scroll.Y, Math.Min(caret.Top, caret.Bottom - arrangedFor.Height), caret.Top) : 0);
        scroll.X = Math.Max(0, Math.Min(scroll.X, layout.Size.Width - arrangedFor.Width + 2));
        var corner = Stage.ToWindow(Object.WorldBounds is var bounds ? new(bounds.Left, bounds.Top) : default);
        var scale = Stage.PixelsPerUnit;
        Stage.Window.ShowTextInput(SKRect.Create(
            corner.X + (Padding.Left + caret.Left - scroll.X) * scale, corner.Y + (Padding.Top + caret.Top - scroll.Y) * scale, 2 * scale,
            caret.Height * scale));
    }

    public override void Draw(Painter painter)
    {
        var canvas = painter.Canvas;
        Read();
        canvas.Save();
        canvas.ClipRect(SKRect.Create(Padding.Left, Padding.Top, arrangedFor.Width, arrangedFor.Height));
        var at = new SKPoint(Padding.Left - scroll.X, Padding.Top - scroll.Y);
        var isEmpty = Text.Length + composed.Length == 0;
        if (HasFocus && edited.HasSelection && composed == "") DrawSelection(painter, at);
        painter.Draw(layout, at, isEmpty ? PlaceholderColour : null);
        if (HasFocus)
        {
            var caret = layout.CaretAt(Caret);
            caret.Offset(at);
            if (composed.Length > 0)
            {
                var from = layout.CaretAt(edited.Start).Left + at.X;
                painter.Fill(new(from, caret.Bottom - 2, caret.Left, caret.Bottom - 1), Style.Colour);
            }
            if (!blink) painter.Fill(SKRect.Create(caret.Left, caret.Top + 1, 2, caret.Height - 2), Style.Colour);
        }
        canvas.Restore();
    }

    void DrawSelection(Painter painter, SKPoint at)
    {
        var (first, last) = (layout.CaretAt(edited.Start), layout.CaretAt(edited.End));
        for (var top = first.Top; top <= last.Top + 0.5f; top += first.Height)
        {
            var left = top == first.Top ? first.Left : 0;
            var right = top + 0.5f >= last.Top ? last.Left : arrangedFor.Width;
            painter.Fill(new SKRect(at.X + left, at.Y + top, at.X + right, at.Y + top + first.Height).Standardized, SelectionColour);
        }
    }
}
