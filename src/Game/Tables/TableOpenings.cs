namespace GinRummy.Game;

/// <summary>The player has seen these tables open.</summary>
/// <param name="reason">"xp", or "direct_purchase".</param>
sealed record TableUnlockFinishedAction(IReadOnlyList<TableConfigVo> unlockedTables, string reason) : Action;

/// <summary>Shows how new tables open, and then the one where the player most likely wants to play.</summary>
sealed class TableOpenings(TablesView view, TablesService tables, TableStakes stakes, InboxService inbox, IEventStreamDispatcher events,
    SceneObject canvas)
{
    const float Pause = 0.3f;

    public void Show(string reason)
    {
        var opened = Array.FindAll(tables.tableList ?? [], table => table.ShouldBeUnlocked());
        inbox.RemoveEntries([.. opened.Select(table => table.unlockId!)]);
        tables.SetUnlocked();
        view.SetOpen(false);
        canvas.Stage.Routines.Start(Play(opened, reason), canvas);
    }

    IEnumerator<object?> Play(TableConfigVo[] opened, string reason)
    {
        try
        {
            foreach (var table in opened)
            {
                yield return Wait.Seconds(Pause);
                yield return view.Open(table.id);
            }
            yield return view.GlideTo(stakes.FindDefault(view.Mode));
        }
        finally { view.SetOpen(true); }
        events.Enqueue(new TableUnlockFinishedAction(opened, reason));
    }
}

sealed class TrackOpenedTablesCommand(ITrackingService tracking, LeanplumService marketing) : ICommand<TableUnlockFinishedAction>
{
    public void Execute(AppState state, TableUnlockFinishedAction action)
    {
        foreach (var table in action.unlockedTables) tracking.TrackUnlock(marketing, "table_" + table.id, action.reason);
    }
}
