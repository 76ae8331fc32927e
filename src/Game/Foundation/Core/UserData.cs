using System.Reflection;

namespace GinRummy.Game;

/// <summary>
/// The player's document: everything that the server knows about the player, and how it wants the game to behave. Each feature declares its
/// own fields beside its code, and reads them on <see cref="UserDataReadyAction"/>.
/// </summary>
sealed record AllUserData
{
    public VelloranUserData? me;
    public VelloranConfiguration configuration = new();
    public VelloranUrls? urls;
}

/// <summary>The player's document has arrived: at the start, and whenever it is reloaded.</summary>
/// <param name="isCounted">False if it was only reloaded to be sure, which our statistics leave out.</param>
sealed record UserDataReadyAction(
    VelloranUserData userData, VelloranConfiguration configuration, VelloranUrls? urls, bool isCounted = true) : Action;

/// <summary>Every feature has read its part of the document. Code that needs the parts of several features waits for this.</summary>
sealed record UserDataTakenAction : Action;

/// <summary>The document's part about the player. A feature whose field is null stays off.</summary>
sealed partial record VelloranUserData
{
    public string? userId;

    [Asks("features {name}")]
    public Splittest? splittests;
}

/// <summary>The server's settings, one block for each feature that reads them.</summary>
sealed partial record VelloranConfiguration { public TrackingConfig? tracking_config; }

/// <summary>The addresses of the lobby and of the files for download. Without a scheme, they use TLS.</summary>
sealed record VelloranUrls(string? lobby = null, string? media = null);

/// <summary>Queries for the player's document, or parts of it.</summary>
static class Document
{
    /// <summary>
    /// A query for the named fields. Each is asked for with all its parts, as at the start, even where some would do: so whoever reads a
    /// reloaded field finds everything in it.
    /// </summary>
    public static Query<TAnswer> Query<TAnswer>(params string[] names) => $"{{me {{{FieldsOf<VelloranUserData>(names)}}}}}";

    /// <summary>The part of a query that asks for some of a record's fields, or for all if none are named.</summary>
    public static string FieldsOf<T>(params string[] names) => string.Join(' ',
        from field in typeof(T).GetFields()
        where names.Length == 0 || names.Contains(field.Name)
        select field.GetCustomAttribute<AsksAttribute>() is { } asks ? $"{field.Name} {{{asks.Parts}}}" : field.Name);
}

/// <summary>The parts to ask for, for a field that has parts of its own.</summary>
[AttributeUsage(AttributeTargets.Field)]
sealed class AsksAttribute(string parts) : Attribute
{
    public string Parts => parts;
}

/// <summary>The experiments that the player is part of.</summary>
sealed record Splittest { public FeatureFlag[] features = []; }

sealed record FeatureFlag { public string name = ""; }

partial struct AppState
{
    /// <summary>The names of the experiments that the player is part of.</summary>
    public List<string>? featureFlags;

    public VelloranUrls? urls;
}
