namespace GinRummy.Game;

/// <summary>Text files of the media server that may change at any time.</summary>
sealed class MediaFiles(WebRequests requests, DateTimeProvider clock)
{
    /// <exception cref="HttpRequestException">The file can't be downloaded.</exception>
    public async Task<string> Load(string mediaUrl, string path)
    {
        // The time in the address keeps caches from answering with an old version.
        var url = $"{UrlUtil.Combine(mediaUrl, path)}?{(uint)clock.TimestampNow.TotalSeconds}";
        var response = await requests.Send(new WebRequest(url) { Method = HttpMethod.Get });
        return response.Success ? response.Text!
            : throw new HttpRequestException($"errorCode: {response.StatusCode} error: {response.ErrorMessage}");
    }
}
