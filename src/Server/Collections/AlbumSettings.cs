using System.Text.Json.Serialization;

namespace GinRummy.Server;

partial record Settings
{
    /// <summary>See assets/server/collections.json.</summary>
    public required AlbumSettings Albums { get; init; }
}

/// <param name="Days">How many days a player's album lasts.</param>
/// <param name="Collect">During how many of these days new packs can be won.</param>
/// <param name="Packs">By the item's name. It begins with the type of the pack, which is also the name of the plain pack.</param>
/// <param name="Renamed">The new names of renamed cards, by the old ones.</param>
/// <param name="Tables">The types of packs that can be won at each table.</param>
/// <param name="Appears">How many seconds into a match its pack appears on the table.</param>
/// <param name="Jokers">The highest rarity that each joker can stand in for.</param>
sealed record AlbumSettings(
    double Days, double Collect, Album[] List, Dictionary<string, long> FirstPacks, Dictionary<string, long> FirstCollection,
    Dictionary<string, Pack> Packs, Dictionary<string, string> Renamed, Dictionary<string, string[]> Tables, int Appears,
    Dictionary<string, int> Jokers, double JokerDays, DuplicateSettings Duplicates) : IJsonOnDeserialized
{
    const string Lucky = "_lucky";

    void IJsonOnDeserialized.OnDeserialized() => Settings.CheckLength("albums.days", Days);

    /// <summary>The plain packs. Each has a lucky counterpart: see <see cref="MakeLucky"/>.</summary>
    public IEnumerable<string> PackTypes => Packs.Keys.Where(pack => !pack.EndsWith(Lucky, StringComparison.Ordinal));

    public static string MakeLucky(string pack) => pack + Lucky;

    /// <summary>Updates the names of cards that were renamed after the player found them, so that the player keeps them.</summary>
    public AlbumProgress Rename(AlbumProgress progress)
    {
        foreach (var (old, name) in Renamed)
            foreach (var items in new[] { progress.Found, progress.New })
                if (items.Remove(old)) items.Add(name);
        return progress;
    }

    public Album Of(AlbumProgress progress) => List[(progress.Id - 1) % List.Length];
}

/// <param name="Prize">For completing all collections.</param>
/// <param name="Routes">Shorter ways through the album, to choose from when it comes again.</param>
sealed record Album(string Name, string Image, Dictionary<string, long> Prize, Collection[] Collections, Route[] Routes)
{
    public Collection this[int collection] => Collections[collection - 1];
}

/// <param name="Items">With their rarities, from 1 to 5.</param>
sealed record Collection(string Name, Dictionary<string, int> Items, Dictionary<string, long> Rewards)
{
    /// <summary>A collection shows the picture of its last card.</summary>
    public string Image => ImageOf(Items.Keys.Last());

    public static string ImageOf(string item) =>
        "Item"
            + string.Concat(
                item.Split(' ').Select(word => char.ToUpperInvariant(word[0]) + string.Concat(word.Skip(1).Where(char.IsLetter)))) + ".png";
}

/// <param name="Collections">Counted from 1.</param>
sealed record Route(string Name, int[] Collections, Dictionary<string, long> Prize);

/// <param name="Chances">The chance of each rarity.</param>
/// <param name="New">How many cards are guaranteed to be new, as long as any are missing.</param>
sealed record Pack(int Cards, int[] Chances, int New = 0);

/// <param name="Pause">In hours.</param>
sealed record DuplicateSettings(int Goal, double Pause, DuplicateReward[] Rewards);

sealed record DuplicateReward(string Type, Dictionary<string, long> Goods);
