using System.Xml.Linq;

namespace GinRummy.Game;

/// <summary>Where bundles come from.</summary>
/// <param name="Url">A web address, or a folder among the game's own assets.</param>
/// <param name="IsAddressable">Whether it has a catalog for each bundle, whose files are then loaded one by one.</param>
sealed record Repository(string Id, string Url, bool IsAddressable = false)
{
    /// <summary>The bundles on the device, downloaded earlier.</summary>
    public static readonly Repository Local = new("localRepository", "bundles");

    public bool IsRemote => Url.StartsWith("http", StringComparison.Ordinal);
}

/// <summary>
/// When a bundle is downloaded: when one of its files is first needed, or as the game starts, which waits only for "preload".
/// </summary>
enum BundleLoadStrategy { none, preload, async }

/// <param name="Id">The path within the bundle.</param>
readonly record struct BundleFile(string Id, string Md5);

/// <summary>A set of files with a common version.</summary>
sealed class Bundle(string id, string version)
{
    public string Id => id;
    public string Version => version;

    /// <summary>
    /// The bundle is for players for whom all scopes in one of these sets are active; without any sets, it is for everybody.
    /// </summary>
    public IReadOnlyList<string[]> Scopes { get; init; } = [];
    public BundleLoadStrategy LoadStrategy { get; init; }
    public IReadOnlySet<string> LoadLabels { get; init; } = new HashSet<string>();

    /// <summary>Only an addressable repository may serve it.</summary>
    public bool IsAddressable { get; init; }

    /// <summary>The repository that has the bundle.</summary>
    public Repository Repository { get; set; } = Repository.Local;

    public IReadOnlyList<BundleFile> Files { get; set; } = [];

    /// <summary>The last download, which may still be running.</summary>
    public Task? Download { get; set; }

    public string UrlOf(string file, Repository? repository = null)
    {
        repository ??= Repository;
        return UrlUtil.Combine(repository.Url, repository.IsAddressable ? $"{TrackingUtility.GetPlatform()}/{id}" : id, version, file);
    }

    public string CatalogName => $"catalog_{id}_{version}.json";

    public bool IsInScope(IReadOnlySet<string> active) => Scopes.Count == 0 || Scopes.Any(active.IsSupersetOf);

    public string BuildConfigXml() => new XElement("bundle", new XAttribute("id", id), new XAttribute("version", version),
        Files.Select(file => new XElement("file", new XAttribute("path", file.Id), new XAttribute("md5", file.Md5)))).ToString();

    /// <summary>Reads the output of <see cref="BuildConfigXml"/>, and the "config.xml" of bundles on the web.</summary>
    public static BundleFile[] ReadConfigXml(string xml) =>
        [.. Xml.Parse(xml).Descendants("file").Select(file => new BundleFile(Xml.Required(file, "path"), Xml.Required(file, "md5")))];

    public override string ToString() =>
        $"repository: {Repository.Id}, id: {id}, scopes: {string.Join(',', Scopes.Select(set => string.Join('+', set)))}, version: {version}";
}
