namespace GinRummy.Game;

/// <summary>
/// Asks the server for something that changes the player's climb, and then reloads all events. Only then does the scene hear of it, once,
/// and show it or say what went wrong. Until then nothing can be touched, unless the answer takes too long.
/// </summary>
sealed class SpecialEventRequest(SpecialEventSceneView view, SpecialEventsService specialEvents, Mutations mutations, AnswerTimeout timeout,
    DispatcherConfig scene)
{
    /// <param name="wish">Names what the player wants. The same request can't be under way twice.</param>
    public async Task Run(string wish, Func<Task<Action>> ask, Func<string, Action> fail)
    {
        view.AwaitAnswer();
        try { scene.Enqueue(await timeout.For(mutations.Once(NameOf(wish), AskAndLoad))); }
        catch (OperationCanceledException) { scene.Enqueue(new SpecialEventAnswerLateAction()); }
        catch (Exception error) when (error is ResponseException or PurchaseException) { scene.Enqueue(fail(error.Message)); }

        async Task<Action> AskAndLoad()
        {
            var done = await ask();
            try { await specialEvents.UpdateConfig(); }
            // The server has done what the player wanted. Only the events couldn't be reloaded.
            catch (ResponseException error) { return new SpecialEventNeededUpdateFailedAction(error.Message); }
            return done;
        }
    }

    /// <summary>Whether the player has asked for the same before, and there is no answer yet.</summary>
    public bool IsUnderWay(string wish) => mutations.IsUnderWay(NameOf(wish));

    static string NameOf(string wish) => "tower: " + wish;
}

/// <summary>The server hasn't said yet whether the player's request succeeded. Once it has, the events are reloaded.</summary>
sealed record SpecialEventAnswerLateAction : Action;
