namespace GinRummy.Game;

/// <summary>The running animations of a view, which end together with it: <c>handle += card.FadeTo(0, 0.2f)</c>.</summary>
sealed class AnimationHandle : IDisposable
{
    readonly Queue<Tween> tweens = new();
    readonly Queue<Routine> routines = new();

    public void AddTween(Tween tween) => tweens.Enqueue(tween);

    public void Add(Routine? routine)
    {
        if (routine != null) routines.Enqueue(routine);
    }

    public static AnimationHandle operator +(AnimationHandle handle, Tween tween)
    {
        handle.AddTween(tween);
        return handle;
    }

    public static AnimationHandle operator +(AnimationHandle handle, Routine? routine)
    {
        handle.Add(routine);
        return handle;
    }

    public void Dispose()
    {
        while (tweens.TryDequeue(out var tween)) tween.Cancel();
        while (routines.TryDequeue(out var routine)) routine.Stop();
    }
}
