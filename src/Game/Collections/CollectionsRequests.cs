using System.Runtime.CompilerServices;

namespace GinRummy.Game;

/// <summary>
/// All requests to the server about the albums. Each one fails with a <see cref="CollectionsException"/>.
/// </summary>
sealed class CollectionsRequests(Queries queries, Mutations mutations, IEventStreamDispatcher events)
{
    const string
        Rewards = "rewards { changeAmount item { name amount } }",
        Finished = $$"""
            finishedInfo { collectionInAlbumFinishedInfoList { collectionInAlbumId {{Rewards}} } albumFinishedInfo { finishedDueToPackOpening {{Rewards}} }
            allTimeFirstCollectionFinishedRewards { changeAmount item { name amount clientConfig } } }
            """;

    static readonly Query<AllUserData> Albums = Document.Query<AllUserData>("collections");

    /// <summary>Asks for an album that is over, without the field that only matters for jokers.</summary>
    static readonly Query<PreviousAlbumData> Previous =
        $"query ($albumId:Int!) {{me {{collections {{previousAlbum(albumId:$albumId) {{ {AlbumDTO.Fields.Replace("completableWithJokers ", "")} }}}}}}}}";

    static readonly Mutation<GrantedPackAnswer> GrantPack = """
        mutation ($tableId: Int!, $competitionId: String!, $variant:String!) {
        tryGrantCollectionsPack(tableId:$tableId, competitionId:$competitionId, variant:$variant) {ingameShowGrantCooldownInSec packGranted status } }
        """;

    static readonly Mutation<OpenedPackAnswer> OpenPack = $$"""
        mutation ($name: String!) { openCollectionsPack(name:$name) { grantedAndDuplicateItems { collectionId duplicate item { {{CollectionItemDTO.Fields}} } }
        duplicatesUpdate { pointsRewardProgressIncrease updatedState { {{DuplicatesDTO.Fields}} } } {{Finished}} status } }
        """;

    static readonly Mutation<DuplicateRewardAnswer> OpenDuplicates = $$"""
        mutation { openCollectionsDuplicatePack {grantedRewards {changeAmount item {name amount clientConfig } }
        updatedDuplicatesInfo { {{DuplicatesDTO.Fields}} } status } }
        """;

    static readonly Mutation<JokerAnswer> Joker = $$"""
        mutation ($jokerItemName: String!, $requestedItem: String!) {
        useCollectionsJoker(jokerItemName: $jokerItemName, requestedItem: $requestedItem) { status {{Finished}} } }
        """;

    static readonly Mutation<CollectionsAnswer>
        RemoveNewTags = "mutation { removeCollectionsItemsNewTag {status } }",
        StartShortAlbum = "mutation ($shortAlbumId: Int!) { startCollectionsShortAlbum(shortAlbumId:$shortAlbumId) { status } }";

    static readonly Mutation<FirstPacksAnswer> GrantFirstPacks =
        "mutation { grantCollectionsInitialInventoryItems { grantedItems { item { name amount clientConfig } changeAmount } status } } ";

    public Task<CollectionsDTO> UpdateCollectionsData() => Catch(queries.Ask(new(Albums), (AllUserData data) => data.me?.collections));

    public Task<AlbumDTO> PreviousAlbum(int albumId) =>
        Catch(queries.Ask(new(Previous, new { albumId }), (PreviousAlbumData data) => data.me?.collections?.previousAlbum));

    /// <summary>Asks for the pack that a match may bring.</summary>
    public Task<GrantedPackAnswer> TryGrantCollectionsPack(int tableId, string competitionId, string variant) =>
        Change(GrantPack, new { tableId, competitionId, variant });

    public Task<OpenedPackAnswer> OpenCollectionsPack(string name) => Change(OpenPack, new { name });
    public Task<DuplicateRewardAnswer> OpenCollectionsDuplicatePack() => Change(OpenDuplicates);
    public Task<JokerAnswer> UseJoker(string jokerItemName, string requestedItem) => Change(Joker, new { jokerItemName, requestedItem });
    public Task RemoveCollectionsItemsNewTag() => Change(RemoveNewTags);
    public Task StartCollectionsShortAlbum(int shortAlbumId) => Change(StartShortAlbum, new { shortAlbumId });

    /// <summary>The packs that come with a new album.</summary>
    public Task<FirstPacksAnswer> GrantCollectionsInitialInventoryItems() => Change(GrantFirstPacks);

    async Task<T> Change<T>(Mutation<T> mutation, object? variables = null, [CallerMemberName] string name = "") where T : CollectionsAnswer
    {
        var read = queries.Answered;
        var answer = await Catch(mutations.Ask(mutation, answer => answer.status == "" ? null : answer, variables, name));
        // The game counts packs and cards by itself. If the albums were reloaded in the meantime, it may have counted this change twice.
        if (read != queries.Answered) events.Enqueue(new CollectionsDataOutdatedAction());
        return answer.status == "SUCCESS" ? answer : throw new CollectionsException(answer.status);
    }

    static async Task<T> Catch<T>(Task<T> answer)
    {
        try { return await answer; }
        catch (ResponseException error) { throw new CollectionsException(error.Message); }
    }

    sealed record PreviousAlbumData(PreviousAlbumOwner? me);

    sealed record PreviousAlbumOwner(PreviousAlbums? collections);

    sealed record PreviousAlbums(AlbumDTO? previousAlbum);
}

/// <summary>Nothing has changed. The message is the server's code, such as "ERROR_COOLDOWN", or describes what else went wrong.</summary>
sealed class CollectionsException(string message) : Exception(message);

record CollectionsAnswer { public string status = ""; }

sealed record GrantedPackAnswer : CollectionsAnswer
{
    public string packGranted = "";

    /// <summary>Seconds from the beginning of the match until the pack may be shown there.</summary>
    public int ingameShowGrantCooldownInSec;
}

sealed record OpenedPackAnswer : CollectionsAnswer
{
    public List<OpenedCard> grantedAndDuplicateItems = [];
    public DuplicatesUpdate? duplicatesUpdate;
    public FinishedInfo? finishedInfo;
}

/// <param name="duplicate">The player had it already.</param>
sealed record OpenedCard(int collectionId = 0, bool duplicate = false, CollectionItemDTO? item = null);

sealed record DuplicatesUpdate(int pointsRewardProgressIncrease = 0, DuplicatesDTO? updatedState = null);

/// <summary>What a pack or a joker has completed, and the rewards for it.</summary>
sealed record FinishedInfo
{
    public AlbumFinishedInfo? albumFinishedInfo;
    public List<CollectionFinishedInfo> collectionInAlbumFinishedInfoList = [];

    /// <summary>For the first collection that the player has ever completed.</summary>
    public List<GoodsUpdate> allTimeFirstCollectionFinishedRewards = [];
}

/// <param name="finishedDueToPackOpening">The album was completed just now, and not before.</param>
sealed record AlbumFinishedInfo(bool finishedDueToPackOpening = false, List<GoodsUpdate>? rewards = null);

sealed record CollectionFinishedInfo(int collectionInAlbumId = 0, List<GoodsUpdate>? rewards = null);

sealed record DuplicateRewardAnswer : CollectionsAnswer
{
    public List<GoodsUpdate> grantedRewards = [];
    public DuplicatesDTO? updatedDuplicatesInfo;
}

sealed record JokerAnswer : CollectionsAnswer { public FinishedInfo? finishedInfo; }

sealed record FirstPacksAnswer : CollectionsAnswer { public List<GoodsUpdate> grantedItems = []; }
