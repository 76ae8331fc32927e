namespace GinRummy.Server;

/// <summary>What the program that starts a server decides about it.</summary>
public sealed record ServerOptions
{
    /// <summary>Players are kept here. Without a folder they are lost when the server ends.</summary>
    public string? DataFolder { get; init; }

    /// <summary>Holds the folders "server" with our settings and "media" with what clients load from us.</summary>
    public string AssetFolder { get; init; } = Path.Combine(AppContext.BaseDirectory, "assets");

    /// <summary>Changes some of our settings, such as how long everything takes.</summary>
    public string? SettingsFile { get; init; }

    /// <summary>
    /// Takes an option with its value out of a command line, such as "--settings" and the file after it. An option without one stays there.
    /// </summary>
    public static string? Take(string option, List<string> words)
    {
        var place = words.IndexOf(option);
        if (place < 0 || words.ElementAtOrDefault(place + 1) is not { Length: > 0 } value || value.StartsWith("--")) return null;
        words.RemoveRange(place, 2);
        return value;
    }

    /// <summary>0 takes any free port.</summary>
    public int Port { get; init; }

    public TimeProvider Time { get; init; } = TimeProvider.System;

    /// <summary>Makes everything random repeatable.</summary>
    public int? Seed { get; init; }

    public TimeSpan TokenLifetime { get; init; } = TimeSpan.FromDays(1);

    /// <summary>A socket that is silent for this long is asked whether anybody is there, and has as long again to answer.</summary>
    public TimeSpan SocketPatience { get; init; } = TimeSpan.FromSeconds(30);

    /// <summary>Lets everybody on this machine use <see cref="Backstage"/> over the network.</summary>
    public bool OpenBackstage { get; init; }

    /// <summary>Gets a line for each request.</summary>
    public Action<string>? Requests { get; init; }

    public Action<string> Errors { get; init; } = Console.Error.WriteLine;

    internal int MostConnections { get; init; } = ConnectionLimit.DefaultRoom;

    internal Func<World, Feature[]> Features { get; init; } = Feature.All;
}
