using System.Text.Json;

namespace GinRummy.Game;

/// <summary>Asks the linked account for the player's name and picture. This also shows whether the login is still valid.</summary>
sealed class LoadFacebookDataProcess(
    WebRequests web, RunTimeConfigService settings, FacebookService facebook, IAssetManager assets, Stage stage,
    IEventStreamDispatcher events)
{
    /// <summary>Short, since the player is waiting and can do without the name and the picture.</summary>
    static readonly TimeSpan LongestWait = TimeSpan.FromSeconds(5);

    /// <summary>The answer to the last request, if there was one.</summary>
    public FacebookGraphResult? graphResult;

    public async Task Execute()
    {
        var answer = await web.Send(new(settings.CurrentConfig.Server + "/accounts/me")
        {
            Body = "{}",
            Headers = new Dictionary<string, string> { ["Authorization"] = "Bearer " + facebook.Token?.tokenString },
            MaxRetries = 1,
            Timeout = LongestWait,
        });
        graphResult = new(answer.Success ? null : answer.StatusCode == 400 ? "400 Bad Request" : answer.ErrorMessage, answer.Text);
        events.Enqueue(answer.Success ? await Read(answer.Text!) : new FacebookDataLoadingFailedAction(graphResult.error));
    }

    async Task<Action> Read(string text)
    {
        try
        {
            var player = Json.Read<Player>(text)!;
            return new ThirdPartyDataLoadingCompleteAction(await FindPicture(player.picture), player.first_name);
        }
        catch (JsonException)
        {
            var error = $"could not parse Facebook response {text}";
            Log.Warn(error);
            return new FacebookDataLoadingFailedAction(error);
        }
    }

    /// <summary>A picture that can't be loaded counts as none.</summary>
    async Task<string> FindPicture(string? address)
    {
        if (string.IsNullOrEmpty(address)) return "";
        try
        {
            await assets.Get<Picture>(address).WaitAsync(LongestWait, stage.Time);
            return address;
        }
        catch (Exception error)
        {
            Log.Warn($"The picture of the linked account couldn't be loaded: {error.Message}");
            return "";
        }
    }

    sealed record Player(string? first_name, string? picture);
}
