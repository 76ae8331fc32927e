namespace GinRummy.Game;

/// <summary>The server's answer about this version of the game.</summary>
enum VersionStatus { Undefined, Valid, UnknownDevice, AppTooOld, StatusCheckError, Maintenance, NotMarkedToCheck, Unknown }

partial struct AppState { public VersionStatus appVersionStatus; }

/// <summary>The game may go on: its version is valid, or couldn't be checked.</summary>
sealed record VersionValidAction(VersionStatus status) : Action;

/// <summary>The game is too old to be played.</summary>
sealed record VersionInvalidAction(VersionStatus status) : Action;

/// <summary>Asks the server whether this version of the game may still be played. Without a network it keeps asking.</summary>
sealed class CheckAppVersionProcess(RunTimeConfigService settings, WebRequests web, Device device, Stage stage,
    IEventStreamDispatcher events)
{
    const float RetryPause = 3;

    /// <summary>Returns the answer, and also sends it to the game as an action.</summary>
    public async Task<VersionStatus> Execute()
    {
        var config = settings.CurrentConfig;
        var isAsked = config.checkVersion && device.AppVersion.Split('.').Length == 3;
        var status = isAsked
            ? await Ask(UrlUtil.Combine(config.Server, config.checkVersionUrl, $"{PlatformUtil.GetPlatform()}", device.AppVersion))
            : VersionStatus.NotMarkedToCheck;
        // Only versions that the server calls too old are kept out. After any other answer the game goes on.
        events.Enqueue(status == VersionStatus.AppTooOld ? new VersionInvalidAction(status) : new VersionValidAction(status));
        return status;
    }

    async Task<VersionStatus> Ask(string url)
    {
        var request = new WebRequest(url)
        {
            Method = HttpMethod.Get,
            Headers = new Dictionary<string, string> { ["Content-Type"] = "application/x-www-form-urlencoded" },
            MaxRetries = 0,
            Timeout = AnswerTimeout.Length,
        };
        while (true)
        {
            var answer = await web.Send(request);
            switch (answer.StatusCode)
            {
                case 204: return VersionStatus.Valid;
                case 400: return VersionStatus.UnknownDevice;
                case 404: return VersionStatus.AppTooOld;
                case 500: return VersionStatus.StatusCheckError;
                case 503: return VersionStatus.Maintenance;
                case 0: break;
                default:
                    Log.Warn($"Unexpected responseCode: '{answer.StatusCode}', error: '{answer.ErrorMessage}'");
                    return VersionStatus.Unknown;
            }
            Log.Info("Request retry in 3 seconds...");
            await stage.Delay(RetryPause);
        }
    }
}

sealed class VersionReducer : IReducer<VersionValidAction>, IReducer<VersionInvalidAction>
{
    public AppState Reduce(AppState state, VersionValidAction action) => state with { appVersionStatus = action.status };
    public AppState Reduce(AppState state, VersionInvalidAction action) => state with { appVersionStatus = action.status };
}
