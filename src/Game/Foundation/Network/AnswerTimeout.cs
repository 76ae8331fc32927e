namespace GinRummy.Game;

/// <summary>
/// Waits for a change while the player is watching a spinner, a shaking box or a busy button. If the answer takes too long, the player is
/// told so and the waiting is cancelled, so that the screen can let them go elsewhere. The change itself goes on, and what the player has is
/// reloaded after it.
/// </summary>
sealed class AnswerTimeout(Stage stage, Toasts toasts)
{
    /// <summary>How long the player watches a spinner before they are told that there is no answer yet.</summary>
    public static readonly TimeSpan Length = TimeSpan.FromSeconds(15);

    /// <exception cref="OperationCanceledException">There is no answer, and the player has been told.</exception>
    public async Task<T> For<T>(Task<T> change)
    {
        await For((Task)change);
        return await change;
    }

    /// <inheritdoc cref="For{T}"/>
    public async Task For(Task change)
    {
        using var end = new CancellationTokenSource();
        var isInTime = await Task.WhenAny(change, Task.Delay(Length, stage.Time, end.Token)) == change;
        end.Cancel();
        if (isInTime)
        {
            await change;
            return;
        }
        toasts.Tell("patience.over", Toast.LongSeconds);
        Follow(change).Forget();
        throw new OperationCanceledException("No answer yet");
    }

    async Task Follow(Task change)
    {
        try { await change; }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            Log.Info($"Refused after the player had stopped waiting: {error.Message}");
            toasts.Tell("patience.refused", Toast.LongSeconds);
        }
    }
}
