namespace GinRummy.Server;

/// <summary>How far a player has come with an album.</summary>
sealed class AlbumProgress
{
    /// <summary>The player's first album is 1.</summary>
    public int Id { get; set; }

    /// <summary>Which of the album's routes the player has chosen, counted from 1. 0: none yet, or there was no choice.</summary>
    public int Route { get; set; }

    /// <summary>Until when the player can find new packs, and until when they can open them.</summary>
    public long CollectUntil { get; set; }
    public long ExpireTs { get; set; }

    public bool HasFirstPacks { get; set; }
    public HashSet<string> Found { get; set; } = [];

    /// <summary>The cards that the player hasn't looked at yet.</summary>
    public HashSet<string> New { get; set; } = [];

    /// <summary>Collections whose rewards the player has received, counted from 1.</summary>
    public HashSet<int> Paid { get; set; } = [];
    public bool IsPaid { get; set; }
}

partial class Player
{
    /// <summary>Null until the player's level opens the albums.</summary>
    public AlbumProgress? Album { get; set; }

    /// <summary>The latest comes first.</summary>
    public List<AlbumProgress> PastAlbums { get; set; } = [];

    public bool HasCompletedCollection { get; set; }

    /// <summary>How many duplicates the player has found since the last reward for them, which reward is next, and when.</summary>
    public int Duplicates { get; set; }
    public int DuplicateRewards { get; set; }
    public long DuplicatePause { get; set; }

    /// <summary>The day of the latest lucky pack, counted from 1970.</summary>
    public long LuckyDay { get; set; }

    /// <summary>When the jokers of each kind expire, and how many there were when that was last checked.</summary>
    public Dictionary<string, long> JokersUntil { get; set; } = [];
    public Dictionary<string, long> KnownJokers { get; set; } = [];
}

/// <summary>The pack that a match brings.</summary>
/// <param name="LuckyDay">The player's <see cref="Player.LuckyDay"/> from when they get it.</param>
sealed record MatchPack(string Name, long LuckyDay);

/// <summary>A player's album: what they have found, together with what the settings say there is to find.</summary>
sealed class OpenAlbum(AlbumSettings settings, AlbumProgress progress)
{
    /// <summary>More than any album has routes, so that an album's id and a route's number can be combined into one id.</summary>
    const int Routes = 100;

    public AlbumProgress Progress { get; } = settings.Rename(progress);
    public Album Album { get; } = settings.Of(progress);

    /// <summary>An album that the player has had before has a number after its name.</summary>
    public string Name => IsFirstTime ? Album.Name : $"{Album.Name} {(progress.Id - 1) / settings.List.Length + 1}";

    bool IsFirstTime => progress.Id <= settings.List.Length;

    /// <summary>Null for the whole album, also if the settings no longer have the route.</summary>
    Route? Route => progress.Route == 0 ? null : Album.Routes.ElementAtOrDefault(progress.Route - 1);

    public bool HasChoice => progress.Route == 0 && !IsFirstTime && Album.Routes.Length > 0;

    /// <summary>For the client a route is an album of its own.</summary>
    public int? RouteId => progress.Route == 0 ? null : IdOf(progress.Route);

    public int IdOf(int route) => progress.Id * Routes + route;

    public Dictionary<string, long> Prize => Route?.Prize ?? Album.Prize;

    /// <summary>Counted from 1.</summary>
    public IEnumerable<(int Id, Collection Collection)> All => Album.Collections.Select((collection, index) => (index + 1, collection));

    public bool IsOn(int collection) => Route?.Collections.Contains(collection) ?? true;

    public IEnumerable<(int Id, Collection Collection)> Running => All.Where(entry => IsOn(entry.Id));

    public bool IsComplete(Collection collection) => collection.Items.Keys.All(progress.Found.Contains);

    public int Size => Running.Sum(entry => entry.Collection.Items.Count);
    public int FoundCount => Running.Sum(entry => entry.Collection.Items.Keys.Count(progress.Found.Contains));
    public bool IsFull => FoundCount == Size;

    public int CollectionOf(string item) => All.FirstOrDefault(entry => entry.Collection.Items.ContainsKey(item)).Id;
}
