namespace GinRummy.Game;

/// <summary>A long column of tools, in the order in which they are added. Testers read English.</summary>
sealed class DebugView
{
    readonly SceneObject page;
    readonly IEventStreamDispatcher events;
    SceneObject column;

    public DebugView(SceneObject canvas, IEventStreamDispatcher events)
    {
        this.events = events;
        canvas.AddBackdrop(Look.Night);
        canvas.AddHeader("Testers’ corner").OnClick(() => events.Enqueue(new BackButtonAction()));
        page = column = canvas.AddScroll(10).Fill(20, 80, 20, 0).Content;
    }

    /// <summary>Tools that are added from now on go into a group that is collapsed at first.</summary>
    public void BeginGroup(string label) => column = page.AddFoldout(label).Content;

    public void AddButton(string label, DebugAction action)
    {
        var button = column.AddButton(label, ButtonKind.Quiet).OnClick(() => events.Enqueue(new DebugTriggeredAction(action)));
        button.Object.Attach<FixedSize>().Height = 52;
    }

    /// <param name="more">The content of a second field. Null: there is none.</param>
    public void AddInput(string label, DebugAction action, string text, string? more = null)
    {
        var row = AddLabelled(label);
        var first = row.AddField("").Fill(0, 28, more == null ? 84 : 168, 0);
        first.Text = text;
        var second = more == null ? null : row.AddField("").Size(76, 48).At(Corner.BottomRight, -84, 0);
        if (second != null) second.Text = more!;
        AddGo(row, () => new(action, first.Text.Trim(), second?.Text.Trim() ?? ""));
    }

    public void AddDropdown(string label, DebugAction action, string[] options)
    {
        var row = AddLabelled(label);
        var choice = row.AddDropdown(options).Fill(0, 28, 84, 0);
        AddGo(row, () => new(action, choice.GetSelectedText()));
    }

    public void AddSwitch(string label, DebugAction action, bool isOn) =>
        column.AddRow(label, 52).AddSwitch().At(Corner.Right, -16)
            .SetActive(isOn).onStateChange.AddListener(on => events.Enqueue(new DebugTriggeredAction(action, $"{on}")));

    SceneObject AddLabelled(string label)
    {
        var row = column.AddPlace(76);
        row.AddText(label, Look.Note, Corner.Left).Along(Edge.Top, 24, 0, margin: 4).Fit = new(SingleLine: true, Shrinks: true);
        return row;
    }

    void AddGo(SceneObject row, Func<DebugTriggeredAction> use) =>
        row.AddButton("Go").Size(74, 48).At(Corner.BottomRight).OnClick(() => events.Enqueue(use()));
}
