namespace GinRummy.Game;

/// <summary>
/// Waits for a change while the player is watching a spinner, a shaking box or a busy button. If the answer takes too long, the player is
/// told so and the waiting is cancelled, so that the screen can let them go elsewhere. The change itself goes on.
/// </summary>
sealed class AnswerTimeout(Stage stage, Toasts toasts, IEventStreamDispatcher events)
{
    /// <summary>How long the player watches a spinner before they are told that there is no answer yet.</summary>
    public static readonly TimeSpan Length = TimeSpan.FromSeconds(15);

    /// <param name="late">The action that follows if the answer arrives after that. Null if the change becomes visible without one.</param>
    /// <exception cref="OperationCanceledException">There is no answer, and the player has been told.</exception>
    public async Task<T> For<T>(Task<T> change, Func<T, Action>? late = null)
    {
        using var end = new CancellationTokenSource();
        var isInTime = await Task.WhenAny(change, Task.Delay(Length, stage.Time, end.Token)) == change;
        end.Cancel();
        if (isInTime)
            try { return await change; }
            catch (UnknownOutcomeException)
            {
                toasts.Tell("patience.unknown", Toast.LongSeconds);
                throw;
            }
        toasts.Tell("patience.over", Toast.LongSeconds);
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
        catch (UnknownOutcomeException) { toasts.Tell("patience.unknown", Toast.LongSeconds); }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            Log.Info($"Refused after the player had stopped waiting: {error.Message}");
            toasts.Tell("patience.refused", Toast.LongSeconds);
        }
    }
}
