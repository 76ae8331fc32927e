namespace GinRummy.Game;

/// <summary>The worlds (server environments) that the game can be played in. Players use <see cref="Live"/>.</summary>
enum RuntimeConfigType { Inhouse, Staging, Live, EditorTests }

/// <summary>What testers choose before the game starts. Players keep the defaults.</summary>
static class WorldSettings
{
    /// <summary>Null until a world is chosen.</summary>
    public static readonly Setting<RuntimeConfigType?> World = new("runtimeConfigType");

    /// <summary>The server's address, if it replaces the configured one.</summary>
    public static readonly Setting<string?> Address = new("backendOverride");

    /// <summary>Whether a new installation starts with a new player instead of the one who played on this machine before.</summary>
    public static readonly Setting<bool> IsPreviousPlayerForgotten = new("RestorePreviousUserDisabled");

    /// <summary>Whether marketing is told what the player does. The key says "blocked", the opposite.</summary>
    public static readonly Setting<bool> CrmMessages = new("CrmBlocked", true);
}

/// <summary>
/// The settings of one world, from its file in assets/settings. Addresses may lack a scheme. Read them only when they are needed, since the
/// player's document may change them.
/// </summary>
sealed record RunTimeConfig
{
    public string environmentName = "";
    public string baseUrl = "", lobbyUrl = "", mediaUrl = "";

    /// <summary>
    /// The page that answers 204 if the network can be reached: a full address, with or without encryption, or a path on the server.
    /// </summary>
    public string probeUrl = "";

    /// <summary>Whether the server is the one that comes with the program. Any other on this machine is named with its port.</summary>
    public bool IsPlayedHere => baseUrl.TrimEnd('/') == "http://localhost";

    /// <summary>The server's full address. Only a server on this machine can be used without encryption.</summary>
    public string Server
    {
        get
        {
            // Browsers end an address with a slash, and testers copy it from there.
            var address = UrlUtil.AddSchema(baseUrl.TrimEnd('/'));
            return new Uri(address) is { Scheme: "http", IsLoopback: false } ? "https" + address["http".Length..] : address;
        }
    }

    /// <summary>Whether to ask the server if this version can still be played, and the address for that.</summary>
    public bool checkVersion;
    public string checkVersionUrl = "";

    public bool allowDebug;

    /// <summary>The web site that players' links to friends lead to. Without one there are no such links.</summary>
    public string referralHost = "";

    /// <summary>How the game identifies itself to other services. Keys appear only in the settings.</summary>
    public string facebookAppID = "";
    public string leanplumAppId = "", leanplumAppVersion = "", leanplumKey = "";
    public string adjustToken = "";
    public Dictionary<string, string> adjustEvents = [];
}

/// <summary>The settings of the chosen world have been read.</summary>
sealed record NewRunTimeConfigAction(RunTimeConfig runTimeConfig) : Action, IMayGoUnheard;

/// <summary>Knows which world the game is played in.</summary>
sealed class RunTimeConfigService(IEventStreamDispatcher events)
{
    RunTimeConfig? config;

    public RuntimeConfigType ConfigType { get; private set; }

    /// <summary>The settings that <see cref="Load"/> has read.</summary>
    public RunTimeConfig CurrentConfig => config ?? throw new InvalidOperationException("The settings are not loaded yet.");

    /// <summary>The full address of a page, which may be given as a path on the server.</summary>
    public string PageAt(string address) =>
        address.StartsWith("http", StringComparison.Ordinal) ? address : UrlUtil.Combine(CurrentConfig.Server, address);

    /// <param name="overrideBaseUrl">Replaces the server's address, unless it is blank.</param>
    /// <param name="isForTesters">Testers have their tools in every world.</param>
    public void Load(RuntimeConfigType type, string? overrideBaseUrl = null, bool isForTesters = false)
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
        config.allowDebug |= isForTesters;
        events.Enqueue(new NewRunTimeConfigAction(config));
    }
}
