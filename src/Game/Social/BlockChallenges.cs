namespace GinRummy.Game;

/// <summary>The player wants no more challenges from somebody.</summary>
sealed record BlockChallengesAction(string userId) : Action;

/// <summary>The player wants them again.</summary>
sealed record UnblockChallengesAction(string userId) : Action;

/// <param name="result">False: the server hasn't done it, and challenges come as before.</param>
sealed record BlockChallengesResponseAction(string userId, bool result) : Action;

/// <param name="result">False: the server hasn't done it, and no challenges come.</param>
sealed record UnblockChallengesResponseAction(string userId, bool result) : Action;

sealed class BlockChallengesCommand(IGraphQlService backend, IEventStreamDispatcher events) : ICommand<BlockChallengesAction>, ICommand<UnblockChallengesAction>
{
    public void Execute(AppState state, BlockChallengesAction action) =>
        Ask("blockChallengesRequestFromUser", action.userId, result => new BlockChallengesResponseAction(action.userId, result)).Forget();

    public void Execute(AppState state, UnblockChallengesAction action) =>
        Ask("unblockChallengesRequestFromUser", action.userId, result => new UnblockChallengesResponseAction(action.userId, result)).Forget();

    async Task Ask(string mutation, string userId, Func<bool, Action> answer)
    {
        var isDone = false;
        try
        {
            var request = new GraphQlRequest($"mutation($userId:String) {{{mutation}(userId:$userId) }}", new { userId });
            isDone = (await backend.Ask(request, (Dictionary<string, bool> data) => data)).GetValueOrDefault(mutation);
        }
        catch (ResponseException) { }
        events.Enqueue(answer(isDone));
    }
}
