namespace GinRummy.Server;

partial record Settings
{
    /// <summary>See assets/server/collections.json.</summary>
    public required AlbumSettings Albums { get; init; }
}

/// <param name="Days">From the first day of a player's album to its last.</param>
/// <param name="Collect">On how many of these days there are new packs.</param>
/// <param name="Packs">By the item's name. A pack's name begins with its type's, which is the name of a plain pack.</param>
/// <param name="Renamed">The new names of cards that had others once.</param>
/// <param name="Tables">The type of packs that can be won at each.</param>
/// <param name="Appears">After so many seconds of a match its pack lies on the table.</param>
/// <param name="Jokers">Up to which rarity each can stand for a card.</param>
sealed record AlbumSettings(
    double Days, double Collect, Album[] List, Dictionary<string, long> FirstPacks, Dictionary<string, long> FirstCollection,
    Dictionary<string, Pack> Packs, Dictionary<string, string> Renamed, Dictionary<string, string> Tables, int Appears,
    Dictionary<string, int> Jokers, double JokerDays, DuplicateSettings Duplicates)
{
    const string Lucky = "_lucky";

    /// <summary>The plain packs. Each has a lucky one beside it: see <see cref="MakeLucky"/>.</summary>
    public IEnumerable<string> PackTypes => Packs.Keys.Where(pack => !pack.EndsWith(Lucky, StringComparison.Ordinal));

    public static string MakeLucky(string pack) => pack + Lucky;

    /// <summary>Gives the cards that a player has found the names that they have now, so that they keep them.</summary>
    public AlbumCard Rename(AlbumCard card)
    {
        foreach (var (old, name) in Renamed)
            foreach (var items in new[] { card.Found, card.New })
                if (items.Remove(old)) items.Add(name);
        return card;
    }

    public Album Of(AlbumCard card) => List[(card.Id - 1) % List.Length];
}

/// <param name="Prize">For all collections.</param>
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

/// <param name="Chances">Of each rarity.</param>
/// <param name="New">So many cards are sure to be new, as long as any are missing.</param>
sealed record Pack(int Cards, int[] Chances, int New = 0);

/// <param name="Pause">In hours.</param>
sealed record DuplicateSettings(int Goal, double Pause, DuplicateReward[] Rewards);

sealed record DuplicateReward(string Type, Dictionary<string, long> Goods);
