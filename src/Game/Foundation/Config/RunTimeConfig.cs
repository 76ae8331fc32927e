namespace GinRummy.Game;

/// <summary>The worlds that the game can be played in; players live in <see cref="Live"/>.</summary>
enum RuntimeConfigType { Inhouse, Staging, Live, EditorTests }

/// <summary>What testers choose before the game starts. Players keep the defaults.</summary>
static class WorldSettings
{
    /// <summary>Null until one is chosen.</summary>
    public static readonly Setting<RuntimeConfigType?> World = new("runtimeConfigType");

    /// <summary>The server's address, in the place of the configured one.</summary>
    public static readonly Setting<string?> Address = new("backendOverride");

    /// <summary>Whether a new installation begins with a new player, and not with the one who played on this machine before.</summary>
    public static readonly Setting<bool> IsPreviousPlayerForgotten = new("RestorePreviousUserDisabled");

    /// <summary>Whether the game's own advertising is shown. The key says "blocked", the opposite.</summary>
    public static readonly Setting<bool> CrmMessages = new("CrmBlocked", true);
}

/// <summary>
/// The settings of one world, from its file in assets/settings. Addresses may lack a scheme. Read them when they are needed, since
/// the player's document brings new ones.
/// </summary>
sealed record RunTimeConfig
{
    public string environmentName = "";
    public string baseUrl = "", lobbyUrl = "", mediaUrl = "";

    /// <summary>Answers 204 if the network can be reached: a whole address, or one within the server's.</summary>
    public string probeUrl = "";

    /// <summary>The server is the one that the program brings along.</summary>
    public bool IsPlayedHere => baseUrl == "http://localhost";

    /// <summary>The server's whole address. Only one on this machine is reached without encryption.</summary>
    public string Server =>
        new Uri(UrlUtil.AddSchema(baseUrl)) is { Scheme: "http", IsLoopback: false }
            ? "https" + baseUrl["http".Length..] : UrlUtil.AddSchema(baseUrl);

    /// <summary>Whether the server is asked if this version may still play, and where.</summary>
    public bool checkVersion;
    public string checkVersionUrl = "";

    public bool allowDebug;

    /// <summary>The web site that players' links to friends lead to. Without one there are no such links.</summary>
    public string referralHost = "";

    /// <summary>How the game introduces itself to other services. Keys stand in the settings only.</summary>
    public string facebookAppID = "";
    public string leanplumAppId = "", leanplumAppVersion = "", leanplumKey = "";
    public string adjustToken = "";
    public Dictionary<string, string> adjustEvents = [];
}

/// <summary>The settings of the chosen world have been read.</summary>
sealed record NewRunTimeConfigAction(RunTimeConfig runTimeConfig) : Action;

/// <summary>Knows in which world the game is played.</summary>
sealed class RunTimeConfigService(IEventStreamDispatcher events)
{
    RunTimeConfig? config;

    public RuntimeConfigType ConfigType { get; private set; }

    /// <summary>The settings that <see cref="Load"/> has read.</summary>
    public RunTimeConfig CurrentConfig => config ?? throw new InvalidOperationException("The settings are not loaded yet.");

    /// <summary>The whole address of a page that may stand within the server's.</summary>
    public string PageAt(string address) =>
        address.StartsWith("http", StringComparison.Ordinal) ? address : UrlUtil.Combine(CurrentConfig.Server, address);

    /// <param name="overrideBaseUrl">Takes the place of the server's address, unless it is blank.</param>
    public void Load(RuntimeConfigType type, string? overrideBaseUrl = null)
    {
        config = ConfigFiles.Read<RunTimeConfig>(type switch
        {
            RuntimeConfigType.Inhouse => "RunTimeConfig",
            RuntimeConfigType.Staging => "StagingRunTimeConfig",
            RuntimeConfigType.Live => "LiveRunTimeConfig",
            RuntimeConfigType.EditorTests => "EditorRunTimeConfig",
            _ => throw new ArgumentOutOfRangeException(nameof(type), type, null),
        });
        ConfigType = type;
        if (!string.IsNullOrWhiteSpace(overrideBaseUrl)) config.baseUrl = overrideBaseUrl;
        events.Enqueue(new NewRunTimeConfigAction(config));
    }
}
