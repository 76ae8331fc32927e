namespace GinRummy.Game;

/// <summary>Asks the server's web pages whether they would still know the player.</summary>
sealed class CheckSessionService(WebRequests web, RunTimeConfigService settings)
{
    bool isValid;

    /// <summary>What the last check has found. Until one has ended, this is false.</summary>
    public bool IsSessionValid() => isValid;

    public async Task CheckSession()
    {
        isValid = IsResponseOk(await web.Send(new(settings.PageAt("vl/checkSession"))
        {
            Parameters = new Dictionary<string, string?> { ["response_type"] = "token" },
            Headers = new Dictionary<string, string> { ["Accept"] = "application/json" },
            MaxRetries = 0,
        }));
        Log.Trace($"Session valid? -> {isValid}");
    }

    public static bool IsResponseOk(WebResponse response) => response.StatusCode is >= 200 and <= 299;
}
