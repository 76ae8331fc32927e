namespace GinRummy.Server;

partial class World
{
    public Albums Albums => field ??= new(this);
}

/// <summary>
/// Albums of picture cards. The cards come in packs, which lie on the tables; full collections and full albums are rewarded.
/// </summary>
sealed class Albums(World world) : Feature
{
    AlbumSettings Settings => world.Settings.Albums;

    /// <summary>
    /// The next album begins when the player comes back after the end of the last one, so that nobody finds it half over. Whoever has yet to
    /// find a card begins the first one again: the next asks for a route, and they would have to choose before they know what albums are.
    /// </summary>
    public override void CatchUp(Player player)
    {
        if (player.Computer != null || !world.Settings.IsOpen("collections", player)) return;
        player.DuplicatePause = world.AtMost(player.DuplicatePause, TimeSpan.FromHours(Settings.Duplicates.Pause));
        if (player.Album is { } old and not { Id: 1, Found.Count: 0 } && world.Now >= old.ExpireTs)
        {
            old.New.Clear();
            player.PastAlbums.Insert(0, old);
            player.Album = new() { Id = old.Id + 1 };
        }
        var album = player.Album ??= new() { Id = 1 };
        // It may also seem to begin in the future: the clock was ahead then, or is behind now.
        if (world.Now >= album.ExpireTs || world.IsFarAhead(album.ExpireTs - (long)(Settings.Days * World.Day)))
            (album.CollectUntil, album.ExpireTs) =
                (world.In(TimeSpan.FromDays(Settings.Collect)), world.In(TimeSpan.FromDays(Settings.Days)));
        AgeJokers(player);
    }

    /// <summary>A new joker lasts its full time, and the others of its kind with it.</summary>
    void AgeJokers(Player player)
    {
        foreach (var joker in Settings.Jokers.Keys)
        {
            var (known, until) = (player.KnownJokers.GetValueOrDefault(joker), player.JokersUntil.GetValueOrDefault(joker));
            if (player.Has(joker) == 0) player.JokersUntil.Remove(joker);
            else if (player.Has(joker) > known || until == 0)
                player.JokersUntil[joker] = Math.Max(until, world.In(TimeSpan.FromDays(Settings.JokerDays)));
            else if (until <= world.Now)
            {
                world.Inventory.Set(player, joker, 0);
                player.JokersUntil.Remove(joker);
            }
            player.KnownJokers[joker] = player.Has(joker);
        }
    }

    public override void MatchFinished(FinishedMatch match)
    {
        if (match.Pack is not { } pack) return;
        world.Inventory.Grant(match.Player, new Goods(pack.Name, 1));
        match.Player.LuckyDay = pack.LuckyDay;
    }

    public OpenAlbum? Of(Player player) => player.Album is { } album && world.Now < album.ExpireTs ? new(Settings, album) : null;

    /// <summary>The packs that a player can win at a table. A match brings one of them.</summary>
    public string[] PacksAt(string table, Player player)
    {
        var packs = Settings.Tables.GetValueOrDefault(table, []);
        return IsLucky(table, player) ? Array.ConvertAll(packs, AlbumSettings.MakeLucky) : packs;
    }

    /// <summary>Every day there is a different table at which the first pack that a player wins is a lucky one.</summary>
    public bool IsLucky(string table, Player player) =>
        player.LuckyDay != world.Today && world.Settings.Tables[(int)(world.Today % world.Settings.Tables.Length)].Id == table;

    /// <summary>Draws the cards of a pack, the rarest last. No card is drawn twice.</summary>
    public string[] Draw(OpenAlbum album, Pack pack)
    {
        var left = album.Running.SelectMany(entry => entry.Collection.Items).ToDictionary();
        var drawn = new List<KeyValuePair<string, int>>();
        while (drawn.Count < pack.Cards && left.Count > 0)
        {
            // Some packs are guaranteed to have new cards. If the first ones weren't new, the last ones are.
            var missing = left.Where(item => !album.Progress.Found.Contains(item.Key)).ToArray();
            var owed = pack.New - drawn.Count(item => !album.Progress.Found.Contains(item.Key));
            var choice = owed >= pack.Cards - drawn.Count && missing.Length > 0 ? missing : Balance([.. left], missing, LeadOf(album));
            var card = DrawOne(choice, pack.Chances);
            left.Remove(card.Key);
            drawn.Add(card);
        }
        return [.. drawn.OrderBy(item => item.Value).Select(item => item.Key)];
    }

