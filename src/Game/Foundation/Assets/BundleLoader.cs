using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using System.Xml;

namespace GinRummy.Game;

/// <summary>Finds bundles, downloads them, and keeps them on the device.</summary>
sealed class BundleLoader(OwnAssets own, WebLoader web, StorageService storage)
{
    /// <summary>Asks one repository after the other for a bundle and its list of files.</summary>
    /// <exception cref="ArgumentException">No repository has the bundle.</exception>
    public async Task Find(Bundle bundle, AssetConfig config, bool isStoredToo = true)
    {
        foreach (var repository in config.Repositories)
        {
            if (bundle.IsAddressable && !repository.IsAddressable || repository == Repository.Local && !isStoredToo) continue;
            if (await ReadFiles(bundle, repository) is not { } files) continue;
            (bundle.Repository, bundle.Files) = (repository, files);
            return;
        }
        var message = $"Config {config.Id} Bundle {bundle.Id} {bundle.Version} does not exist or does not have a config.xml";
        EngineConsole.Error(message);
        throw new ArgumentException(message);
    }

    /// <summary>The bundle's files. Null if the repository doesn't have the bundle, or has it incomplete or damaged.</summary>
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
            // Exists is called for remote repositories too, because it throws if a file's path leads out of the folder for downloads.
            var areStored = Array.TrueForAll(files, file => storage.Exists(PlaceOf(bundle, file.Id)) || repository != Repository.Local);
            return areStored ? files : null;
        }
        catch (Exception error) when (error is XmlException or HttpRequestException or IOException or InvalidDataException)
        {
            Log.Debug($"No bundle {bundle.Id} in {repository.Id}: {error.Message}");
            return null;
        }
    }

    /// <summary>The catalog lists the bundle's files, each with its digest.</summary>
    async Task<BundleFile[]> ReadCatalog(Bundle bundle, Repository repository)
    {
        var url = bundle.UrlOf(bundle.CatalogName, repository);
        try
        {
            var files = Json.Read<Dictionary<string, string>>(Encoding.UTF8.GetString(await web.LoadUrl(url))) ?? [];
            foreach (var file in files.Keys) storage.PathOf(PlaceOf(bundle, file));
            return [.. files.Select(file => new BundleFile(file.Key, file.Value))];
        }
        catch (JsonException error)
        {
            Log.Warn($"Nothing of bundle {bundle.Id} is used, because its catalog has another form: {error.Message}");
            return [];
        }
        catch (Exception error) when (error is HttpRequestException or InvalidDataException)
        {
            throw new InvalidDataException("failed to retrieve catalog at " + url, error);
        }
    }

    /// <summary>A file from the device, or from the web, in which case it is stored.</summary>
    public async Task<byte[]> Read(Bundle bundle, BundleFile file, AssetConfig config)
    {
        if (await ReadStored(bundle, file) is { } stored) return stored;
        // The stored file is lost or damaged: ask the repositories on the web for the bundle.
        if (bundle.Repository == Repository.Local) await Find(bundle, config, isStoredToo: false);
        if (bundle.Repository.IsAddressable) await Fetch(bundle, file);
        else await Download(bundle);
        return await ReadStored(bundle, file) ?? await web.LoadUrl(bundle.UrlOf(file.Id), file.Md5);
    }

    /// <summary>Downloads a whole bundle, once for everyone who is waiting for it.</summary>
    public Task Download(Bundle bundle)
    {
        // The server may yet fill an empty bundle, so that isn't stored.
        if (!bundle.Repository.IsRemote || bundle.Files.Count == 0) return Task.CompletedTask;
        return bundle.Download is { IsCompleted: false } running ? running : bundle.Download = Run();

        async Task Run()
        {
            await Task.WhenAll(bundle.Files.Select(file => Fetch(bundle, file)));
            await Store(bundle, "config.xml", Encoding.UTF8.GetBytes(bundle.BuildConfigXml()));
        }
    }

    async Task Fetch(Bundle bundle, BundleFile file)
    {
        if (await ReadStored(bundle, file) == null) await Store(bundle, file.Id, await web.LoadUrl(bundle.UrlOf(file.Id), file.Md5));
    }

    /// <summary>
    /// Keeps a file on the device. If that fails, for example because the disk is full, the file is still used, and downloaded again next
    /// time.
    /// </summary>
    async Task Store(Bundle bundle, string file, byte[] bytes)
    {
        try { await Task.Run(() => storage.Save(PlaceOf(bundle, file), bytes)); }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Warn($"Can't store {file}: {error.Message}");
        }
    }

    /// <summary>A file from the device. Null if it is missing or damaged.</summary>
    Task<byte[]?> ReadStored(Bundle bundle, BundleFile file) => Task.Run(() =>
        storage.Get(PlaceOf(bundle, file.Id)) is { } bytes && Convert.ToHexStringLower(MD5.HashData(bytes)) == file.Md5 ? bytes : null);

    static string PlaceOf(Bundle bundle, string file) => bundle.UrlOf(file, Repository.Local);
}
