namespace GinRummy.Game;

/// <summary>Opens boxes in front of the result.</summary>
sealed class ResultBoxes(ResultView view, DispatcherConfig scene, IEventStreamDispatcher events) : ITransient
{
    /// <summary>The result goes on whatever happens to the boxes. Those that stay closed can be opened at home.</summary>
    public async Task Open(IReadOnlyCollection<string> won)
    {
        // A link may have led elsewhere while a present was on its way.
        if (view.IsLeft) return;
        var end = scene.UntilBoxesAreSeen();
        // Statistics count the boxes of a new level with those of the streak.
        events.Enqueue(new OpenBoxesAction(SuitcaseOrigin.WinStreak, won) { unseenChips = view.UnseenChips });
        await end;
    }
}
