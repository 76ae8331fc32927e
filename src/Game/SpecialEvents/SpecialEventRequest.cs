namespace GinRummy.Game;

/// <summary>
/// Asks the server for something that changes the player's climb, and has all events loaded anew. Only then the scene hears of it, once,
/// and shows it or says what went wrong. Until then nothing can be touched, unless the answer takes too long.
/// </summary>
sealed class SpecialEventRequest(SpecialEventSceneView view, SpecialEventsService specialEvents, Changes changes, Patience patience,
    DispatcherConfig scene)
{
    /// <param name="wish">Names what the player wants. They can't have it twice at the same time.</param>
    public async Task Run(string wish, Func<Task<Action>> ask, Func<string, Action> fail)
    {
        view.AwaitAnswer();
        try { scene.Enqueue(await patience.For(changes.Once($"tower: {wish}", AskAndLoad))); }
        catch (OperationCanceledException) { scene.Enqueue(new SpecialEventAnswerLateAction()); }
        catch (Exception error) when (error is ResponseException or PurchaseException) { scene.Enqueue(fail(error.Message)); }

        async Task<Action> AskAndLoad()
        {
            var done = await ask();
            try { await specialEvents.UpdateAfterChange(); }
            // The server has done what the player wanted. Only the events couldn't be loaded anew.
            catch (ResponseException error) { return new SpecialEventNeededUpdateFailedAction(error.Message); }
            return done;
        }
    }
}

/// <summary>Nobody knows yet what came of the player's wish. When it is known, the events are loaded anew.</summary>
sealed record SpecialEventAnswerLateAction : Action;
