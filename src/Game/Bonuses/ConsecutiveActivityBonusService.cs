namespace GinRummy.Game;

/// <summary>Gets the player today's bonus. What the server didn't grant is asked for again until it does, and is paid once.</summary>
sealed class ConsecutiveActivityBonusService(IGraphQlService backend)
{
    static readonly Query<Answer> Mutation = $$"""
        mutation {grantConsecutiveActivityBonus {status shopGoodUpdates { {{GoodsUpdate.Fields}} } } }
        """;

    bool isPending;
    Task<bool>? running;

    /// <summary>Null before the player's document is here.</summary>
    public ConsecutiveActivityBonusDTO? Data { get; private set; }

    /// <summary>What the player got last. Empty until the server says so.</summary>
    public List<Reward> Granted { get; private set; } = [];

    public void SetData(ConsecutiveActivityBonusDTO? data) => Data = data;

    public bool IsAvailable() => Data?.status == "collectable";

    /// <returns>Whether the player has it.</returns>
    public async Task<bool> ClaimBonus()
    {
        if (running != null) return await running;
        isPending = true;
        Granted = [];
        try { return await (running = Send()); }
        finally { running = null; }
    }

    public Task ClaimIfPending() => isPending ? ClaimBonus() : Task.CompletedTask;

    async Task<bool> Send()
    {
        try
        {
            var goods = await backend.Ask(new(Mutation), (Answer answer) =>
                answer.grantConsecutiveActivityBonus is { status: "granted" } granted ? granted.shopGoodUpdates : null);
            Granted = [.. goods.Select(good => good.reward)];
            isPending = false;
            Data = Data == null ? null : Data with { status = "not_collectable" };
            return true;
        }
        catch (ResponseException)
        {
            return false;
        }
    }

    sealed record Answer(Answer.Grant? grantConsecutiveActivityBonus = null)
    {
        public sealed record Grant(string? status = null, List<GoodsUpdate>? shopGoodUpdates = null);
    }
}

sealed class ConsecutiveActivityBonusCommand(ConsecutiveActivityBonusService bonus) : ICommand<UserDataReadyAction>, ICommand<UpdateCurrentSceneAction>
{
    public void Execute(AppState state, UserDataReadyAction action) => bonus.SetData(action.userData.consecutiveActivityBonus);

    /// <summary>Between two matches there is time to ask again.</summary>
    public void Execute(AppState state, UpdateCurrentSceneAction action)
    {
        if (action.scene is SceneNames.Home or SceneNames.Result or SceneNames.TableSelection) bonus.ClaimIfPending().Forget();
    }
}
