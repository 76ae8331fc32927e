using System.Text.RegularExpressions;

namespace GinRummy.Game.Tests;

public sealed partial class PictureTests : IDisposable
{
    readonly TestStage test = new();
    public void Dispose() => test.Dispose();

    [Fact]
    public void Every_picture_can_be_drawn()
    {
        var pictures = test.Stage.Pictures;
        Assert.All(pictures.Names, name => Assert.InRange(pictures.Get(name).Size.Width, 1, 2000));
    }

    [Fact]
    public void The_pictures_in_texts_and_of_items_exist()
    {
        Assert.Equal(Enum.GetValues<TextSpriteTypes>().Length, TextSprites.Pictures.Length);
        var named = Directory.EnumerateFiles(Path.Combine(AppContext.BaseDirectory, "assets"), "*.json", SearchOption.AllDirectories)
            .SelectMany(file => Png().Matches(File.ReadAllText(file))).Select(match => match.Groups[1].Value);
        Assert.All(TextSprites.Pictures.Concat(named), name => Assert.True(test.Stage.Pictures.Has(name), name));
    }

    [GeneratedRegex("\"([^\"/]+\\.png)\"")]
    private static partial Regex Png();
}
