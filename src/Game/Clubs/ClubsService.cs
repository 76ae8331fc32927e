using System.Runtime.CompilerServices;
using System.Text.Json.Serialization;

namespace GinRummy.Game;

/// <summary>
/// Knows the player's club and others, and asks the server to change who belongs to which. A change is complete once the clubs have been
/// reloaded, so that callers who waited for it see the current state.
/// </summary>
sealed partial class ClubsService(Queries queries, Mutations mutations)
{
    static readonly Query<AllUserData> Query =
        Document.Query<AllUserData>("clubsLeaderboardPreviousSeasonResult", "clubsLeaderboard", "clubs");
    static readonly Query<ClubData> Club =
        $$"""query ($clubId:String!) {me {club(clubId:$clubId) {clubInfo { {{ClubFields.Info}} } members { {{ClubFields.Member}} } } } }""";
    static readonly Query<SearchData> Search = $$"""
        query ($searchTerm:String!) {me {clubSearch(searchTerm:$searchTerm) { {{ClubFields.Info}} } } }
        """;

    readonly Reload reload = new();
    ClubsMainDTO clubs = new();
    Task seasonSeen = Task.CompletedTask;
    Task<ClubInfoDTO[]> search = Task.FromResult<ClubInfoDTO[]>([]);

    /// <summary>Null: the player is in no club.</summary>
    public ClubUserDTO? membership { get; private set; }

    /// <summary>The current season.</summary>
    public ClubLeaderboardDTO? ranking { get; private set; }

    /// <summary>How the last season ended, until the player has seen it.</summary>
    public ClubLeaderBoardResultDTO? PreviousSeasonResult { get; private set; }

    /// <summary>What emblems are made of.</summary>
    public ClubClientConfigLogoDTO logoConfig { get; private set; } = new();

    /// <summary>What the last search has found. Null: it has failed, or there is no answer yet.</summary>
    public ClubInfoDTO[]? SearchResult => search.IsCompletedSuccessfully ? search.Result : null;

    public bool IsSearching => !search.IsCompleted;

    /// <summary>The last club that the player looked at, apart from their own.</summary>
    public ClubInfoWithMembersDTO? ViewedClub { get; set; }

    public ClubInfoDTO[] Suggestions => clubs.clubInfoList;
    public List<ClubInvitationDTO> invitations => clubs.invitationsToJoinReceived;
    public List<string> availableLanguages => clubs.availableLanguages;
    public string defaultLanguage => clubs.defaultLanguage ?? "";
    public string? CreationFee => clubs.fees?.clubCreationTicketPurchasable?.productId;

    /// <summary>Raised whenever the clubs have been reloaded.</summary>
    public Signal onClubsUpdatedSuccess { get; } = new();

    public void SetData(VelloranUserData userData)
    {
        var before = membership;
        clubs = userData.clubs ?? new();
        membership = clubs.membership is { members: not null, clubInfo: not null } own ? own.WithoutDeleted() : null;
        // If the player is looking at the club that they have just left, it stays on the screen, as outsiders see it.
        if (before != null && !IsOwnClubId(before.clubInfo!.clubId)) ViewedClub = before.SeenFromOutside();
        ranking = userData.clubsLeaderboard;
        PreviousSeasonResult = seasonSeen.IsCompleted ? userData.clubsLeaderboardPreviousSeasonResult : null;
    }

    public void SetConfig(ClubClientConfigDTO? config) => logoConfig = config?.logo ?? new();

    /// <exception cref="ClubsException">The clubs can't be loaded, and stay as they were.</exception>
    public Task UpdateClubsRequest() => reload.Run(Update);

    /// <returns>False: the clubs can't be loaded now, and stay as they were.</returns>
    public async Task<bool> Refresh()
    {
        try { await UpdateClubsRequest(); }
        catch (ClubsException error)
        {
            Log.Warn($"The clubs couldn't be reloaded: {error.Message}");
            return false;
        }
        return true;
    }

    async Task Update()
    {
        SetData(await Ask(() => queries.Insist(
            new(Query), (AllUserData data) => data.me?.clubs == null ? null : data.me, name: "ClubsRequest")));
        onClubsUpdatedSuccess.Invoke();
    }

