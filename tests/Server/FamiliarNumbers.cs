namespace GinRummy.Server.Tests;

/// <summary>
/// What many tests count with. On their servers it replaces what the settings say, so that whoever changes the game's own numbers breaks only
/// the tests that are about these.
/// </summary>
static class FamiliarNumbers
{
    public static void Set(Settings settings)
    {
        (settings.Guest.Items["chips"], settings.Guest.Items["gems"]) = (5000, 50);
        foreach (var (table, entry, prize) in new[] { (0, 100, 190), (1, 500, 950), (2, 1000, 1900) })
            settings.Tables[table] = settings.Tables[table] with { Entry = entry, Prize = prize };
        // One test sells chips for tickets instead.
        if (settings.Shop.Sections["SHOP_CHIPS"] is [{ Currency: "gems" } smallest, ..] chips)
            chips[0] = smallest with { Price = 20, Goods = new() { ["chips"] = 2500 } };
    }
}
