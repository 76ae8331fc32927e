using System.Xml;

namespace GinRummy.Game;

/// <summary>Each call chooses among the nodes that the last one has found. Text and comments between elements are nodes too.</summary>
/// <example><code>
/// new XmlParser(xml).FindNodes("offer").WithAttributeValue("kind", "gems").Children("price").Result
/// </code></example>
sealed class XmlParser
{
    readonly XmlDocument document = new() { PreserveWhitespace = true };

    /// <exception cref="XmlException">It isn't XML.</exception>
    public XmlParser(string xml)
    {
        if (xml == "")
        {
            Log.Warn("XmlReader :: XmlString is null or empty!");
            return;
        }
        using var reader = Xml.Read(xml);
        document.Load(reader);
    }

    /// <summary>The nodes selected so far; null before the first selection.</summary>
    public IReadOnlyList<XmlNode>? Result { get; private set; }

    public XmlParser GetRootNode() => Select(document.DocumentElement is { } root ? [root] : []);

    /// <summary>Everything directly below the root.</summary>
    public XmlParser GetNodes() => Select(ChildrenOf(document.DocumentElement));

    /// <summary>
    /// Selects all nodes of a name below the selected ones, or in the whole document if none are selected. In that case, "*" finds every
    /// element.
    /// </summary>
    public XmlParser FindNodes(string name)
    {
        if (!Demand(name, "FindNodes :: nodename")) return Select([]);
        return Result != null
            ? Select(Result.SelectMany(Descendants).Where(node => node.Name == name))
            : Select(document.DocumentElement?.GetElementsByTagName(name).Cast<XmlNode>() ?? []);
    }

    public XmlParser WithAttribute(string name) => Demand(name, "FindNodesWithAttribute :: attributeName")
        ? Keep(node => node.Attributes?[name] != null)
        : Select([]);

    public XmlParser WithAttributeValue(string name, string value) => Keep(node => node.Attributes?[name]?.Value == value);

    /// <summary>Keeps the nodes that have a child of that name. A node with several such children is listed several times.</summary>
    public XmlParser WithDirectChild(string name) => Demand(name, "HasDirectChild :: nodeName")
        ? Select((Result ?? []).SelectMany(node => ChildrenOf(node).Where(child => child.Name == name).Select(_ => node)))
        : this;

    public XmlParser WithNoChildren() => Keep(node => !HasElements(node));

    public XmlParser GetParent() => Select((Result ?? []).Select(node => node.ParentNode).OfType<XmlNode>());

    /// <summary>The children of those nodes that have elements among them.</summary>
    public XmlParser Children(string name = "") =>
        Select((Result ?? []).Where(HasElements).SelectMany(ChildrenOf).Where(child => name == "" || child.Name == name));

    /// <summary>The next search covers the whole document again.</summary>
    public void Clear() => Result = null;

    XmlParser Keep(Func<XmlNode, bool> condition) => Select((Result ?? []).Where(condition));

    XmlParser Select(IEnumerable<XmlNode> nodes)
    {
        Result = [.. nodes];
        return this;
    }

    static bool Demand(string argument, string what)
    {
        if (argument != "") return true;
        Log.Warn($"XmlParser :: {what} can't be empty!");
        return false;
    }

    static bool HasElements(XmlNode node) => ChildrenOf(node).OfType<XmlElement>().Any();
    static IEnumerable<XmlNode> ChildrenOf(XmlNode? node) => node?.ChildNodes.Cast<XmlNode>() ?? [];
    static IEnumerable<XmlNode> Descendants(XmlNode node) => ChildrenOf(node).SelectMany(child => Descendants(child).Prepend(child));
}