    /// <summary>Loads a club with its members. Callers set it as <see cref="ViewedClub"/> if the player still wants to see it.</summary>
    /// <exception cref="ClubsException">The club can't be loaded. None of the requests below change anything if they fail.</exception>
    public async Task<ClubInfoWithMembersDTO> ClubRequest(string clubId)
    {
        var answer = await Ask(() => queries.Ask(new(Club, new { clubId }), (ClubData data) => data.me));
        if (answer.club?.clubInfo?.clubId != clubId) throw new ClubsException(ClubsResultCode.ClubDoesNotExist);
        return answer.club with { members = Array.FindAll(answer.club.members, member => member.user != null) };
    }

    /// <summary>Searches for clubs by name.</summary>
    public Task ClubSearchRequest(string searchTerm) =>
        search = Ask(() => queries.Ask(new(Search, new { searchTerm }), (SearchData data) => data.me?.clubSearch));

    /// <summary>Registers a new club. It is founded once a ticket is used for it.</summary>
    public Task PrepareCreate(ClubDraft draft) => Order(ClubMutations.PrepareCreate, draft.Values);

    /// <summary>Asks whether the founder may change the club in this way. It stays as it is.</summary>
    public Task PrepareEdit(string clubId, ClubDraft draft) => Order(ClubMutations.PrepareEdit, draft.Values with { clubId = clubId });

    public Task Edit(string clubId, ClubDraft draft) => Change(ClubMutations.Edit, draft.Values with { clubId = clubId });

    public Task JoinPublicClub(string clubId) => Change(ClubMutations.JoinPublicClub, new { clubId });
    public Task SendJoinRequest(string clubId) => Change(ClubMutations.SendJoinRequest, new { clubId });
    public Task AcceptJoinRequest(string clubId, string fromUserId) => Change(ClubMutations.AcceptJoinRequest, new { clubId, fromUserId });

    /// <summary>Refuses a request, or withdraws the player's own.</summary>
    public Task CancelJoinRequest(string clubId, string fromUserId) => Change(ClubMutations.CancelJoinRequest, new { clubId, fromUserId });

    public Task SendInvite(string toUserId) => Change(ClubMutations.SendInvite, new { toUserId });

    /// <summary>
    /// The server takes the player out of their old club once they are in the new one. If it insists that they leave first, they do.
    /// </summary>
    public Task AcceptInvite(string clubId) => Change($"accept the invitation of {clubId}", async () =>
    {
        var invitation = new { clubId };
        try { await Order(ClubMutations.AcceptInvite, invitation); }
        catch (ClubsException error) when (error.Message == ClubsResultCode.ErrorUserAlreadyInClub)
        {
            // They may have accepted it elsewhere. Then there is nothing to leave.
            if (!await Refresh()) throw;
            if (IsOwnClubId(clubId)) return;
            await Leave();
            await Order(ClubMutations.AcceptInvite, invitation);
        }
    });

    /// <summary>Withdraws an invitation that the player's club has sent.</summary>
    public Task CancelInvite(string invitedUserId) => DeclineInvite(clubId ?? "", invitedUserId);

    public Task DeclineInvite(string clubId, string invitedUserId) =>
        Change(ClubMutations.CancelInvite, new { clubId, toUserId = invitedUserId });

    public Task KickMember(string userId) => Change(ClubMutations.KickMember, new { toBeRemovedMemberId = userId });

    public Task Leave() => Change("leave the club", async () =>
    {
        try { await Order(ClubMutations.Leave); }
        catch (ClubsException error) when (error.Message == ClubsResultCode.ErrorUserIsNotInClub)
        {
            Log.Info("The player was removed from the club before they could leave it.");
        }
    });

    public Task<List<GoodsUpdate>> ClaimMissionReward(string missionId) => mutations.Once($"reward of mission {missionId}", async () =>
    {
        var goods = (await Order(ClubMutations.ClaimMissionReward, new { missionId })).goodsUpdates;
        if (RewardedMission?.id == missionId) membership!.missions!.previous = null;
        // The player has their reward, and needn't wait for the clubs to be reloaded.
        Refresh().Forget();
        return goods;
    });

    /// <summary>
    /// Tells the server that the player has seen how the last season ended. In the meantime the result stays hidden.
    /// </summary>
    public Task ClubsLeaderboardAckSeasonResultSeen()
    {
        PreviousSeasonResult = null;
        return seasonSeen = mutations.Order(new(ClubMutations.AckSeasonResultSeen));
    }

