namespace GinRummy.Game;

enum PartKind { Letters, Value, Reference }

/// <param name="Text">Letters, the id of a value with its format, or the key of another text.</param>
readonly record struct TextPart(PartKind Kind, string Text);

/// <summary>A text with placeholders: {id} or {id:format} for a value, {{key}} for another text.</summary>
sealed class Template(string text)
{
    TextPart[]? parts;

    public string Text => text;

    /// <summary>The text, split at its placeholders.</summary>
    public TextPart[] Parts => parts ??= [.. Split(text)];

    /// <summary>The ids of the values and texts that it shows.</summary>
    public IEnumerable<string> Ids => Parts.Where(part => part.Kind != PartKind.Letters).Select(part => part.Text.Split(':')[0]);

    static IEnumerable<TextPart> Split(string text)
    {
        var start = 0;
        for (var open = text.IndexOf('{'); open >= 0; open = text.IndexOf('{', open))
        {
            var isReference = open + 1 < text.Length && text[open + 1] == '{';
            var first = isReference ? open + 2 : open + 1;
            var close = text.IndexOf(isReference ? "}}" : "}", first, StringComparison.Ordinal);
            // A brace that doesn't start a placeholder is an ordinary character.
            if (close <= first || text.AsSpan(first, close - first).ContainsAny('{', '\n'))
            {
                open++;
                continue;
            }
            if (open > start) yield return new(PartKind.Letters, text[start..open]);
            yield return new(isReference ? PartKind.Reference : PartKind.Value, text[first..close]);
            start = open = close + (isReference ? 2 : 1);
        }
        if (start < text.Length) yield return new(PartKind.Letters, text[start..]);
    }
}
