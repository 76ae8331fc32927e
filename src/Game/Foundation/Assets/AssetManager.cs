using System.Net;
using System.Text;

namespace GinRummy.Game;

/// <summary>
/// Finds assets in bundles, then among the game's own. A bundle from the web is downloaded as a whole when one of its files is first
/// needed, and stays on the device.
/// </summary>
sealed class AssetManager(Stage stage, OwnAssets own, BundleLoader bundles, WebLoader web, StorageService storage) : IAssetManager,
    IPictureSource, IInitializable
{
    readonly Dictionary<(string Identifier, Type Kind), Task> cache = [];
    readonly Dictionary<string, string> properties = [];
    AssetConfig config = AssetConfig.Empty;

    /// <summary>The files of all bundles. Each row of a list asks for its pictures.</summary>
    HashSet<string> files = [];

    /// <summary>Whoever shows a picture by its name finds it in bundles and on the web, too.</summary>
    void IInitializable.Initialize() => stage.Pictures.Elsewhere = this;

    bool IPictureSource.Has(string name) => IsWebAddress(name) || files.Contains(name);
    Task<Picture> IPictureSource.Load(string name) => Get<Picture>(name);

    /// <summary>Reads from a configuration which bundles there are, and finds out where each is available.</summary>
    /// <param name="scopes">The active scopes. Some bundles are only for certain scopes.</param>
    public async Task Initialize(string? configXml, IEnumerable<string> scopes, string mediaUrl, string xmlNamespace)
    {
        // What has been downloaded from an address of its own is the same as before.
        foreach (var (key, load) in cache)
            if (!IsWebAddress(key.Identifier) || load.IsFaulted) cache.Remove(key);
        AddRuntimeProperty("media", mediaUrl);
        var next = AssetConfig.Parse(configXml, xmlNamespace, properties, scopes.ToHashSet());
        web.MaxActiveRequests = next.MaxConnections;
        // If one bundle is missing, there is no need to wait for the others.
        await foreach (var search in Task.WhenEach(next.Bundles.Select(bundle => bundles.Find(bundle, next)))) await search;
        config = next;
        files = next.Bundles.SelectMany(bundle => bundle.Files).Select(file => file.Id).ToHashSet();
        await Task.WhenAll(next.Bundles.Where(bundle => bundle.LoadStrategy == BundleLoadStrategy.preload).Select(Preload));
        // All downloads share one queue, so those that nobody waits for come last.
        foreach (var bundle in next.Bundles)
            if (bundle.LoadStrategy == BundleLoadStrategy.async) Preload(bundle).Forget();
    }

    /// <summary>If a bundle can't be loaded, the game starts without it, and requests its files again when they are needed.</summary>
    async Task Preload(Bundle bundle)
    {
        try { await bundles.Download(bundle); }
        catch (HttpRequestException) when (!bundle.Repository.IsAddressable) { }
    }

    /// <summary>From now on "{key}" in a configuration's addresses stands for the value.</summary>
    public void AddRuntimeProperty(string key, string value) => properties[key] = value;

    public void SuspendRemoteLoading() => web.Suspend();
    public void ContinueRemoteLoading() => web.Continue();
    public void AbortRemoteLoading() => web.Abort();

    public Task<T> Get<T>(string identifier, float? timeout = null)
    {
        if (string.IsNullOrEmpty(identifier)) return Task.FromException<T>(new ArgumentException("identifier null or empty"));
        // What a server doesn't have is remembered too. Otherwise every row that shows a player would request their missing picture again.
        if (!cache.TryGetValue((identifier, typeof(T)), out var load) || load.IsFaulted && (!IsWebAddress(identifier) || IsLate(load)))
            cache[(identifier, typeof(T))] = load = Load<T>(identifier);
        return timeout is { } seconds ? Limit((Task<T>)load, identifier, seconds) : (Task<T>)load;
    }

    /// <summary>Forgets an asset, so that its memory is free once nobody shows it.</summary>
    public void Release(string identifier)
    {
        if (FindFile(identifier) == null && !own.Has(identifier)) throw Unknown(identifier);
        foreach (var key in cache.Keys.Where(key => key.Identifier == identifier)) cache.Remove(key);
    }

    /// <summary>Downloads the bundles of some assets, so that these are there when they are needed.</summary>
    public Task DownloadDependencies(IEnumerable<string> identifiers)
    {
        var needed = new HashSet<Bundle>();
        foreach (var identifier in identifiers)
            if (FindFile(identifier) is { } found) needed.Add(found.Bundle);
            else if (!own.Has(identifier)) EngineConsole.Warn(Unknown(identifier).Message);
        return Task.WhenAll(needed.Select(bundles.Download));
    }

    async Task<T> Load<T>(string identifier)
    {
        if (IsWebAddress(identifier)) return await Convert<T>(await web.LoadUrl(identifier));
        if (identifier.StartsWith('/') || identifier.StartsWith("file:", StringComparison.Ordinal))
            return await Convert<T>(storage.Get(new Uri(identifier).LocalPath)
                ?? throw new FileNotFoundException("File not found", identifier));
        if (FindFile(identifier) is not var (bundle, file))
        {
            // If its bundle no longer has it, the game's own counts again.
            files.Remove(identifier);
            return own.Has(identifier) ? await own.Load<T>(identifier) : throw Unknown(identifier);
        }
        var isOwn = !bundle.Repository.IsRemote && bundle.Repository != Repository.Local;
        return isOwn ? await own.Load<T>(bundle.UrlOf(file.Id)) : await Convert<T>(await bundles.Read(bundle, file, config));
    }

    async Task<T> Convert<T>(byte[] bytes)
    {
        if (typeof(T) == typeof(Picture)) return (T)(object)await Pictures.Decode(bytes);
        if (typeof(T) == typeof(string)) return (T)(object)Encoding.UTF8.GetString(bytes);
        throw new ArgumentException($"No conversion method defined for {typeof(T).Name}");
    }

    /// <summary>
    /// Fails when the time is up, even if the load fails earlier, because the caller expects to show a replacement at that moment.
    /// </summary>
    async Task<T> Limit<T>(Task<T> load, string identifier, float seconds)
    {
        using var loaded = new CancellationTokenSource();
        var limit = stage.Delay(seconds, loaded.Token);
        await Task.WhenAny(load, limit);
        if (!load.IsCompletedSuccessfully) await limit;
        if (!load.IsCompletedSuccessfully) throw new TimeoutException($"failed to load {identifier} in {seconds}");
        loaded.Cancel();
        return await load;
    }

    /// <summary>Whether a download has failed only because of the network or a busy server.</summary>
    static bool IsLate(Task load) => load.Exception?.InnerException is HttpRequestException error
        && error.StatusCode is null or HttpStatusCode.RequestTimeout or HttpStatusCode.TooManyRequests
            or >= HttpStatusCode.InternalServerError;

    static bool IsWebAddress(string identifier) => identifier.StartsWith("http", StringComparison.Ordinal);

    (Bundle Bundle, BundleFile File)? FindFile(string identifier)
    {
        foreach (var bundle in config.Bundles)
            foreach (var file in bundle.Files)
                if (file.Id == identifier) return (bundle, file);
        return null;
    }

    ArgumentException Unknown(string identifier) => new(
        $"Error requesting file that does not exist config {config.Id} identifier {identifier} " +
        $"bundles {string.Join(',', config.Bundles.Where(bundle => !bundle.IsAddressable))} " +
        $"bundle count: {config.Bundles.Count}, no addressable bundle defined");
}