    Task Change<T>(Mutation<T> mutation, object? variables = null, [CallerMemberName] string name = "") where T : class =>
        Change($"{mutation} {variables}", () => Order(mutation, variables, name));

    /// <summary>Asks the server to make a change. Callers that ask for the same change before it is complete share its outcome.</summary>
    Task Change(string wish, Func<Task> steps) => mutations.Once(wish, async () =>
    {
        try { await steps(); }
        catch (ClubsException)
        {
            // The failure may mean that the clubs have changed since they were loaded.
            Refresh().Forget();
            throw;
        }
        await Refresh();
    });

    async Task<T> Order<T>(Mutation<T> mutation, object? variables = null, [CallerMemberName] string name = "") where T : class
    {
        var answer = await Ask(() => mutations.Ask(mutation, answer => CodeOf(answer) == "" ? null : answer, variables, name));
        return CodeOf(answer) == ClubsResultCode.Success
            ? answer : throw new ClubsException(CodeOf(answer), (answer as SavedClubAnswer)?.checkForBlockedWordsResults);
    }

    static string CodeOf(object answer) => answer is ClubAnswer { status: var status } ? status : $"{answer}";

    static async Task<T> Ask<T>(Func<Task<T>> question)
    {
        try { return await question(); }
        catch (ResponseException error) { throw new ClubsException(error.Message); }
    }

    sealed record ClubData(ClubOwner? me);

    sealed record ClubOwner(ClubInfoWithMembersDTO? club);

    sealed record SearchData(SearchOwner? me);

    sealed record SearchOwner(ClubInfoDTO[]? clubSearch);
}

/// <summary>The server's codes that the game handles.</summary>
static class ClubsResultCode
{
    public const string
        Success = "SUCCESS",
        ErrorBlockedWordIdentified = "ERROR_BLOCKED_WORD_IDENTIFIED",
        ErrorClubFull = "ERROR_CLUB_FULL",
        ErrorUserAlreadyInClub = "ERROR_USER_ALREADY_IN_CLUB",
        ErrorUserIsNotInClub = "ERROR_USER_IS_NOT_IN_CLUB",
        ErrorNoMoreSlotsAvailable = "ERROR_NO_MORE_SLOTS_AVAILABLE",
        ErrorClubFullRequestsPending = "ERROR_CLUB_FULL_REQUESTS_PENDING",
        NameNotUnique = "NAME_NOT_UNIQUE",
        NameContainsBadWord = "NAME_CONTAINS_BAD_WORD",
        DescriptionContainsBadWord = "DESCRIPTION_CONTAINS_BAD_WORD",

        // Errors that the game finds itself.
        NameNotEntered = "NAME_NOT_ENTERED",
        NameTooShort = "NAME_TOO_SHORT",
        ClubDoesNotExist = "CLUB_DOES_NOT_EXIST",
        TicketTooDear = "TICKET_TOO_DEAR";
}

/// <summary>Nothing has changed. The message is one of <see cref="ClubsResultCode"/>, or describes what else went wrong.</summary>
/// <param name="faults">The problems with the club's name or description.</param>
sealed class ClubsException(string message, List<CheckForBlockedWordsResultsDTO>? faults = null) : Exception(message)
{
    public IReadOnlyList<CheckForBlockedWordsResultsDTO> Faults => faults ?? [];
}

/// <param name="status">Which text is wrong, and why; see <see cref="ClubsResultCode"/>.</param>
sealed record CheckForBlockedWordsResultsDTO(string? status = null, string[]? blockedWords = null);

/// <summary>What a founder enters about a club.</summary>
sealed record ClubDraft(string name, string description, string type, string language, ClubsEmblemDTO emblem)
{
    public ClubValues Values => new(name, description, emblem.color ?? "", emblem.shape ?? "", emblem.symbol ?? "", language, type);

    public static ClubDraft Of(ClubInfoDTO club) =>
        new(club.name, club.description ?? "", club.type ?? "", club.language ?? "", club.emblem ?? new());
}

/// <summary>The draft of a club as it is sent to the server.</summary>
sealed record ClubValues(string clubName, string description, string emblemColor, string emblemShape, string emblemSymbol, string language,
    string type)
{
    /// <summary>Null: the club has yet to be founded.</summary>
    [JsonIgnore(Condition = JsonIgnoreCondition.WhenWritingNull)]
    public string? clubId { get; init; }
}
