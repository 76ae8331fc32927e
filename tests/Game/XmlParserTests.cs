namespace GinRummy.Game.Tests;

public class XmlParserTests
{
    readonly XmlParser parser = new("""
        <item id="root">
          <item id="a"><B/><B/><C/></item>
          <item><item id="a"/></item>
        </item>
        """);

    [Fact]
    public void Each_step_narrows_the_selection()
    {
        Assert.Equal(3, parser.FindNodes("item").Result!.Count);
        Assert.Equal(2, parser.WithAttributeValue("id", "a").Result!.Count);
        Assert.Equal(2, parser.WithDirectChild("B").Result!.Count);
        Assert.Equal(["B", "B", "C", "B", "B", "C"], parser.Children().Result!.Select(node => node.Name));
        Assert.Empty(parser.WithAttribute("").Result!);
        parser.Clear();
        Assert.Equal("root",
            Assert.Single(parser.FindNodes("C").GetParent().GetParent().WithAttribute("id").Result!).Attributes!["id"]!.Value);
        Assert.Equal(5, parser.GetRootNode().Children().Result!.Count);
        // Between the two elements there are line breaks.
        Assert.Equal(5, parser.GetNodes().Result!.Count);
        Assert.Equal(3, parser.WithNoChildren().Result!.Count);
    }
}
