namespace GinRummy.Engine;

/// <summary>Plays one clip from start to end, for example for a celebration.</summary>
public sealed class Timeline(Clip clip) : Component, IUpdate
{
    readonly TaskCompletionSource over = new();
    ClipPlayer player = null!;

    /// <summary>Done at the end, or when the object is hidden before that.</summary>
    public Task Over => over.Task;

    /// <summary>Done when a part of the clip has been played (0.5 for half of it), or when the object is hidden before that.</summary>
    public Task WhenPlayed(float part) => Task.WhenAny(Over, Stage.Delay(Math.Max(0, clip.Length * part - player.Time)));

    protected override void Created()
    {
        player = new(Object);
        player.Start(clip);
    }

    void IUpdate.Update(float seconds)
    {
        player.Advance(seconds);
        if (player.Time < clip.Length) return;
        Sleep();
        over.TrySetResult();
    }

    protected override void OnDisabled() => over.TrySetResult();
    protected override void Destroyed() => over.TrySetResult();
}
