using System.Globalization;

namespace GinRummy.Engine;

/// <summary>A text with a cursor in it. The text between the cursor and the anchor is selected.</summary>
sealed class EditedText
{
    int anchor;

    public string Text { get; private set; } = "";
    public int Cursor { get; private set; }

    public bool HasSelection => Cursor != anchor;
    public int Start => Math.Min(Cursor, anchor);
    public int End => Math.Max(Cursor, anchor);
    public string Selection => Text[Start..End];

    public void Set(string text)
    {
        Text = text;
        Cursor = anchor = text.Length;
    }

    /// <param name="select">The anchor stays where it is.</param>
    public void Move(int to, bool select)
    {
        Cursor = to;
        if (!select) anchor = to;
    }

    public void Select(int from, int to) => (anchor, Cursor) = (Math.Clamp(from, 0, Text.Length), Math.Clamp(to, 0, Text.Length));

    public void SelectWord(int index)
    {
        (anchor, Cursor) = (index, index);
        while (anchor > 0 && char.IsLetterOrDigit(Text[anchor - 1])) anchor--;
        while (Cursor < Text.Length && char.IsLetterOrDigit(Text[Cursor])) Cursor++;
    }

    /// <summary>Replaces the selection.</summary>
    public void Replace(string with)
    {
        var start = Start;
        Text = string.Concat(Text.AsSpan(0, start), with, Text.AsSpan(End));
        Cursor = anchor = start + with.Length;
    }

    /// <summary>Where the next letter after the cursor ends, or the next word.</summary>
    public int After(bool word)
    {
        var index = Cursor;
        if (!word) return StepFrom(index);
        while (index < Text.Length && !char.IsLetterOrDigit(Text[index])) index++;
        while (index < Text.Length && char.IsLetterOrDigit(Text[index])) index++;
        return index;
    }

    /// <summary>Where the letter before the cursor begins, or the word.</summary>
    public int Before(bool word)
    {
        var index = Cursor;
        if (!word)
        {
            var last = 0;
            for (var i = 0; i < index; i = StepFrom(i)) last = i;
            return last;
        }
        while (index > 0 && !char.IsLetterOrDigit(Text[index - 1])) index--;
        while (index > 0 && char.IsLetterOrDigit(Text[index - 1])) index--;
        return index;
    }

    /// <summary>Steps over what looks like one letter, however many characters it is made of.</summary>
    int StepFrom(int index) => index < Text.Length ? index + StringInfo.GetNextTextElementLength(Text, index) : index;
}
