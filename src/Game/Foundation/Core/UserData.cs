using System.Reflection;

namespace GinRummy.Game;

/// <summary>
/// The player's document: all that the server knows about the player, and how it wants the game to behave. Each feature declares its
/// own fields beside its code, and takes them over on <see cref="UserDataReadyAction"/>.
/// </summary>
sealed record AllUserData
{
    public VelloranUserData? me;
    public VelloranConfiguration configuration = new();
    public VelloranUrls? urls;
}

/// <summary>The player's document has come: at the start, and whenever it was loaded anew.</summary>
sealed record UserDataReadyAction(VelloranUserData userData, VelloranConfiguration configuration, VelloranUrls? urls) : Action;

/// <summary>Every feature has taken over its part of the document. Whatever reads the parts of several features waits for this.</summary>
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

/// <summary>Where the lobby and the files for download are. Without a scheme they are reached over TLS.</summary>
sealed record VelloranUrls(string? lobby = null, string? media = null);

/// <summary>Asks for the player's document, or for some of it.</summary>
static class Document
{
    /// <summary>The named fields, with all that belongs to them.</summary>
    public static Query<TAnswer> Query<TAnswer>(params string[] names) => $"{{me {{{FieldsOf<VelloranUserData>(names)}}}}}";

    /// <summary>What a query has to say to get some of a record's fields, or all if none is named.</summary>
    public static string FieldsOf<T>(params string[] names) => string.Join(' ',
        from field in typeof(T).GetFields()
        where names.Length == 0 || names.Contains(field.Name)
        select field.GetCustomAttribute<AsksAttribute>() is { } asks ? $"{field.Name} {{{asks.Parts}}}" : field.Name);
}

/// <summary>Names what the server shall tell of a field that has parts of its own.</summary>
[AttributeUsage(AttributeTargets.Field)]
sealed class AsksAttribute(string parts) : Attribute
{
    public string Parts => parts;
}

/// <summary>The experiments that the player takes part in.</summary>
sealed record Splittest { public FeatureFlag[] features = []; }

sealed record FeatureFlag { public string name = ""; }

partial struct AppState
{
    /// <summary>Names of the experiments that the player takes part in.</summary>
    public List<string>? featureFlags;

    public VelloranUrls? urls;
}
