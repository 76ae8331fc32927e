namespace GinRummy.Game;

/// <summary>The game has started. Each feature takes over what it remembers from the last time.</summary>
/// <param name="remembered">Holds the features' <see cref="Setting{T}"/>s.</param>
sealed record AppStartedAction(ILocalStorage remembered) : Action
{
    public string? appVersion, clientId, advertisingId, vendorId;
    public bool trackingEnabled;
}

sealed class AppStartedReducer : IReducer<AppStartedAction>
{
    public AppState Reduce(AppState state, AppStartedAction action) => state with
    {
        version = action.appVersion,
        advertisingId = action.advertisingId,
        vendorId = action.vendorId,
        trackingEnabled = action.trackingEnabled,
    };
}

partial struct AppState
{
    public string? version, advertisingId, vendorId;
    public bool trackingEnabled;
}
