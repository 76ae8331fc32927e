namespace GinRummy.Game;

/// <summary>The network can be reached.</summary>
sealed class OnlineAction : Action;

/// <summary>The network can't be reached.</summary>
sealed class OfflineAction : Action;

sealed class OnlineActionReducer : IReducer<OnlineAction>
{
    public AppState Reduce(AppState state, OnlineAction action)
    {
        state.online = true;
        return state;
    }
}

sealed class OfflineActionReducer : IReducer<OfflineAction>
{
    public AppState Reduce(AppState state, OfflineAction action)
    {
        state.online = false;
        return state;
    }
}
