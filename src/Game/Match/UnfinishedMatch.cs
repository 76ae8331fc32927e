namespace GinRummy.Game;

/// <summary>
/// Remembers the match that is being played. If the game is closed in the middle of it, or the connection is lost for good, the player hears
/// at home what became of it.
/// </summary>
sealed class UnfinishedMatch(
    Queries queries, Lazy<IBackendService> backend, ILocalStorage storage, LocalizationService texts, IEventStreamDispatcher events)
    : IHomeNews
{
    /// <summary>How long the start of the game waits for the server to book the match.</summary>
    static readonly TimeSpan LongestWait = TimeSpan.FromSeconds(3);

    /// <summary>The ids of the player, the match and the seat, and the opponent's name, separated by spaces.</summary>
    static readonly Setting<string?> Memory = new("unfinishedMatch");

    static readonly Query<Answer> Query = """
        query ($userId:String!,$competitionId:String!,$triggeredByWsMsg:Boolean) {user(userId: $userId) {onlineStatus}
        me {gameOutcomes(competitionId:$competitionId, triggeredByWsMsg:$triggeredByWsMsg) {gameOutcome {win score opponentScore}}}}
        """;

    /// <summary>What the player has yet to hear: who the opponent was, and how the match ended.</summary>
    (string Opponent, string End)? news;

    public HomeNewsOrder Place => HomeNewsOrder.Match;

    /// <summary>Whether there is a match of which the player doesn't know the end yet.</summary>
    public bool IsPending => storage.Get(Memory) != null;

    public void Remember(AppState state, string? seat) =>
        storage.Set(Memory,
            $"{state.userProfile?.serverUserId} {state.gameState.tableId} {seat} {texts.NameOf(state.gameState.opponentProfile?.name)}");

    public void Forget() => storage.Set(Memory, null);

    /// <summary>
    /// Tells the server that the player won't come back to the match. Otherwise it would wait for them for a minute, and show until then
    /// what they had before. If the match goes on in another window, nothing happens.
    /// </summary>
    public async Task Leave()
    {
        if (storage.Get(Memory)?.Split(' ', 4) is not [_, _, { Length: > 0 } seat, _]) return;
        var notice = new Request(Protocol.LeaveNotice)
        {
            body = Protocol.Write("leaveGame", new { uuid = seat, isGone = true }),
            timeout = LongestWait,
        };
        try { await backend.Value.MakeRequest(notice); }
        catch (ResponseException error) { error.Log(); }
    }

    /// <summary>Asks the server how the match ended in which the game was closed.</summary>
    /// <returns>Whether there is something to tell.</returns>
    public async Task<bool> Ask(AppState state)
    {
        if (news != null || storage.Get(Memory)?.Split(' ', 4) is not [var player, var match, _, var opponent]) return false;
        if (player != state.userProfile?.serverUserId) return false;
        Answer answer;
        try
        {
            answer = await queries.Ask(new GraphQlRequest(Query, new { userId = player, competitionId = match, triggeredByWsMsg = false }),
                (Answer data) => data);
        }
        // The server is asked again when the player next comes home.
        catch (ResponseException) { return false; }
        var outcome = answer.me?.gameOutcomes?.gameOutcome;
        // The match goes on in another window, or the server is still waiting for the player.
        if (outcome == null && answer.user?.onlineStatus == BuddyOnlineStatus.Busy) return false;
        // The player has been told in the meantime.
        if (storage.Get(Memory) == null) return false;
        news = (opponent, outcome == null ? "calledOff" : outcome.win ? "won" : "lost");
        return true;
    }

    public void Show(AppState state)
    {
        if (news is not var (opponent, end)) return;
        texts.SetLocaleData(LocaleDataKeys.OpponentName, opponent);
        texts.SetLocaleData(LocaleDataKeys.MatchEnd, end);
        events.Enqueue(new ShowGenericMessageAction(GenericMessagePopupData.Read(texts, "unfinished")));
        news = null;
        Forget();
    }

    sealed record Answer(Results? me = null, Whereabouts? user = null);

    sealed record Results(Outcomes? gameOutcomes = null);

    sealed record Outcomes(GameOutcome? gameOutcome = null);

    sealed record Whereabouts(string? onlineStatus = null);
}

/// <summary>
/// Asks when the player comes home. If the server was still waiting for them at the table, or there was no connection, asks again later.
/// </summary>
sealed class AskUnfinishedMatchCommand(UnfinishedMatch match, LostStreak streak, HomeNews news, SceneObject canvas) : ICommand<Action>
{
    public void Execute(AppState state, Action action) => Ask(state).Forget();

    /// <summary>If the player has left home before the answer, they are told when they come back.</summary>
    async Task Ask(AppState state)
    {
        if (!await match.Ask(state) || canvas.IsLeft) return;
        news.Add(match);
        news.Add(streak);
    }
}

partial class LocaleDataKeys { public const string MatchEnd = "unfinished.end"; }
