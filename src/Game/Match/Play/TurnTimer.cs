namespace GinRummy.Game;

sealed record PlayerTimerExceededAction : Action;

sealed record OpponentTimerExceededAction : Action;

/// <summary>The time that is left of a turn, on the bar of whoever plays. There is one turn at a time, and so one timer.</summary>
sealed class TurnTimer(GameView table, GameViewInterface view, AudioManager audio, Stage stage, IEventStreamDispatcher events) : IDisposable
{
    const float FirstWarning = 0.75f, SecondWarning = 0.2f;

    bool hasEnded, isTicking;

    /// <summary>The time counts from when the table has shown all that came before. No seconds: the players may take their time.</summary>
    public void Start(Player player, float seconds) => table.QueueGameViewTask(() =>
    {
        if (hasEnded) return;
        stage.Tweens.Cancel(this);
        view.SeatOf(1 - player).timer.HideTimer();
        if (seconds <= 0) return;
        var bar = view.SeatOf(player).timer;
        bar.StartTimer(seconds);
        stage.Tweens.Call(seconds, () => RunOut(player), this);
        if (player == Player.Opponent) return;
        stage.Tweens.Call(seconds * (1 - FirstWarning), bar.StartWarning, this);
        stage.Tweens.Call(seconds * (1 - SecondWarning), () => Tick(bar), this);
    });

    /// <summary>Lets the clock tick, over quieter music.</summary>
    void Tick(TimerBarView bar)
    {
        bar.PlayTimeLowSound();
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
        stage.Tweens.Cancel(this);
        view.player.timer.HideTimer();
        view.opponent.timer.HideTimer();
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

    public void Dispose() => stage.Tweens.Cancel(this);
}
