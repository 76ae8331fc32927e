namespace GinRummy.Game;

/// <summary>Flags that the server keeps for a player for a limited time.</summary>
enum TemporaryUserFlag
{
    /// <summary>The player has been warned that a table has no more trophies to give.</summary>
    MaxTrophyPopUp,
}

readonly record struct TemporaryUserFlags(List<string>? flags)
{
    /// <summary>
    /// The player hasn't been warned yet that a table has no more trophies to give. False as long as the flags are unknown.
    /// </summary>
    public bool maxTrophyPopupActive => flags?.Contains(nameof(TemporaryUserFlag.MaxTrophyPopUp)) == false;
}

partial record VelloranUserData
{
    /// <summary>Names of <see cref="TemporaryUserFlag"/>s.</summary>
    public List<string>? temporaryUserFlags;
}

partial struct AppState { public TemporaryUserFlags temporaryUserFlags; }

/// <summary>The player's flags have changed; these are all that are set.</summary>
sealed record TemporaryUserFlagAddedAction(List<string> temporaryUserFlags) : Action;

sealed class UpdateTemporaryUserFlagsReducer : IReducer<TemporaryUserFlagAddedAction>
{
    public AppState Reduce(AppState state, TemporaryUserFlagAddedAction action) =>
        state with { temporaryUserFlags = new(action.temporaryUserFlags) };
}

/// <summary>Sets a flag in the game at once, and then on the server.</summary>
sealed class AddTemporaryUserFlagProcess(Mutations mutations, IEventStreamDispatcher events)
{
    static readonly Mutation<List<string>> Mutation = "mutation($name:String){addTemporaryUserFlag(name: $name)}";

    public async Task Execute(List<string>? currentFlags, TemporaryUserFlag flag)
    {
        var name = flag.ToString();
        events.Enqueue(new TemporaryUserFlagAddedAction([.. (currentFlags ?? []).Union([name])]));
        try
        {
            events.Enqueue(new TemporaryUserFlagAddedAction(await mutations.Ask(Mutation, new { name }, name: $"flag {flag}")));
        }
        catch (ResponseException) { }
    }
}
