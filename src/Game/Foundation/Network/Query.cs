namespace GinRummy.Game;

/// <summary>A question in GraphQL, beside the record that its answer is read into. It asks for every field that the record has.</summary>
sealed class Query<TAnswer>(string text)
{
    readonly string text = text.ReplaceLineEndings(" ");

    public static implicit operator Query<TAnswer>(string text) => new(text);
    public static implicit operator string(Query<TAnswer> query) => query.text;

    public override string ToString() => text;
}

/// <summary>A change that is asked for in GraphQL, by one call. The record holds what the call answers.</summary>
sealed class Mutation<TAnswer>(string text)
{
    readonly string text = text.ReplaceLineEndings(" ");

    public static implicit operator Mutation<TAnswer>(string text) => new(text);

    public override string ToString() => text;
}
