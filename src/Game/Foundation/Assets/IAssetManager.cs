namespace GinRummy.Game;

/// <summary>
/// Finds pictures, templates and texts by name or web address: among the game's own, in downloaded bundles, or on the web.
/// </summary>
interface IAssetManager
{
    /// <summary>Requests for the same asset share one load. It fails if there is no such asset, or it isn't of that kind.</summary>
    /// <typeparam name="T">A <see cref="Picture"/>, a <see cref="ViewTemplate"/>, or a string for the text of a file.</typeparam>
    /// <param name="timeout">In seconds.</param>
    Task<T> Get<T>(string identifier, float? timeout = null);

    /// <summary>Null: there is no such asset, it isn't of that kind, or it can't be loaded.</summary>
    async Task<T?> Find<T>(string? identifier) where T : class
    {
        if (string.IsNullOrEmpty(identifier)) return null;
        try { return await Get<T>(identifier); }
        catch (Exception) { return null; }
    }

    /// <summary>Loads pictures that the player will soon see. If one is missing, that is reported where it is shown, and not here.</summary>
    void Preload(IEnumerable<string?> pictures)
    {
        foreach (var picture in pictures)
            if (!string.IsNullOrEmpty(picture)) _ = Get<Picture>(picture).ContinueWith(load => load.Exception, TaskScheduler.Default);
    }
}
