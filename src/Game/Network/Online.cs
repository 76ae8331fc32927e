namespace GinRummy.Game;

/// <summary>The network can be reached.</summary>
sealed class OnlineAction : Action;

/// <summary>The network can't be reached.</summary>
sealed class OfflineAction : Action;

sealed class OnlineReducer : IReducer<OnlineAction>, IReducer<OfflineAction>
{
    public AppState Reduce(AppState state, OnlineAction action) => state with { online = true };
    public AppState Reduce(AppState state, OfflineAction action) => state with { online = false };
}
