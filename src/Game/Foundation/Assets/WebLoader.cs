namespace GinRummy.Game;

/// <summary>Downloads files, a few at a time. It can be paused during a match.</summary>
sealed class WebLoader(WebRequests requests)
{
    readonly Queue<Download> pending = new();
    CancellationTokenSource abort = new();
    int active;
    bool isSuspended;

    public int MaxActiveRequests { get; set => field = Math.Max(1, value); } = 2;

    /// <param name="md5">The expected digest of the file.</param>
    /// <exception cref="HttpRequestException">The file can't be downloaded, or arrives damaged.</exception>
    public Task<byte[]> LoadUrl(string url, string? md5 = null)
    {
        var download = new Download(new WebRequest(url) { Method = HttpMethod.Get, Md5Checksum = md5 });
        pending.Enqueue(download);
        CheckPending();
        return download.Result.Task;
    }

    /// <summary>Starts no more downloads until <see cref="Continue"/>. Those already running go on.</summary>
    public void Suspend() => isSuspended = true;

    public void Continue()
    {
        isSuspended = false;
        CheckPending();
    }

    /// <summary>Makes all downloads fail, both running and waiting ones.</summary>
    public void Abort()
    {
        while (pending.TryDequeue(out var download)) download.FailAborted();
        abort.Cancel();
        abort = new();
    }

    void CheckPending()
    {
        while (!isSuspended && active < MaxActiveRequests && pending.TryDequeue(out var download)) Run(download).Forget();
    }

    async Task Run(Download download)
    {
        active++;
        WebResponse? response = null;
        try { response = await requests.Send(download.Request, abort.Token); }
        catch (OperationCanceledException) { }
        active--;
        if (response == null) download.FailAborted();
        else if (response is { Success: true, ChecksumPassed: true, Data: { } data }) download.Result.SetResult(data);
        else
            download.Result.SetException(new HttpRequestException($"{response.ErrorMessage} md5:{download.Request.Md5Checksum}", null,
                response.StatusCode == 0 ? null : (System.Net.HttpStatusCode)response.StatusCode));
        CheckPending();
    }

    sealed record Download(WebRequest Request)
    {
        public TaskCompletionSource<byte[]> Result { get; } = new();

        public void FailAborted() => Result.SetException(new HttpRequestException($"Request to url {Request.Url} Aborted by user"));
    }
}
