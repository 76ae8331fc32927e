namespace GinRummy.Game;

/// <summary>The player wants no more challenges from somebody.</summary>
sealed record BlockChallengesAction(string userId) : Action;

/// <summary>The player wants challenges from somebody again.</summary>
sealed record UnblockChallengesAction(string userId) : Action;

/// <param name="result">False: the server refused, and challenges still come. Null: there is no answer yet.</param>
sealed record BlockChallengesResponseAction(string userId, bool? result) : Action;

/// <param name="result">False: the server refused, and challenges stay blocked. Null: there is no answer yet.</param>
sealed record UnblockChallengesResponseAction(string userId, bool? result) : Action;

sealed class BlockChallengesCommand(Mutations mutations, AnswerTimeout timeout, Toasts toasts, IEventStreamDispatcher events)
    : ICommand<BlockChallengesAction>, ICommand<UnblockChallengesAction>
{
    public void Execute(AppState state, BlockChallengesAction action) =>
        Ask("blockChallengesRequestFromUser", action.userId, result => new BlockChallengesResponseAction(action.userId, result)).Forget();

    public void Execute(AppState state, UnblockChallengesAction action) =>
        Ask("unblockChallengesRequestFromUser", action.userId,
            result => new UnblockChallengesResponseAction(action.userId, result)).Forget();

    async Task Ask(string mutation, string userId, Func<bool?, Action> answer)
    {
        try { await timeout.For(Change()); }
        catch (OperationCanceledException) { events.Enqueue(answer(null)); }

        async Task Change()
        {
            var isDone = false;
            try
            {
                var request = new GraphQlRequest($"mutation($userId:String) {{{mutation}(userId:$userId) }}", new { userId });
                isDone = (await mutations.Ask(request, (Dictionary<string, bool> data) => data, name: mutation))
                    .GetValueOrDefault(mutation);
            }
            catch (ResponseException) { }
            if (!isDone) toasts.Tell("friends.failed");
            events.Enqueue(answer(isDone));
        }
    }
}
