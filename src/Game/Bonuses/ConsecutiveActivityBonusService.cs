namespace GinRummy.Game;

/// <summary>
/// Collects today's bonus for the player. If the server refuses it, it is requested again between matches, and only paid once.
/// </summary>
sealed class ConsecutiveActivityBonusService(Mutations mutations)
{
    static readonly Mutation<Grant> Mutation = $$"""
        mutation {grantConsecutiveActivityBonus {status shopGoodUpdates { {{GoodsUpdate.RewardFields}} } } }
        """;

    bool isPending;
    long dayEnd;

    /// <summary>Null until the player's document has been loaded.</summary>
    public ConsecutiveActivityBonusDTO? Data { get; private set; }

    /// <summary>What the last bonus brought. Empty until the server has paid it.</summary>
    public List<Reward> Granted { get; private set; } = [];

    /// <summary>The player hasn't been led to the bonus yet since the game started, or since the day began.</summary>
    public bool IsNewDay { get; set; } = true;

    /// <param name="dayEnd">When the day ends, and its missions with it, in Unix seconds.</param>
    public void SetData(ConsecutiveActivityBonusDTO? data, long dayEnd = 0)
    {
        var isNextDay = this.dayEnd > 0 && dayEnd > this.dayEnd;
        // A bonus that was refused yesterday is gone. Today's has cards of its own.
        (IsNewDay, isPending) = (IsNewDay || isNextDay, isPending && !isNextDay);
        (Data, this.dayEnd) = (data, dayEnd);
    }

    public bool IsAvailable() => Data?.status == "collectable";

    /// <summary>Today's bonus is there, and the player hasn't picked a card yet.</summary>
    public bool WaitsForPlayer => IsAvailable() && !isPending;

    /// <summary>The new day's bonus is there, and the player hasn't seen it yet.</summary>
    public bool HasNews => IsNewDay && IsAvailable();

    /// <returns>Whether the player got it.</returns>
    public Task<bool> ClaimBonus() => mutations.Once("daily bonus", async () =>
    {
        (isPending, Granted) = (true, []);
        try
        {
            var goods = await mutations.Ask(Mutation, bonus => bonus.status == "granted" ? bonus.shopGoodUpdates : null);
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
    : ICommand<UserDataReadyAction>, ICommand<UpdateCurrentSceneAction>
{
    public void Execute(AppState state, UserDataReadyAction action) =>
        bonus.SetData(action.userData.consecutiveActivityBonus, action.userData.missions?.endTsInSec ?? 0);

    /// <summary>Between matches, asks again for a bonus that the server has refused.</summary>
    public void Execute(AppState state, UpdateCurrentSceneAction action)
    {
        if (action.scene == SceneNames.DailyBonus) bonus.IsNewDay = false;
        if (action.scene is SceneNames.Home or SceneNames.Result or SceneNames.TableSelection) bonus.ClaimIfPending().Forget();
    }
}
