namespace GinRummy.Game;

/// <summary>The player has seen these tables open.</summary>
/// <param name="reason">"xp", or "direct_purchase".</param>
sealed record TableUnlockFinishedAction(IReadOnlyList<TableConfigVo> unlockedTables, string reason) : Action;

/// <summary>Shows how new tables open. They are the player's from the first moment: who taps one sits down.</summary>
sealed class TableOpenings(TablesView view, TablesService tables, IGraphQlService backend, IEventStreamDispatcher events, SceneObject canvas)
{
    const float Pause = 0.3f;

    public void Show(string reason)
    {
        var opened = Array.FindAll(tables.tableList ?? [], table => table.ShouldBeUnlocked());
        DeleteMessages([.. opened.Select(table => table.unlockId!)]).Forget();
        tables.SetUnlocked();
        canvas.Stage.Routines.Start(Play(opened, reason), canvas);
    }

    IEnumerator<object?> Play(TableConfigVo[] opened, string reason)
    {
        foreach (var table in opened)
        {
            yield return Wait.Seconds(Pause);
            yield return view.Open(table.id);
        }
        events.Enqueue(new TableUnlockFinishedAction(opened, reason));
    }

    /// <summary>If the server doesn't hear of it, the player sees the tables open once more.</summary>
    async Task DeleteMessages(string[] ids)
    {
        try { await backend.MakePrivateRequest(new GraphQlRequest("mutation($ids:[String]){deleteInboxMessages(messagesIds:$ids)}", new { ids })); }
        catch (ResponseException error) { error.Log(); }
    }
}

sealed class TrackOpenedTablesCommand(ITrackingService tracking, LeanplumService marketing) : ICommand<TableUnlockFinishedAction>
{
    public void Execute(AppState state, TableUnlockFinishedAction action)
    {
        foreach (var table in action.unlockedTables)
        {
            Dictionary<string, object?> parameters = new() { ["content"] = "table_" + table.id, ["unlock_reason"] = action.reason };
            tracking.Track("Unlock_Content", 2, parameters);
            marketing.Track("Unlock_Content", parameters);
        }
    }
}
