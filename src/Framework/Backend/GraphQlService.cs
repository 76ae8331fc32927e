namespace GinRummy.Framework;

/// <inheritdoc cref="IGraphQlService"/>
sealed class GraphQlService(IBackendService backend, Lazy<BackendConfig> config, WebRequests web, Stage stage) : IGraphQlService
{
    /// <summary>The time limit for a query, since the player may be waiting for the answer.</summary>
    static readonly TimeSpan Patience = TimeSpan.FromSeconds(15);

    public async Task<IResponse> MakePublicRequest(object data, CancellationToken cancellation = default)
    {
        var response = await web.Send(new(config.Value.BaseUrl + config.Value.GraphQlPublicUrl) { Body = Json.Write(data), MaxRetries = 2 },
            cancellation);
        if (!response.Success) Log.Debug($"error making public graphQL: {response.ErrorMessage}: {response.Text}");
        return BackendService.Read(response);
    }

    public Task<IResponse> MakePrivateRequest(object data, CancellationToken cancellation = default) =>
        backend.MakeRequest(new(config.Value.GraphQlPrivateUrl) { body = Json.Write(data), timeout = Patience }, cancellation);

    public Task<IResponse> MakePrivateRequest(string query, CancellationToken cancellation = default) =>
        MakePrivateRequest(new GraphQlRequest(query), cancellation);

    public Task<IResponse> MakeRequest(object data, string url, CancellationToken cancellation = default) => backend.MakeRequest(
        new(url.StartsWith("http", StringComparison.Ordinal) ? url : config.Value.GraphQlPrivateUrl + url) { body = Json.Write(data) },
        cancellation);

    public void MakePrivateRequest(object data, IRetryStrategy retryStrategy, Func<IResponse, bool> check) =>
        Repeat(data, retryStrategy, check).Forget();

    async Task Repeat(object data, IRetryStrategy retryStrategy, Func<IResponse, bool> check)
    {
        while (!await IsAccepted(data, check))
        {
            retryStrategy.Next();
            await stage.Delay(retryStrategy.GetDelayInSeconds());
            if (!retryStrategy.TryAgain())
            {
                Log.Debug("Too many retries");
                return;
            }
            Log.Debug("Retrying");
        }
    }

    async Task<bool> IsAccepted(object data, Func<IResponse, bool> check)
    {
        try
        {
            if (check(await MakePrivateRequest(data))) return true;
            Log.Debug("Error: data rejected");
        }
        catch (Exception error)
        {
            Log.Debug($"Error: {error.Message}");
        }
        return false;
    }
}
