namespace GinRummy.Game;

/// <summary>
/// Collects today's bonus for the player. If the server refuses it, it is requested again between matches, and only paid once.
/// </summary>
sealed class ConsecutiveActivityBonusService(Changes changes)
{
    static readonly Mutation<Grant> Mutation = $$"""
        mutation {grantConsecutiveActivityBonus {status shopGoodUpdates { {{GoodsUpdate.Fields}} } } }
        """;

    bool isPending;

    /// <summary>Null until the player's document has been loaded.</summary>
    public ConsecutiveActivityBonusDTO? Data { get; private set; }

    /// <summary>What the last bonus brought. Empty until the server has paid it.</summary>
    public List<Reward> Granted { get; private set; } = [];

    public void SetData(ConsecutiveActivityBonusDTO? data) => Data = data;

    /// <summary>Another player has signed in, who hasn't picked a card for their bonus yet.</summary>
    public void ForgetPlayer() => (isPending, Granted) = (false, []);

    public bool IsAvailable() => Data?.status == "collectable";

    /// <returns>Whether the player got it.</returns>
    public Task<bool> ClaimBonus() => changes.Once("daily bonus", async () =>
    {
        (isPending, Granted) = (true, []);
        try
        {
            var goods = await changes.Ask(Mutation, bonus => bonus.status == "granted" ? bonus.shopGoodUpdates : null);
            (isPending, Granted) = (false, [.. goods.Select(good => good.reward)]);
            Data = Data == null ? null : Data with { status = "not_collectable" };
            return true;
        }
        catch (ResponseException) { return false; }
    });

    public Task ClaimIfPending() => isPending ? ClaimBonus() : Task.CompletedTask;

    sealed record Grant(string? status = null, List<GoodsUpdate>? shopGoodUpdates = null);
}

sealed class ConsecutiveActivityBonusCommand(ConsecutiveActivityBonusService bonus)
    : ICommand<NewUserIdAction>, ICommand<UserDataReadyAction>, ICommand<UpdateCurrentSceneAction>
{
    public void Execute(AppState state, NewUserIdAction action) => bonus.ForgetPlayer();

    public void Execute(AppState state, UserDataReadyAction action) => bonus.SetData(action.userData.consecutiveActivityBonus);

    /// <summary>Between matches, asks again for a bonus that the server has refused.</summary>
    public void Execute(AppState state, UpdateCurrentSceneAction action)
    {
        if (action.scene is SceneNames.Home or SceneNames.Result or SceneNames.TableSelection) bonus.ClaimIfPending().Forget();
    }
}
