namespace GinRummy.Server;

partial class Mutation
{
    const string Success = "SUCCESS", Refused = "ERROR", NotAllowed = "ERROR_NOT_ALLOWED";

    /// <summary>The pack that a match brings is on the table from the start, and the player gets it at the end.</summary>
    [Asked]
    public object TryGrantCollectionsPack(int tableId, string? competitionId, string? variant)
    {
        var (player, world) = (visit.Player, visit.World);
        var match = world.Records.Find<RunningMatch>(competitionId);
        var entrant = match?.Entrants.FirstOrDefault(entrant => entrant.Player == player.Id);
        // A match in a tower or with a friend brings a pack of the smallest table.
        var table = entrant?.Tower == null && match?.Table is { } own ? own : world.Settings.Tables[0].Id;
        if (entrant == null || entrant.Pack != null
            || world.Albums.Of(player) is not { IsFull: false } album || world.Albums.PacksAt(table, player) is not [_, ..] packs)
            return Nothing("NO_PACK_GRANTED");
        if (world.Now >= album.Progress.CollectUntil) return Nothing("NO_PACK_GRANTED_EXPIRE_PHASE");
        var pack = packs is [var only] ? only : packs[world.Random.Next(packs.Length)];
        entrant.Pack = new(pack, world.Albums.IsLucky(table, player) ? world.Today : player.LuckyDay);
        return new { Status = Success, PackGranted = pack, IngameShowGrantCooldownInSec = world.Settings.Albums.Appears };

        static object Nothing(string why) => new { Status = why, PackGranted = (string?)null, IngameShowGrantCooldownInSec = 0 };
    }

    [Asked]
    public object OpenCollectionsPack(string? name)
    {
        var (player, world) = (visit.Player, visit.World);
        if (name == null || !world.Settings.Albums.Packs.TryGetValue(name, out var pack) || player.Has(name) == 0)
            return new PackAnswer(Refused);
        if (world.Albums.Of(player) is not { IsFull: false, HasChoice: false } album) return new PackAnswer(NotAllowed);
        world.Inventory.Set(player, name, player.Has(name) - 1, silently: true);
        var cards = world.Albums.Draw(album, pack).Select(card => (Card: card, IsNew: Albums.Collect(album, card))).ToArray();
        var twice = cards.Count(card => !card.IsNew);
        player.Duplicates += twice;
        var finished = world.Albums.Finish(player, album);
        return new PackAnswer(Success)
        {
            GrantedAndDuplicateItems = cards.Select(card => new
            {
                CollectionId = album.CollectionOf(card.Card),
                Duplicate = !card.IsNew,
                Item = AlbumPages.Item(album, card.Card, card.IsNew ? "OWNED_NEW" : "DUPLICATE"),
            }),
            DuplicatesUpdate = new
            {
                PointsRewardProgressIncrease = twice,
                UpdatedState = AlbumPages.Duplicates(player, world.Settings.Albums)
            },
            FinishedInfo = finished,
        };
    }

    sealed record PackAnswer(string Status)
    {
        public IEnumerable<object> GrantedAndDuplicateItems { get; init; } = [];
        public object? DuplicatesUpdate { get; init; }
        public object? FinishedInfo { get; init; }
    }

    /// <summary>Gives the reward for duplicate cards.</summary>
    [Asked]
    public object OpenCollectionsDuplicatePack()
    {
        var (player, world, settings) = (visit.Player, visit.World, visit.World.Settings.Albums);
        var status = world.Albums.Of(player) == null ? "ERROR_NO_SEASON_RUNNING"
            : player.Duplicates < settings.Duplicates.Goal ? "ERROR_NOT_ENOUGH_POINTS"
            : world.Now < player.DuplicatePause ? "ERROR_COOLDOWN"
            : Success;
        GoodsUpdate[] goods = [];
        if (status == Success)
        {
            goods = world.Inventory.Grant(player,
                Goods.Of(settings.Duplicates.Rewards[player.DuplicateRewards % settings.Duplicates.Rewards.Length].Goods));
            player.Duplicates -= settings.Duplicates.Goal;
            player.DuplicateRewards++;
            player.DuplicatePause = world.In(TimeSpan.FromHours(settings.Duplicates.Pause));
        }
        return new { Status = status, GrantedRewards = goods, UpdatedDuplicatesInfo = AlbumPages.Duplicates(player, settings) };
    }

    [Asked]
    public object UseCollectionsJoker(string? jokerItemName, string? requestedItem)
    {
        var (player, world) = (visit.Player, visit.World);
        var album = world.Albums.Of(player);
        var mayBe = jokerItemName != null && requestedItem != null && album is { HasChoice: false }
            && world.Settings.Albums.Jokers.TryGetValue(jokerItemName, out var most) && player.Has(jokerItemName) > 0
            && album.Running.SelectMany(entry => entry.Collection.Items).Any(item => item.Key == requestedItem && item.Value <= most);
        if (!mayBe || !Albums.Collect(album!, requestedItem!)) return new { Status = NotAllowed, FinishedInfo = (object?)null };
        world.Inventory.Grant(player, new Goods(jokerItemName!, -1));
        // A joker among the rewards counts as new, even if there are only as many as before.
        player.KnownJokers[jokerItemName!] = player.Has(jokerItemName!);
        return new { Status = Success, FinishedInfo = (object?)world.Albums.Finish(player, album!) };
    }

    /// <summary>The player has seen what is new.</summary>
    [Asked]
    public object RemoveCollectionsItemsNewTag()
    {
        visit.Player.Album?.New.Clear();
        return new { Status = Success };
    }

    [Asked]
    public object StartCollectionsShortAlbum(int shortAlbumId)
    {
        if (visit.World.Albums.Of(visit.Player) is not { } album) return new { Status = "ERROR_NO_EVENT_RUNNING" };
        if (!album.HasChoice) return new { Status = NotAllowed };
        var route = Enumerable.Range(1, album.Album.Routes.Length).FirstOrDefault(route => album.IdOf(route) == shortAlbumId);
        if (route == 0) return new { Status = "ERROR_SHORT_ALBUM_ID_NOT_FOUND" };
        album.Progress.Route = route;
        return new { Status = Success };
    }

    /// <summary>Gives the first packs of a new album.</summary>
    [Asked]
    public object GrantCollectionsInitialInventoryItems()
    {
        var (player, world) = (visit.Player, visit.World);
        if (world.Albums.Of(player) is not { Progress.HasFirstPacks: false } album)
            return new { Status = NotAllowed, GrantedItems = Array.Empty<GoodsUpdate>() };
        album.Progress.HasFirstPacks = true;
        return new
        {
            Status = Success,
            GrantedItems = world.Settings.Albums.FirstPacks.Select(pack => world.Inventory.GrantSilently(player, new(pack.Key, pack.Value)))
                .ToArray()
        };
    }
}
