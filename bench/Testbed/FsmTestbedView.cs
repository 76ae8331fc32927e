using Action = System.Action;

namespace GinRummy.Testbed;

/// <summary>
/// Buttons and sliders for a chart. One button starts and stops it; each of its events gets one, and each activity while it runs.
/// </summary>
sealed class FsmTestbedView
{
    const int Columns = 3, Rows = 6, Sliders = 3;

    /// <summary>There is room for twice as many, since long ones take two.</summary>
    const int Lines = 7;

    readonly Slot[] slots;
    readonly FsmTestbedSlider[] sliders;
    readonly Label log;
    readonly Queue<string> lines = new();
    Fsm fsm = null!;
    bool hasEvents;

    public FsmTestbedView(Stage stage)
    {
        var canvas = stage.Ground.Canvas;
        canvas.Add<Image>("Night").Show(Look.Night).Object.Attach<WholeWindow>();
        var content = canvas.Add("Content").Size(540, 960);
        slots = [.. Enumerable.Range(0, Columns * Rows).Select(slot => new Slot(slot, content.AddButton($"{slot}")
            .Size(164, 56).At(Corner.Top, (slot % Columns - 1) * 174, -20 - slot / Columns * 66)))];
        sliders = [.. Enumerable.Range(0, Sliders).Select(slider => content.Add<FsmTestbedSlider>($"Slider {slider}")
            .Size(500, 48).At(Corner.Top, 0, -430 - slider * 56))];
        log = content.Add<Image>("Log").Show(Look.Field).Along(Edge.Bottom, 340, 16, margin: 20).Object
            .Add<Label>("Lines").Write("", Look.Note, Corner.BottomLeft).Fill(14);
        log.IsLiteral = true;
    }

    public void Open(FsmTestbed testbed)
    {
        testbed.View = this;
        fsm = new(testbed.DefineFsm);
        fsm.Telemetry.LogLevel = testbed.LogLevel;
        fsm.Telemetry.OnLog += (level, line, _) => Write(line, level);
        fsm.TerminateEvent += (error, _) =>
        {
            if (error != null) Write("Unhandled exception: " + error.Message, LogLevel.Warn);
        };
        var start = GetFreeButtonSlot();
        fsm.TerminateEvent += (_, _) => ShowStart();
        fsm.FinishEvent += _ => ShowStart();
        fsm.StopEvent += _ => ShowStart();
        ShowStart();
        testbed.Setup();

        void ShowStart() =>
            AddAction(StartOrStop, fsm.Started ? "FSM: Stop (started currently)" : "FSM: Start (not started currently)", start);

        void StartOrStop()
        {
            if (fsm.Started) fsm.Stop();
            else
            {
                fsm.Start();
                AddEvents(testbed);
            }
            ShowStart();
        }
    }

    void AddEvents(FsmTestbed testbed)
    {
        if (hasEvents) return;
        hasEvents = true;
        foreach (var trigger in fsm.Events.Except(testbed.InternalEvents)) AddAction(trigger.Trigger, $"EV: {trigger}");
    }

    /// <summary>Gives an activity a button that completes it.</summary>
    public void AddDoActivity(FsmActivity activity, string text, int? slot = null)
    {
        var place = slot ?? GetFreeButtonSlot("DO: " + text);
        AddAction(() =>
        {
            slots[place].Clear();
            activity.Complete();
        }, "DO: " + text, place);
        activity.AbortEvent += slots[place].Clear;
    }

    /// <summary>An activity that goes on until its button is pressed, or its state is left.</summary>
    public async Task AddRoutineDoActivity(string text, CancellationToken cancellation, int? slot = null)
    {
        var place = slot ?? GetFreeButtonSlot("DO: " + text);
        var pressed = new TaskCompletionSource();
        AddAction(pressed.SetResult, "DO: " + text, place);
        try { await pressed.Task.WaitAsync(cancellation); }
        finally { slots[place].Clear(); }
    }

    public void AddAction(Action action, string text, int? slot = null) => slots[slot ?? GetFreeButtonSlot(text)].Use(action, text);

    public FsmTestbedSlider GetSlider(int id) => sliders[id];

    public int GetFreeButtonSlot() => Array.FindIndex(slots, slot => slot.IsFree) is >= 0 and var free
        ? free : throw new InvalidOperationException("No free button slots");

    int GetFreeButtonSlot(string text) => Array.Exists(slots, slot => slot.IsFree)
        ? GetFreeButtonSlot()
        : throw new InvalidOperationException($"Can't add button '{text}', there is no free button UI");

    public void Write(string line, LogLevel level = LogLevel.Info)
    {
        new ConsoleOutput().Output(level, line);
        lines.Enqueue(line);
        if (lines.Count > Lines) lines.Dequeue();
        log.Text = string.Join('\n', lines);
    }

    /// <summary>A button that shows its number until it is used.</summary>
    sealed class Slot
    {
        static readonly TextStyle Small = new(15, 600);

        readonly Button button;
        readonly Label text;
        readonly int number;

        public Slot(int number, Button button)
        {
            (this.number, this.button) = (number, button);
            text = button.Object.Named("Text")!.Get<Label>()!;
            (text.Style, text.Fit) = (Small, new());
            Clear();
        }

        public bool IsFree => !button.Interactable;

        public void Use(Action action, string name)
        {
            button.Clicked.RemoveAllListeners();
            button.OnClick(action).Interactable = true;
            button.Object.Opacity = 1;
            text.Text = name;
        }

        public void Clear()
        {
            button.Clicked.RemoveAllListeners();
            button.Interactable = false;
            button.Object.Opacity = 0.3f;
            text.Text = $"{number}";
        }
    }
}
