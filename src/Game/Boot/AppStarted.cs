namespace GinRummy.Game;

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
