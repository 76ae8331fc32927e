using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using System.Xml;

namespace GinRummy.Game;

/// <summary>
/// Finds assets in bundles, then among the game's own. A bundle of the web is downloaded whole with the first of its files, and
/// stays on the device.
/// </summary>
sealed class AssetManager(Stage stage, OwnAssets own, WebLoader web, StorageService storage) : IAssetManager
{
    readonly Dictionary<(string Identifier, Type Kind), Task> cache = [];
    readonly Dictionary<string, string> properties = [];
    AssetConfig config = AssetConfig.Empty;

    /// <summary>Learns from a configuration which bundles there are, and looks where they can be had.</summary>
    /// <param name="scopes">Some bundles are only for some scopes.</param>
    public async Task Initialize(string? configXml, IEnumerable<string> scopes, string mediaUrl, string xmlNamespace)
    {
        cache.Clear();
        AddRuntimeProperty("media", mediaUrl);
        var next = AssetConfig.Parse(configXml, xmlNamespace, properties, scopes.ToHashSet());
        web.MaxActiveRequests = next.MaxConnections;
        await Task.WhenAll(next.Bundles.Select(bundle => Find(bundle, next, next.Repositories)));
        config = next;
        foreach (var bundle in next.Bundles)
            if (bundle.LoadStrategy == BundleLoadStrategy.async) Download(bundle).Forget();
        await Task.WhenAll(next.Bundles.Where(bundle => bundle.LoadStrategy == BundleLoadStrategy.preload).Select(Preload));
    }

    /// <summary>From now on "{key}" in a configuration's addresses stands for the value.</summary>
    public void AddRuntimeProperty(string key, string value) => properties[key] = value;

    public void SuspendRemoteLoading() => web.Suspend();
    public void ContinueRemoteLoading() => web.Continue();
    public void AbortRemoteLoading() => web.Abort();

    public Task<T> Get<T>(string identifier, float? timeout = null)
    {
        if (string.IsNullOrEmpty(identifier)) return Task.FromException<T>(new ArgumentException("identifier null or empty"));
        // A player's picture that can't be had would otherwise be asked for with every row that shows the player.
        if (cache.TryGetValue((identifier, typeof(T)), out var known) && (!known.IsFaulted || IsWebAddress(identifier))) return (Task<T>)known;
        var load = Load<T>(identifier);
        if (timeout is { } seconds) load = Limit(load, identifier, seconds);
        cache[(identifier, typeof(T))] = load;
        return load;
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
        var bundles = new HashSet<Bundle>();
        foreach (var identifier in identifiers)
            if (FindFile(identifier) is { } found) bundles.Add(found.Bundle);
            else if (!own.Has(identifier)) EngineConsole.Warn(Unknown(identifier).Message);
        return Task.WhenAll(bundles.Select(Download));
    }

    async Task<T> Load<T>(string identifier)
    {
        if (IsWebAddress(identifier)) return await Convert<T>(await web.LoadUrl(identifier));
        if (identifier.StartsWith('/') || identifier.StartsWith("file:", StringComparison.Ordinal))
            return await Convert<T>(storage.Get(new Uri(identifier).LocalPath) ?? throw new FileNotFoundException("File not found", identifier));
        if (FindFile(identifier) is var (bundle, file)) return await Load<T>(bundle, file);
        return own.Has(identifier) ? await own.Load<T>(identifier) : throw Unknown(identifier);
    }

    async Task<T> Load<T>(Bundle bundle, BundleFile file)
    {
        if (bundle.Repository is { IsRemote: false } repository && repository != Repository.Local) return await own.Load<T>(bundle.UrlOf(file.Id));
        var bytes = await ReadStored(bundle, file);
        if (bytes == null)
        {
            // A stored file that was lost or damaged comes from where it came before.
            if (bundle.Repository == Repository.Local) await Find(bundle, config, config.Repositories.Skip(1));
            if (bundle.Repository.IsAddressable) await Fetch(bundle, file);
            else await Download(bundle);
            bytes = await ReadStored(bundle, file) ?? throw new FileNotFoundException($"{file.Id} can't be kept on this device", file.Id);
        }
        return await Convert<T>(bytes);
    }

    async Task<T> Convert<T>(byte[] bytes)
    {
        if (typeof(T) == typeof(Picture)) return (T)(object)await stage.Pictures.Decode(bytes);
        if (typeof(T) == typeof(string)) return (T)(object)Encoding.UTF8.GetString(bytes);
        throw new ArgumentException($"No conversion method defined for {typeof(T).Name}");
    }

