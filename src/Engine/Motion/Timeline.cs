namespace GinRummy.Engine;

/// <summary>Plays one clip from its start to its end, as for a celebration.</summary>
public sealed class Timeline(Clip clip) : Component, IUpdate
{
    readonly List<(float Time, TaskCompletionSource Reached)> marks = [];
    ClipPlayer player = null!;

    /// <summary>Begins by itself whenever the object appears.</summary>
    public bool PlaysWhenShown { get; init; }

    public float Duration => clip.Length;
    public float Time => Math.Min(player.Time, Duration);
    public bool IsPlaying { get; private set; }

    /// <summary>Raised when it stops, at the end or before.</summary>
    public Signal Paused { get; } = new();

    /// <summary>Plays on from where it was paused, or else from the start.</summary>
    public Timeline Play()
    {
        if (IsPlaying) return this;
        if (player.Time == 0 || player.Time >= Duration) player.Start(clip);
        IsPlaying = true;
        Wake();
        return this;
    }

    public void Pause()
    {
        if (!IsPlaying) return;
        IsPlaying = false;
        Sleep();
        Paused.Invoke();
    }

    /// <summary>Done when a part of the duration has been played, 1 being the end, or when the object is hidden before.</summary>
    public Task WhenPlayed(float part = 1)
    {
        var time = Duration * part;
        if (IsPlaying ? Time >= time : player.Time >= Duration) return Task.CompletedTask;
        var reached = new TaskCompletionSource();
        marks.Add((time, reached));
        return reached.Task;
    }

    protected override void Created()
    {
        player = new(Object);
        Sleep();
    }

    protected override void OnEnabled()
    {
        if (PlaysWhenShown) Stage.AtEndOfFrame(() =>
        {
            if (IsRunning) Play();
        });
    }

    protected override void OnDisabled()
    {
        Pause();
        player.Start(null);
        Tell(float.PositiveInfinity);
    }

    protected override void Destroyed() => Tell(float.PositiveInfinity);

    void IUpdate.Update(float seconds)
    {
        player.Advance(seconds);
        var isOver = player.Time >= Duration;
        if (isOver) Pause();
        Tell(isOver ? float.PositiveInfinity : player.Time);
    }

    void Tell(float time)
    {
        foreach (var mark in marks.ToArray())
            if (mark.Time <= time && marks.Remove(mark)) mark.Reached.TrySetResult();
    }
}
