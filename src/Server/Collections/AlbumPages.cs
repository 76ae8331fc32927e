namespace GinRummy.Server;

partial class Me
{
    public AlbumPages Collections => new(visit);
}

/// <summary>The player's albums, as the client shows them.</summary>
sealed class AlbumPages(Visit visit) : GraphQlObject
{
    readonly Player player = visit.Player;
    readonly World world = visit.World;

    AlbumSettings Settings => world.Settings.Albums;

    public IEnumerable<object> PreviousAlbumOverviewList => player.PastAlbums.Select(past => Overview(new(Settings, past)));
    public object? CurrentAlbumOverview => world.Albums.Of(player) is { } album ? Overview(album) : null;
    public object? CurrentAlbum => world.Albums.Of(player) is { } album ? Page(album) : null;

    [Asked]
    public object? PreviousAlbum(int albumId) =>
        player.PastAlbums.Find(past => past.Id == albumId) is { } album ? Page(new(Settings, album)) : null;

    public static object Overview(OpenAlbum album) => new
    {
        AlbumId = album.Progress.Id,
        ClientProperties = Properties(album.Name, album.Album.Image),
        ItemsMaxCount = album.Size,
        ItemsOwnedCount = album.FoundCount,
    };

    object Page(OpenAlbum album) => new
    {
        album.Progress.Id,
        ShortAlbumId = album.RouteId,
        ClientProperties = Properties(album.Name, album.Album.Image),
        EndTs = world.AtMost(album.Progress.CollectUntil, TimeSpan.FromDays(Settings.Collect)),
        ExpireTs = world.AtMost(album.Progress.ExpireTs, TimeSpan.FromDays(Settings.Days)),
        InitialInventoryItemsAvailable = !album.Progress.HasFirstPacks,
        CollectionList = album.All.Select(entry => Of(album, entry.Id, entry.Collection)),
        PackInfo = new
        {
            AvailablePackAmount = Settings.Packs.Keys.Sum(player.Has),
            PacksByTypeList = Settings.PackTypes.Select(type => new
            {
                Type = type,
                PackItemList = new[] { AlbumSettings.MakeLucky(type), type }.Where(Settings.Packs.ContainsKey)
                    .Select(name => new Goods(name, player.Has(name))),
            }),
        },
        RewardInfo = new
        {
            AlbumRewards = Goods.Of(album.Prize),
            AllRewards = Goods.Of(album.Prize),
            CollectedRewards = album.Progress.IsPaid ? Goods.Of(album.Prize) : []
        },
        ShortAlbumChoiceInfo = new
        {
            Available = album.HasChoice,
            Choices = !album.HasChoice ? [] : album.Album.Routes.Select((route, index) => new
            {
                ShortAlbumId = album.IdOf(index + 1),
                EnabledCollections = route.Collections,
                AlbumRewards = Goods.Of(route.Prize),
                AllRewards = Goods.Of(route.Prize),
                ClientProperties = Properties(route.Name, album.Album.Image),
            }).ToArray(),
        },
        Duplicates = Duplicates(player, Settings),
        JokerInfo = new
        {
            AvailableJokerAmount = Settings.Jokers.Keys.Sum(player.Has),
            NextExpireTs = player.JokersUntil.Values.DefaultIfEmpty().Min(),
            ItemList = Settings.Jokers.Select(joker => new
            {
                Name = joker.Key,
                Amount = player.Has(joker.Key),
                ExpireTs = player.JokersUntil.GetValueOrDefault(joker.Key),
                Rarity = joker.Value
            }),
        },
    };

    object Of(OpenAlbum album, int id, Collection collection)
    {
        var (found, news) = (album.Progress.Found, album.Progress.New);
        var missing = collection.Items.Where(item => !found.Contains(item.Key)).ToArray();
        return new
        {
            CollectionId = id,
            Enabled = album.IsOn(id),
            ClientProperties = Properties(collection.Name, collection.Image),
            CompletableWithJokers = missing.Length > 0 && CanFill([.. missing.Select(item => item.Value)]),
            HasNewItems = collection.Items.Keys.Any(news.Contains),
            ItemsMaxCount = collection.Items.Count,
            ItemsOwnedCount = collection.Items.Count - missing.Length,
            Items = collection.Items.Keys.Select(item =>
                Item(album, item, news.Contains(item) ? "OWNED_NEW" : found.Contains(item) ? "OWNED" : "NOT_OWNED")),
            RewardInfo = new
            {
                Status = album.Progress.Paid.Contains(id) ? "COLLECTED" : "OPEN",
                RewardsForCompletion = Goods.Of(collection.Rewards)
            },
        };
    }

    /// <summary>Whether the player has enough jokers for missing cards of these rarities.</summary>
    bool CanFill(int[] rarities)
    {
        var jokers = Settings.Jokers
            .SelectMany(joker => Enumerable.Repeat(joker.Value, (int)Math.Min(player.Has(joker.Key), rarities.Length)))
            .OrderDescending().ToArray();
        return rarities.OrderDescending().Select((rarity, index) => index < jokers.Length && jokers[index] >= rarity).All(fits => fits);
    }

    public static object Item(OpenAlbum album, string item, string status) => new
    {
        Name = item,
        Rarity = album.Album[album.CollectionOf(item)].Items[item],
        Status = status,
        ClientProperties = new object[] { new { Name = "image", Value = Collection.ImageOf(item) } },
    };

    public static object Duplicates(Player player, AlbumSettings settings)
    {
        var (rewards, next) = (settings.Duplicates.Rewards, player.DuplicateRewards);
        return new
        {
            CollectCooldownUntilTs = player.DuplicatePause,
            PointsRewardGoal = settings.Duplicates.Goal,
            PointsRewardProgress = player.Duplicates,
            RewardSlotTypeList = Enumerable.Range(next, rewards.Length).Select(slot => slot % rewards.Length)
                .Select(slot => new { Slot = slot + 1, rewards[slot].Type }),
        };
    }

    static object[] Properties(string name, string image) => [new { Name = "name", Value = name }, new { Name = "image", Value = image }];
}

partial class PublicProfile
{
    public object? Collections => FindAlbum() is { } album ? new { CurrentAlbumOverview = AlbumPages.Overview(album) } : null;

    OpenAlbum? FindAlbum() => player.Computer == null ? visit.World.Albums.Of(player) : visit.World.Albums.OfComputer(player);
}