    /// <summary>A load that fails early counts as one that doesn't come: who sets a limit has something else to show at its end.</summary>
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
        $"bundles {string.Join(',', config.Bundles.Where(bundle => !bundle.IsAddressable))} bundle count: {config.Bundles.Count}, no addressable bundle defined");

    /// <summary>Asks one repository after the other for a bundle and its list of files.</summary>
    async Task Find(Bundle bundle, AssetConfig config, IEnumerable<Repository> repositories)
    {
        foreach (var repository in repositories)
            if ((repository.IsAddressable || !bundle.IsAddressable) && await ReadFiles(bundle, repository) is { } files)
            {
                (bundle.Repository, bundle.Files) = (repository, files);
                return;
            }
        var message = $"Config {config.Id} Bundle {bundle.Id} {bundle.Version} does not exist or does not have a config.xml";
        EngineConsole.Error(message);
        throw new ArgumentException(message);
    }

    /// <summary>None if the repository doesn't have the bundle, or not as it should be.</summary>
    async Task<BundleFile[]?> ReadFiles(Bundle bundle, Repository repository)
    {
        if (repository.IsAddressable) return await ReadCatalog(bundle, repository);
        var url = bundle.UrlOf("config.xml", repository);
        try
        {
            var xml = repository == Repository.Local ? storage.GetText(url)
                : repository.IsRemote ? Encoding.UTF8.GetString(await web.LoadUrl(url))
                : await own.Load<string>(url);
            if (xml == null) return null;
            var files = Bundle.ReadConfigXml(xml);
            var areStored = Array.TrueForAll(files, file => File.Exists(storage.PathOf(PlaceOf(bundle, file.Id))));
            return areStored || repository != Repository.Local ? files : null;
        }
        catch (Exception error) when (error is XmlException or HttpRequestException or IOException or InvalidDataException)
        {
            Log.Debug($"No bundle {bundle.Id} in {repository.Id}: {error.Message}");
            return null;
        }
    }

    /// <summary>A catalog names the bundle's files, each with its digest.</summary>
    async Task<BundleFile[]> ReadCatalog(Bundle bundle, Repository repository)
    {
        var url = bundle.UrlOf(bundle.CatalogName, repository);
        try
        {
            var files = Json.Read<Dictionary<string, string>>(Encoding.UTF8.GetString(await web.LoadUrl(url)))!;
            foreach (var file in files.Keys) storage.PathOf(PlaceOf(bundle, file));
            return [.. files.Select(file => new BundleFile(file.Key, file.Value))];
        }
        catch (Exception error) when (error is HttpRequestException or JsonException or InvalidDataException)
        {
            throw new InvalidDataException("failed to retrieve catalog at " + url, error);
        }
    }

    /// <summary>Downloads all of a bundle, once for everybody who waits for it.</summary>
    Task Download(Bundle bundle)
    {
        if (!bundle.Repository.IsRemote) return Task.CompletedTask;
        return bundle.Download is { IsCompleted: false } running ? running : bundle.Download = Run();

        async Task Run()
        {
            await Task.WhenAll(bundle.Files.Select(file => Fetch(bundle, file)));
            await Task.Run(() => storage.Save(PlaceOf(bundle, "config.xml"), Encoding.UTF8.GetBytes(bundle.BuildConfigXml())));
        }
    }

    /// <summary>The game starts without a bundle that doesn't come; its files are asked for again when they are needed.</summary>
    async Task Preload(Bundle bundle)
    {
        try { await Download(bundle); }
        catch (HttpRequestException) when (!bundle.Repository.IsAddressable) { }
    }

    async Task Fetch(Bundle bundle, BundleFile file)
    {
        if (await ReadStored(bundle, file) != null) return;
        var bytes = await web.LoadUrl(bundle.UrlOf(file.Id), file.Md5);
        await Task.Run(() => storage.Save(PlaceOf(bundle, file.Id), bytes));
    }

    /// <summary>None if the file isn't there as it should be.</summary>
    Task<byte[]?> ReadStored(Bundle bundle, BundleFile file) => Task.Run(() =>
        storage.Get(PlaceOf(bundle, file.Id)) is { } bytes && System.Convert.ToHexStringLower(MD5.HashData(bytes)) == file.Md5 ? bytes : null);

    static string PlaceOf(Bundle bundle, string file) => bundle.UrlOf(file, Repository.Local);
}
