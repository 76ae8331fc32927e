namespace GinRummy.Game;

/// <summary>
/// Asks the server for something that changes the player's climb, and has all events loaded anew. Only then the scene hears of it, once, and
/// shows it or says what went wrong. Until then nothing can be touched.
/// </summary>
sealed class SpecialEventRequest(SpecialEventSceneView view, SpecialEventsService specialEvents, Stage stage, DispatcherConfig scene)
{
    /// <summary>Nobody looks at a spinner any longer.</summary>
    public static readonly TimeSpan Patience = TimeSpan.FromSeconds(30);

    public async Task Run(Func<Task<Action>> ask, Func<string, Action> fail)
    {
        view.Block();
        try { scene.Enqueue(await AskAndLoad().WaitAsync(Patience, stage.Time)); }
        catch (Exception error) when (error is ResponseException or PurchaseException or TimeoutException) { scene.Enqueue(fail(error.Message)); }

        async Task<Action> AskAndLoad()
        {
            var done = await ask();
            await specialEvents.UpdateAfterChange();
            return done;
        }
    }
}
