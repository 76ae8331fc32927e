using System.Xml;
using System.Xml.Linq;

namespace GinRummy.Game;

static class Xml
{
    // Most XML comes from the network, so it may not refer to other documents.
    static readonly XmlReaderSettings Settings = new() { DtdProcessing = DtdProcessing.Prohibit, XmlResolver = null };

    public static XmlReader Read(string text) => XmlReader.Create(new StringReader(text), Settings);

    /// <exception cref="XmlException">It isn't XML.</exception>
    public static XDocument Parse(string text)
    {
        using var reader = Read(text);
        return XDocument.Load(reader, LoadOptions.PreserveWhitespace);
    }

    /// <exception cref="XmlException">The element doesn't have it.</exception>
    public static string Required(XElement element, string attribute) =>
        element.Attribute(attribute)?.Value ?? throw new XmlException($"<{element.Name.LocalName}> lacks its {attribute}");
}
