namespace GinRummy.Server;

partial class Player
{
    /// <summary>
    /// How often the player has won something that they already had. They got chips instead, but their profile counts it.
    /// </summary>
    public Dictionary<string, int> WonAgain { get; set; } = [];
}

/// <summary>A card back, a frame or a table that a player has won, and how often.</summary>
sealed record Achievement(OwnedItem Item, int ItemCounter);

partial class World
{
    public Achievements Achievements => field ??= new(this);
}

/// <summary>What players have won and can be proud of.</summary>
sealed class Achievements(World world)
{
    /// <summary>Items that everybody starts with, or that were bought, aren't achievements.</summary>
    public object Of(Player player)
    {
        var bought = world.Settings.Shop.Products.Where(product => player.Bought.Keys.Any(sale => sale.Split('@')[0] == product.Id))
            .SelectMany(product => product.Goods.Keys).ToHashSet();
        var frames = Won("avatarFrame").ToLookup(won => won.Item.ClientConfig.GetValueOrDefault("isTemporary") == "true");
        return new
        {
            AvatarFramesPermanent = frames[false],
            AvatarFramesTemporary = frames[true],
            Cardbacks = Won("cardBack"),
            TableBackgrounds = Won("ingameBg")
        };

        IEnumerable<Achievement> Won(string type) => world.Catalogue.Of(type)
            .Where(item => !world.Settings.Guest.Items.ContainsKey(item.Name))
            .Select(item => new Achievement(item.OwnedBy(player), player.Computer != null ? LuckOf(player, item) : Count(item.Name)))
            .Where(won => won.ItemCounter > 0);

        int Count(string item) => player.WonAgain.GetValueOrDefault(item) + (player.Has(item) > 0 && !bought.Contains(item) ? 1 : 0);
    }

    /// <summary>
    /// How often a computer player is said to have won an item: more often at a higher level, and at least once if they have it.
    /// </summary>
    int LuckOf(Player player, Item item)
    {
        // Whoever has a tabletop that is sold has bought it.
        if (item.Type == "ingameBg" && world.Settings.Shop.Products.Any(product => product.Goods.ContainsKey(item.Name))) return 0;
        var luck = Legends.ChanceOf(player, item.Name.Sum(letter => letter));
        return Math.Max(player.Has(item.Name) > 0 ? 1 : 0,
            world.Boxes.IsTreasure(item) && luck.Next(30) < player.Level ? 1 + luck.Next(1 + player.Level / 8) : 0);
    }
}

partial class Me
{
    public object AchievementItems => visit.World.Achievements.Of(visit.Player);
}

partial class PublicProfile
{
    public object AchievementItems => visit.World.Achievements.Of(player);
}
