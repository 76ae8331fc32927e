namespace GinRummy.Game;

sealed record PlayerTimerExceededAction : Action;

sealed record OpponentTimerExceededAction : Action;

/// <summary>The time left in a turn, on the bar of the player whose turn it is. There is one turn at a time, and so one timer.</summary>
sealed class TurnTimer(GameView table, GameViewInterface view, AudioManager audio, Stage stage, IEventStreamDispatcher events) : IDisposable
{
    const float FirstWarning = 0.75f, SecondWarning = 0.2f;

    bool hasEnded, isTicking;

    /// <summary>The time starts once the table has shown everything that came before. With no seconds given, there is no limit.</summary>
    public void Start(Player player, float seconds) => table.QueueGameViewTask(() =>
    {
        if (hasEnded) return;
        Hide();
        if (seconds <= 0) return;
        var bar = view.SeatOf(player).timer;
        bar.StartTimer(seconds);
        After(seconds, () => RunOut(player));
        if (player == Player.Opponent) return;
        After(seconds * (1 - FirstWarning), bar.StartWarning);
        After(seconds * (1 - SecondWarning), Alarm);
    });

    /// <summary>Waits in real time, because the server doesn't wait either while this machine is held up.</summary>
    void After(float seconds, System.Action then)
    {
        stage.Routines.Start(WaitAndCall(), this);

        IEnumerator<object?> WaitAndCall()
        {
            yield return Wait.RealSeconds(seconds);
            then();
        }
    }

    /// <summary>In the last seconds the player's corner turns red, and the clock ticks over quieter music.</summary>
    void Alarm()
    {
        view.player.ShowAlarm(true);
        view.player.timer.StartAlarm();
        audio.GameMusicVolumeDown(0.2f);
        isTicking = true;
    }

    public void Stop() => table.QueueGameViewTask(Hide);

    /// <summary>Hides the clock for good, because the match ends here.</summary>
    public void End()
    {
        hasEnded = true;
        Hide();
    }

    void Hide()
    {
        stage.Routines.StopAll(this);
        view.player.timer.HideTimer();
        view.opponent.timer.HideTimer();
        view.player.ShowAlarm(false);
        if (isTicking) audio.GameMusicVolumeUp(0.5f);
        isTicking = false;
    }

    void RunOut(Player player)
    {
        Hide();
        if (player == Player.LocalPlayer)
        {
            view.player.timer.PlayTimeoutSound();
            table.DestroyAllReminders();
        }
        events.Enqueue(player == Player.LocalPlayer ? new PlayerTimerExceededAction() : new OpponentTimerExceededAction());
    }

    public void Dispose() => stage.Routines.StopAll(this);
}
