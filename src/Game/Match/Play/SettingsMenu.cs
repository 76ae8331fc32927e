namespace GinRummy.Game;

sealed record OpenIngameSettingsAction : Action;

/// <summary>The menu in the table's corner: sound, how the hand is laid out, and leaving the match.</summary>
sealed class SettingsMenu(Scene scene, GameViewInterface widgets, GameView table, IEventStreamDispatcher events) : IInitializable
{
    const float Width = 316, RowHeight = 56;

    Flyout? menu;

    public void Initialize() => widgets.settingsButton.OnClick(() => events.Enqueue(new OpenIngameSettingsAction()));

    public void Open(AppState state)
    {
        var rows = new List<(string Icon, string Text, bool IsOn, Func<bool, Action> Switched)>
        {
            ("Music", "table.settings.music", !state.musicMuted, on => on ? new UnMuteMusicAction() : new MuteMusicAction()),
            ("Sound", "table.settings.sound", !state.soundMuted, on => on ? new UnMuteSoundAction() : new MuteSoundAction()),
        };
        var isLesson = state.currentScene == SceneNames.FirstGame;
        if (!isLesson)
            rows.Add(("Fan", "table.settings.fan", state.cardLayout == CardLayout.Arch,
                on => on ? new SetArchLayoutAction() : new SetStraightLayoutAction()));
        if (state.HasMeldProtection && !isLesson)
            rows.Add(("Lock", "table.settings.lock", state.isMeldProtectionEnabled, _ => new MeldProtectionToggledAction()));

        menu = Flyout.Open(scene);
        var corner = widgets.settingsButton.Object.WorldBounds;
        var height = rows.Count * RowHeight + 100;
        var panel = menu.AddPanel(Width, height, corner.Right - Width / 2, corner.Bottom - 8 - height / 2);
        foreach (var (i, (icon, text, isOn, switched)) in rows.Index())
        {
            var row = panel.Add(icon).Along(Edge.Top, RowHeight, 10 + i * RowHeight, margin: 8);
            // The table is just explaining the lock, and here is its switch.
            if (icon == "Lock" && table.IsExplainingLock)
                row.Add<Image>("Glow").Show(Glow).Fill(2, 4, 2, 4).Object.Attach(new Animator(Pulse));
            row.AddPicture(icon, 26).At(Corner.Left, 12);
            row.AddText(text, Look.OnTab, Corner.Left).Fill(54, 0, 82, 0).Fit = new(SingleLine: true, Shrinks: true);
            row.AddSwitch().WithRow().At(Corner.Right, -12).SetActive(isOn).onStateChange.AddListener(on => events.Enqueue(switched(on)));
        }
        panel.AddButton(isLesson ? "tutorial.leave" : "table.settings.leave", ButtonKind.Quiet).Along(Edge.Bottom, 56, 18, margin: 20)
            .OnClick(() =>
        {
            Close();
            events.Enqueue(new LeaveGameAction());
        });
    }

    public void Close() => menu?.Close();

    static readonly Picture Glow = Shapes.Panel(14, Look.Gold.WithAlpha(60), edge: Look.Gold);

    static readonly Machine Pulse = new Machine()
        .State("Glowing", new Clip(1.2f).Fade(1).From(0.35f).During(0, 0.6f).Fade(0.35f).During(0.6f, 0.6f).Loop());
}

sealed class OpenIngameSettingsCommand(SettingsMenu settings, ITrackingService tracking) : ICommand<OpenIngameSettingsAction>
{
    public void Execute(AppState state, OpenIngameSettingsAction action)
    {
        settings.Open(state);
        tracking.Track("Open_Settings", 1, new() { ["ingame_settings"] = true });
    }
}
