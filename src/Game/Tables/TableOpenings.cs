namespace GinRummy.Game;

/// <summary>The player has seen these tables open.</summary>
/// <param name="reason">"xp", or "direct_purchase".</param>
sealed record TableUnlockFinishedAction(IReadOnlyList<TableConfigVo> unlockedTables, string reason) : Action;

/// <summary>The player has tapped a new table that they haven't seen open yet.</summary>
sealed record NewTableTappedAction(TableConfigVo table) : Action;

/// <summary>Shows how new tables open, and then the one where the player most likely wants to play.</summary>
sealed class TableOpenings(TablesView view, TablesService tables, TableStakes stakes, InboxService inbox, IEventStreamDispatcher events,
    SceneObject canvas)
{
    const float Pause = 0.3f;

    /// <summary>
    /// The table to which a link has led the player. They don't have to watch how others open first: those open at the next visit, or at a
    /// tap.
    /// </summary>
    public string? Wanted { get; set; }

    /// <param name="reason">"xp", or "direct_purchase".</param>
    /// <returns>False if there is nothing to see.</returns>
    public bool Show(string reason)
    {
        if (reason == TableReload.Purchase) Wanted = null;
        var opened = Array.FindAll(tables.tableList ?? [], table => table.ShouldBeUnlocked() && (Wanted == null || table.id == Wanted));
        if (opened.Length == 0) return false;
        inbox.RemoveEntries([.. opened.Select(table => table.unlockId!)]);
        tables.SetUnlocked(opened);
        view.IsOpen = false;
        canvas.Stage.Routines.Start(Play(opened, reason), canvas);
        return true;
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
            // Whoever has bought a table wants to play there.
            if (Wanted == null)
                yield return view.GlideTo(reason == TableReload.Purchase ? tables.selectedTableId : stakes.FindDefault(view.Mode));
        }
        finally { view.IsOpen = true; }
        events.Enqueue(new TableUnlockFinishedAction(opened, reason));
    }
}

sealed class OpenNewTableCommand(TableOpenings openings) : ICommand<NewTableTappedAction>
{
    public void Execute(AppState state, NewTableTappedAction action)
    {
        openings.Wanted = action.table.id;
        openings.Show("xp");
    }
}

sealed class TrackOpenedTablesCommand(ITrackingService tracking, LeanplumService marketing) : ICommand<TableUnlockFinishedAction>
{
    public void Execute(AppState state, TableUnlockFinishedAction action)
    {
        foreach (var table in action.unlockedTables) tracking.TrackUnlock(marketing, "table_" + table.id, action.reason);
    }
}
