namespace GinRummy.Game;

/// <summary>
/// Waits for a change where the player looks on: behind a spinner, a shaking box, a busy button. When there is no answer for too long, they
/// are told so, and the waiting is cancelled: the screen lets them go where they like. The change itself goes on.
/// </summary>
sealed class Patience(Stage stage, Toasts toasts, IEventStreamDispatcher events)
{
    /// <summary>So long the player waits at a spinner before they are told that there is no answer yet.</summary>
    public static readonly TimeSpan Most = TimeSpan.FromSeconds(15);

    const float ReadingTime = 4;

    /// <param name="late">The action that follows if the answer comes after that. None: the change shows by itself.</param>
    /// <exception cref="OperationCanceledException">There is no answer yet, and the player knows it.</exception>
    public async Task<T> For<T>(Task<T> change, Func<T, Action>? late = null)
    {
        using var end = new CancellationTokenSource();
        var isInTime = await Task.WhenAny(change, Task.Delay(Most, stage.Time, end.Token)) == change;
        end.Cancel();
        if (isInTime) return await change;
        toasts.Tell("patience.over", ReadingTime);
        Follow(change, late).Forget();
        throw new OperationCanceledException("No answer yet");
    }

    /// <inheritdoc cref="For{T}"/>
    public Task For(Task change, Func<Action>? late = null)
    {
        return For(Whole(), late == null ? null : _ => late());

        async Task<bool> Whole()
        {
            await change;
            return true;
        }
    }

    async Task Follow<T>(Task<T> change, Func<T, Action>? late)
    {
        try
        {
            var outcome = await change;
            if (late != null) events.Enqueue(late(outcome));
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            Log.Info($"Refused late: {error.Message}");
            toasts.Tell("patience.refused", ReadingTime);
        }
    }
}
