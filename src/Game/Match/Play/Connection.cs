namespace GinRummy.Game;

/// <summary>Shows how good the connection to the table is, and covers the table while there is none.</summary>
sealed class ConnectionPresenter(GameView table, GameViewInterface view, NetworkQualityService quality, Stage stage,
    IEventStreamDispatcher events) : IInitializable, IDisposable
{
    /// <summary>Seconds between measurements, before the table is covered, and before the player may leave.</summary>
    const float Measured = 2, Covered = 1, MayLeave = 15;

    Tween cover;
    bool isKnown;

    public bool IsLost { get; private set; }

    public void Initialize() => view.connection.Left.AddListener(() => events.Enqueue(new LeaveGameConfirmedAction()));

    /// <summary>Keeps showing the quality of the connection, from the first measurement on.</summary>
    public void ShowQuality()
    {
        isKnown |= quality.IsMeasured;
        // While the table can't be reached, the rest of the network may be fine.
        if (isKnown) view.connection.ShowQuality(IsLost ? NetworkQuality.Error : quality.GetNetworkQuality());
        stage.Tweens.Call(Measured, ShowQuality, this);
    }

    /// <summary>Covers the table when the connection is lost, but only if it doesn't come back soon.</summary>
    public void Lose()
    {
        if (IsLost) return;
        IsLost = true;
        cover = stage.Tweens.Call(Covered, () =>
        {
            table.ResetCardLocations();
            view.connection.ShowReconnecting(mayLeave: false);
            cover = stage.Tweens.Call(MayLeave - Covered, () => view.connection.ShowReconnecting(mayLeave: true), this);
        }, this);
    }

    public void Return()
    {
        IsLost = false;
        cover.Cancel();
        view.connection.ShowReconnectionSuccess();
    }

    public void Dispose() => stage.Tweens.Cancel(this);
}

sealed class LoseLineCommand(IGameServerService server, ConnectionPresenter connection, GameViewInterface widgets, SettingsMenu settings)
    : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        if (server.HasLeft) return;
        widgets.opponent.ShowWaiting(false);
        settings.Close();
        connection.Lose();
    }
}

/// <summary>The connection is back, or the match is over and no longer needs one.</summary>
sealed class ReturnLineCommand(ConnectionPresenter connection, GameViewInterface widgets) : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        widgets.opponent.ShowWaiting(false);
        connection.Return();
    }
}
