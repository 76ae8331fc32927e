namespace GinRummy.Game;

/// <summary>
/// A GraphQL query, together with the type of record that its answer is read into. Nothing is asked for just in case: a server refuses the
/// whole call because of a single field that it doesn't know.
/// </summary>
sealed class Query<TAnswer>(string text)
{
    readonly string text = text.ReplaceLineEndings(" ");

    public static implicit operator Query<TAnswer>(string text) => new(text);
    public static implicit operator string(Query<TAnswer> query) => query.text;

    public override string ToString() => text;
}

/// <summary>A GraphQL mutation with a single call, together with the type of record for its answer.</summary>
sealed class Mutation<TAnswer>(string text)
{
    readonly string text = text.ReplaceLineEndings(" ");

    public static implicit operator Mutation<TAnswer>(string text) => new(text);

    public override string ToString() => text;
}
