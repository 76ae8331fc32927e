using R3;

namespace GinRummy.Game;

/// <summary>The network can be reached.</summary>
sealed record OnlineAction : Action;

/// <summary>The network can't be reached.</summary>
sealed record OfflineAction : Action;

/// <summary>Asks for the message about a lost network to be shown or hidden, depending on the current status.</summary>
sealed record RequestNetworkStatusAction : Action;

partial struct AppState
{
    public bool online;

    /// <summary>Whether the player is told when the network is lost. False until the start is over.</summary>
    public bool monitorOnlineState;
}

sealed class OnlineReducer : IReducer<OnlineAction>, IReducer<OfflineAction>
{
    public AppState Reduce(AppState state, OnlineAction action) => state with { online = true };
    public AppState Reduce(AppState state, OfflineAction action) => state with { online = false };
}

/// <summary>Tells the game whether there is a network.</summary>
sealed class NetworkStatusServiceAdapter(Lazy<INetworkStatusService> network, IEventStreamDispatcher events)
{
    IDisposable? subscription;

    public void Start()
    {
        if (subscription != null) return;
        Announce(network.Value.Status.Value);
        subscription = network.Value.Status.Observe().Subscribe(Announce);
    }

    /// <summary>Until the next start, the game doesn't hear whether there is a network.</summary>
    public void Stop()
    {
        subscription?.Dispose();
        subscription = null;
    }

    void Announce(INetworkStatus status) => events.Enqueue(status.IsOnline ? new OnlineAction() : new OfflineAction());
}

/// <summary>
/// Tells the player when the network is lost. A match does so in its own way, and during the start the game just keeps trying.
/// </summary>
sealed class ApplyNetworkStatusCommand(LocalizationService texts, OfflineOverlay overlay, Screens screens) : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        texts.SetLocaleData(LocaleDataKeys.Online, state.online);
        if (state.online) overlay.Show(isOffline: false);
        else if (state.monitorOnlineState && !screens.Is(state.currentScene, SceneKind.MindsNetwork)) overlay.Show(isOffline: true);
    }
}

/// <summary>Covers the screen until the network is back.</summary>
sealed class OfflineOverlay(Stage stage, Container game)
{
    SceneObject? content;

    public void Show(bool isOffline)
    {
        if (isOffline) content ??= Build();
        if (content != null) content.Active = isOffline;
    }

    SceneObject Build()
    {
        var overlay = stage.Overlay.Canvas.Add("Offline").Fill();
        overlay.Attach<Context>().Use(game);
        var panel = overlay.AddDialog(400);
        panel.AddTitle("offline.title");
        panel.AddBody("offline.body");
        panel.AddSpinner().At(Corner.Bottom, 0, 36);
        return overlay;
    }
}