    /// <summary>How far the player is ahead of the album's schedule. Below 0 they are behind it.</summary>
    double LeadOf(OpenAlbum album)
    {
        // Even a steady player finds many cards at first, and waits a long time for the last ones. The album counts as a little older than
        // it is: otherwise whoever has four cards would already be ahead on the first evening.
        const double Curve = 0.3, HeadStart = 0.02;
        var past = 1 - (album.Progress.CollectUntil - world.Now) / (Settings.Collect * World.Day);
        return (double)album.FoundCount / album.Size - Math.Pow((Math.Clamp(past, 0, 1) + HeadStart) / (1 + HeadStart), Curve);
    }

    /// <summary>
    /// An album lasts for weeks however much somebody plays: players who are ahead find more duplicates, players who are behind more new
    /// cards.
    /// </summary>
    KeyValuePair<string, int>[] Balance(KeyValuePair<string, int>[] left, KeyValuePair<string, int>[] missing, double lead)
    {
        const double Strength = 20, Most = 0.98;
        var choice = lead > 0 ? left.Except(missing).ToArray() : missing;
        return choice.Length > 0 && world.Random.NextDouble() < Math.Min(Most, Strength * Math.Abs(lead)) ? choice : left;
    }

    KeyValuePair<string, int> DrawOne(KeyValuePair<string, int>[] choice, int[] chances)
    {
        var rarities =
            choice.GroupBy(item => item.Value).Select(group => (Items: group.ToArray(), Chance: chances[group.Key - 1])).ToArray();
        // Rarities without any chance come only when nothing else is left.
        var at = world.Random.Next(Math.Max(1, rarities.Sum(rarity => rarity.Chance)));
        var items = (rarities.FirstOrDefault(rarity => (at -= rarity.Chance) < 0).Items ?? choice)!;
        return items[world.Random.Next(items.Length)];
    }

    /// <summary>Puts a card into the player's album. False: it was there already.</summary>
    public static bool Collect(OpenAlbum album, string item) => album.Progress.Found.Add(item) && album.Progress.New.Add(item);

    /// <summary>Rewards each collection that is now complete, and the album after the last one, each only once.</summary>
    public object Finish(Player player, OpenAlbum album)
    {
        var finished = album.Running.Where(entry => album.IsComplete(entry.Collection) && album.Progress.Paid.Add(entry.Id)).ToArray();
        var isFirst = finished.Length > 0 && !player.HasCompletedCollection;
        player.HasCompletedCollection |= isFirst;
        var isFull = album.IsFull && !album.Progress.IsPaid;
        album.Progress.IsPaid |= isFull;
        return new
        {
            CollectionInAlbumFinishedInfoList = finished.Select(entry => new
            {
                CollectionInAlbumId = entry.Id,
                Rewards = world.Inventory.Grant(player, Goods.Of(entry.Collection.Rewards))
            }).ToArray(),
            AllTimeFirstCollectionFinishedRewards = isFirst ? world.Inventory.Grant(player, Goods.Of(Settings.FirstCollection)) : [],
            AlbumFinishedInfo = new
            {
                FinishedDueToPackOpening = isFull,
                Rewards = isFull ? world.Inventory.Grant(player, Goods.Of(album.Prize)) : []
            },
        };
    }

    /// <summary>Computer players collect too: each of their albums has its own age, and good players have found more of theirs.</summary>
    public OpenAlbum? OfComputer(Player player)
    {
        const double Share = 0.9;
        if (!world.Settings.IsOpen("collections", player)) return null;
        var age = ((double)world.Now / World.Day + player.Id * 5) % Settings.Days / Settings.Days;
        var album = new OpenAlbum(Settings, new() { Id = 1 });
        // Common cards are found first.
        var items = album.Running.SelectMany(entry => entry.Collection.Items).OrderBy(item => item.Value).Select(item => item.Key);
        album.Progress.Found.UnionWith(
            items.Take((int)(album.Size * Share * Math.Sqrt(age) * (0.5 + world.Computers.SettingsOf(player).Skill / 2))));
        return album;
    }
}
