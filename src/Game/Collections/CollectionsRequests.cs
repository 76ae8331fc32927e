namespace GinRummy.Game;

/// <summary>What the server can be asked about the albums, and told. Each question fails with a <see cref="CollectionsException"/>.</summary>
sealed class CollectionsRequests(IGraphQlService backend, Changes changes)
{
    const string
        Properties = "clientProperties { name value }",
        Item = "name rarity status " + Properties,
        Duplicates = "collectCooldownUntilTs pointsRewardGoal pointsRewardProgress rewardSlotTypeList { slot type }",
        Rewards = "{ changeAmount item { name amount } }",
        Finished = $$"""
            finishedInfo { collectionInAlbumFinishedInfoList { collectionInAlbumId rewards {{Rewards}} } albumFinishedInfo { finishedDueToPackOpening rewards {{Rewards}} }
            allTimeFirstCollectionFinishedRewards { changeAmount item { name amount clientConfig } } }
            """,
        Page = $$"""
            id {{Properties}} endTs expireTs initialInventoryItemsAvailable shortAlbumId collectionList { collectionId {{Properties}} enabled hasNewItems itemsMaxCount itemsOwnedCount
            items { {{Item}} } rewardInfo { rewardsForCompletion { amount name } status } } packInfo { availablePackAmount packsByTypeList { type packItemList { amount name } } }
            rewardInfo { albumRewards { amount name } allRewards { amount name } collectedRewards { amount name } }
            """;

    static readonly Query<AllUserData> Query = Document.Query<AllUserData>("collections");

    public Task<CollectionsDTO> UpdateCollectionsData() => Ask(new(Query), (AllUserData data) => data.me?.collections);

    public Task<AlbumDTO> PreviousAlbum(int albumId) => Ask(
        new($"query ($albumId:Int!) {{me {{collections {{previousAlbum(albumId:$albumId) {{ {Page} }}}}}}}}", new { albumId }),
        (PreviousAlbumData data) => data.me?.collections?.previousAlbum);

    /// <summary>A match may bring a pack.</summary>
    public Task<GrantedPackAnswer> TryGrantCollectionsPack(int tableId, string competitionId, string variant) => Change<GrantedPackAnswer>("tryGrantCollectionsPack", """
        mutation ($tableId: Int!, $competitionId: String!, $variant:String!) { tryGrantCollectionsPack(tableId:$tableId, competitionId:$competitionId, variant:$variant) {ingameShowGrantCooldownInSec packGranted status } }
        """, new { tableId, competitionId, variant });

    public Task<OpenedPackAnswer> OpenCollectionsPack(string name) => Change<OpenedPackAnswer>("openCollectionsPack", $$"""
        mutation ($name: String!) { openCollectionsPack(name:$name) { grantedAndDuplicateItems { collectionId duplicate item { {{Item}} } }
        duplicatesUpdate { pointsRewardProgressIncrease updatedState { {{Duplicates}} } } {{Finished}} status } }
        """, new { name });

    public Task<DuplicateRewardAnswer> OpenCollectionsDuplicatePack() => Change<DuplicateRewardAnswer>("openCollectionsDuplicatePack",
        $"mutation {{ openCollectionsDuplicatePack {{grantedRewards {{changeAmount item {{name amount clientConfig }} }}  updatedDuplicatesInfo {{{Duplicates} }} status }} }}");

    public Task<JokerAnswer> UseJoker(string jokerItemName, string requestedItem) => Change<JokerAnswer>("useCollectionsJoker",
        $"mutation ($jokerItemName: String!, $requestedItem: String!) {{ useCollectionsJoker(jokerItemName: $jokerItemName, requestedItem: $requestedItem) {{ status {Finished} }} }}",
        new { jokerItemName, requestedItem });

    public Task RemoveCollectionsItemsNewTag() => Change<CollectionsAnswer>("removeCollectionsItemsNewTag", "mutation { removeCollectionsItemsNewTag {status } }");

    public Task StartCollectionsShortAlbum(int shortAlbumId) => Change<CollectionsAnswer>("startCollectionsShortAlbum",
        "mutation ($shortAlbumId: Int!) { startCollectionsShortAlbum(shortAlbumId:$shortAlbumId) { status } }", new { shortAlbumId });

    /// <summary>The packs that come with a new album.</summary>
    public Task<FirstPacksAnswer> GrantCollectionsInitialInventoryItems() => Change<FirstPacksAnswer>("grantCollectionsInitialInventoryItems",
        "mutation { grantCollectionsInitialInventoryItems { grantedItems { item { name amount clientConfig } changeAmount } status } } ");

    async Task<T> Change<T>(string operation, string query, object? variables = null) where T : CollectionsAnswer
    {
        var answer = await Catch(changes.Ask(new(query, variables), (Dictionary<string, T?> data) => data.GetValueOrDefault(operation) is { status: not "" } said ? said : null, operation));
        return answer.status == "SUCCESS" ? answer : throw new CollectionsException(answer.status);
    }

    Task<T> Ask<TData, T>(GraphQlRequest request, Func<TData, T?> part) where T : class => Catch(backend.Ask(request, part));

    static async Task<T> Catch<T>(Task<T> answer)
    {
        try { return await answer; }
        catch (ResponseException error) { throw new CollectionsException(error.Message); }
    }

    sealed record PreviousAlbumData(PreviousAlbumOwner? me);

    sealed record PreviousAlbumOwner(PreviousAlbums? collections);

    sealed record PreviousAlbums(AlbumDTO? previousAlbum);
}

/// <summary>Nothing has changed. The message is the server's code, such as "ERROR_COOLDOWN", or says what went wrong on the way.</summary>
sealed class CollectionsException(string message) : Exception(message);

record CollectionsAnswer { public string status = ""; }

sealed record GrantedPackAnswer : CollectionsAnswer
{
    public string packGranted = "";

    /// <summary>Until then the pack isn't shown in the match.</summary>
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

/// <summary>What a pack or a joker has completed, and what that brings.</summary>
sealed record FinishedInfo
{
    public AlbumFinishedInfo? albumFinishedInfo;
    public List<CollectionFinishedInfo> collectionInAlbumFinishedInfoList = [];

    /// <summary>For the first collection that the player has ever completed.</summary>
    public List<GoodsUpdate> allTimeFirstCollectionFinishedRewards = [];
}

/// <param name="finishedDueToPackOpening">Just now, and not before.</param>
sealed record AlbumFinishedInfo(bool finishedDueToPackOpening = false, List<GoodsUpdate>? rewards = null);

sealed record CollectionFinishedInfo(int collectionInAlbumId = 0, List<GoodsUpdate>? rewards = null);

sealed record DuplicateRewardAnswer : CollectionsAnswer
{
    public List<GoodsUpdate> grantedRewards = [];
    public DuplicatesDTO? updatedDuplicatesInfo;
}

sealed record JokerAnswer : CollectionsAnswer { public FinishedInfo? finishedInfo; }

sealed record FirstPacksAnswer : CollectionsAnswer { public List<GoodsUpdate> grantedItems = []; }
