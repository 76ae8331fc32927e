using System.Collections;

namespace GinRummy.Server.Tests;

/// <summary>The settings in assets/server, as they come with the game, and those of other worlds beside them.</summary>
public class OwnSettingsTests
{
    static readonly string Others = Path.Combine(AppContext.BaseDirectory, "assets", "server", "extra");

    public static TheoryData<string> Worlds => ["", .. Directory.EnumerateFiles(Others).Select(file => Path.GetFileName(file))];

    /// <summary>Otherwise a misspelt name would only be noticed when a player should get something, or never.</summary>
    [Theory, MemberData(nameof(Worlds))]
    public void Players_get_and_buy_only_what_there_is(string file)
    {
        using var world = new World(new() { SettingsFile = file == "" ? null : Path.Combine(Others, file) });
        var (settings, shop) = (world.Settings, world.Settings.Shop);
        // What is never owned, but does something at once, is an effect, a subscription, or has the name of its product.
        var others = settings.Effects.Keys.Concat(shop.Subscriptions.Keys).Concat(shop.Products.Select(product => product.Id)).ToHashSet();
        var names = NamesIn(settings).Distinct().ToArray();
        Assert.True(names.Length > 50);
        Assert.Empty(from name in names where world.Catalogue.Find(name) == null && !others.Contains(name) select name);
    }

    static IEnumerable<string> NamesIn(object? part) => part switch
    {
        Dictionary<string, long> goods => goods.Keys,
        Goods good => [good.Name],
        BonusDay day => [day.Item],
        Loyalty loyalty => [loyalty.Reward],
        IDictionary parts => parts.Values.Cast<object>().SelectMany(NamesIn),
        IEnumerable parts => parts.Cast<object>().SelectMany(NamesIn),
        _ when part?.GetType().Assembly == typeof(Settings).Assembly => part.GetType().GetProperties()
            .Where(property => property.GetIndexParameters().Length == 0).SelectMany(property => NamesIn(property.GetValue(part))),
        _ => [],
    };
}
