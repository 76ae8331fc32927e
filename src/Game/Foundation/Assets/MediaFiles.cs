namespace GinRummy.Game;

/// <summary>Text files of the media server that may change at any time.</summary>
sealed class MediaFiles(WebRequests requests, DateTimeProvider clock)
{
    /// <exception cref="HttpRequestException">The file can't be had.</exception>
    public async Task<string> Load(string mediaUrl, string path)
    {
        // With the time in the address no cache on the way answers with an old one.
        var url = $"{UrlUtil.Combine(mediaUrl, path)}?{(uint)clock.TimestampNow.TotalSeconds}";
        var response = await requests.Send(new WebRequest(url) { Method = HttpMethod.Get });
        return response.Success ? response.Text!
            : throw new HttpRequestException($"errorCode: {response.StatusCode} error: {response.ErrorMessage}");
    }
}
