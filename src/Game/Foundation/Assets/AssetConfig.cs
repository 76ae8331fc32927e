using System.Globalization;
using System.Xml;
using System.Xml.Linq;

namespace GinRummy.Game;

/// <summary>The available bundles, and the places to look for them, in that order.</summary>
sealed record AssetConfig(string Id, int MaxConnections, IReadOnlyList<Repository> Repositories, IReadOnlyList<Bundle> Bundles)
{
    public static readonly AssetConfig Empty = new("Undefined", 2, [Repository.Local], []);

    /// <param name="properties">The values that replace names in braces, as in "{media}/bundles".</param>
    public static AssetConfig Parse(string? xml, XNamespace names, IReadOnlyDictionary<string, string> properties,
        IReadOnlySet<string> scopes)
    {
        if (string.IsNullOrEmpty(xml)) return Empty;
        var document = Xml.Parse(xml);
        var repositories = document.Descendants(names + "repository").Select(ReadRepository).ToList();
        if (repositories.FindAll(repository => repository.IsAddressable) is [var first, var second, ..])
            throw new XmlException(
                $"multiple addressables repositories are not supported trying to add {second.Url} when {first.Url} is already set");
        var bundles = document.Descendants(names + "bundle").Select(ReadBundle).ToList();
        var inScope = bundles.FindAll(bundle => bundle.IsInScope(scopes));
        if (bundles.Count > 0 && inScope.Count == 0)
            EngineConsole.Warn($"no bundles found for scope {xml} and scopes {string.Join(',', scopes)}");
        return new(
            document.Descendants(names + "config").FirstOrDefault()?.Attribute("id")?.Value ?? Empty.Id,
            int.TryParse(document.Root!.Element(names + "maxConnections")?.Value, CultureInfo.InvariantCulture, out var most)
                ? most : Empty.MaxConnections,
            [Repository.Local, .. repositories.OrderBy(repository => repository.IsAddressable)],
            inScope);

        Repository ReadRepository(XElement node) => new(Child(node, "id"), Fill(Child(node, "url")), IsAddressable(node));

        Bundle ReadBundle(XElement node) => new(Fill(Child(node, "id")), Child(node, "version"))
        {
            Scopes = [.. node.Elements(names + "scope").Select(scope => scope.Value.Split(','))],
            LoadStrategy = Enum.TryParse<BundleLoadStrategy>(node.Element(names + "loadStrategy")?.Value, out var strategy)
                ? strategy : default,
            LoadLabels = node.Elements(names + "loadLabel").SelectMany(label => label.Value.Split(',')).ToHashSet(),
            IsAddressable = IsAddressable(node),
        };

        string Child(XElement node, string name) =>
            node.Element(names + name)?.Value ?? throw new XmlException($"A {node.Name.LocalName} lacks its {name}");

        string Fill(string text) => properties.Aggregate(text, (filled, property) => filled.Replace($"{{{property.Key}}}", property.Value));

        static bool IsAddressable(XElement node) => bool.TryParse(node.Attribute("addressable")?.Value, out var flag) && flag;
    }
}
