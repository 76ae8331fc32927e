namespace GinRummy.Game;

/// <summary>One panel for each group of settings, and the small print at the end.</summary>
sealed class SettingsView
{
    const float RowHeight = 52;

    readonly Switch music, sound, motion, fan, protection;
    readonly Button account, terms, privacy, imprint;
    readonly SceneObject blocker;
    readonly IPopupService popups;
    readonly IEventStreamDispatcher events;
    readonly List<SceneObject> rows = [];
    bool isLinked;

    public SettingsView(SceneObject canvas, IPopupService popups, IEventStreamDispatcher events)
    {
        (this.popups, this.events) = (popups, events);
        canvas.AddBackdrop(Look.Night);
        var page = canvas.AddScroll(8).Fill(20, TopMenuBarView.Height, 20, 0).Content;

        var room = AddGroup(page, "settings.room");
        music = AddSwitch(room, "Music", "table.settings.music", on => on ? new UnMuteMusicAction() : new MuteMusicAction());
        sound = AddSwitch(room, "Sound", "table.settings.sound", on => on ? new UnMuteSoundAction() : new MuteSoundAction());
        motion = AddSwitch(room, "Motion", "settings.motion", on => new PerformanceSettingsChangedAction(on));

        var hand = AddGroup(page, "settings.hand");
        fan = AddSwitch(hand, "Fan", "table.settings.fan", on => on ? new SetArchLayoutAction() : new SetStraightLayoutAction());
        protection = AddSwitch(hand, "Lock", "table.settings.lock", on => new SetMeldProtectionAction(on));

        var self = AddGroup(page, "settings.account");
        account = AddDoor(self, "Friend", "settings.account.link", LinkOrUnlink);
        AddDoor(self, "Delete", "settings.account.delete", () => popups.Show(PopupNames.AccountDeletion));

        var more = AddGroup(page, "settings.more");
        AddDoor(more, "Book", "lessons.title", () => events.Enqueue(new OpenTutorialAction())).LeadsTo(SceneNames.Tutorial);
        AddButton(more, "Help", "settings.help", () => events.Enqueue(new RequestHelpAction()));
        AddDoor(more, "Bell", "settings.notifications", () => popups.Show(PopupNames.Notifications));
        AddButton(more, "Quit", "settings.quit", () => events.Enqueue(new CloseApplicationAction()));

        var small = page.AddPlace(40).AddLine(4).Fill();
        small.Get<Line>()!.SizesAlong = true;
        terms = AddLink(small, "settings.terms", new TermsClickAction());
        privacy = AddLink(small, "settings.privacy", new PrivacyClickAction());
        imprint = AddLink(small, "settings.imprint", new ImprintClickAction());
        var version = page.AddPlace(28).Add<PointerCallbacks>("Version").Size(300, 28);
        version.On(PointerEventKind.Click, _ => events.Enqueue(new RequestDebugAction()));
        version.Object.AddText("boot.version", Look.Note).Fill();

        var veil = canvas.Add<Shade>("Blocker");
        veil.Colour = new(4, 8, 20, 140);
        blocker = veil.Object;
        blocker.Attach<WholeWindow>();
        blocker.Attach<TouchBlocker>();
        blocker.AddSpinner();
        IsBlocked = false;
    }

    public bool IsBlocked { set => blocker.Active = value; }

    public void Show(AppState state, PerformanceMode performance)
    {
        music.SetActive(!state.musicMuted);
        sound.SetActive(!state.soundMuted);
        motion.SetActive(performance == PerformanceMode.High);
        fan.SetActive(state.cardLayout == CardLayout.Arch);
        protection.SetActive(state.isMeldProtectionEnabled);
        protection.Object.Parent!.Active = state.HasMeldProtection;
        ShowAccount(state);
        terms.Hidden(string.IsNullOrEmpty(state.legalConfig?.terms));
        privacy.Hidden(string.IsNullOrEmpty(state.legalConfig?.privacy));
        imprint.Hidden(string.IsNullOrEmpty(state.legalConfig?.imprint));
    }

    /// <summary>A linked account can always be unlinked, even if players are no longer offered to link one.</summary>
    public void ShowAccount(AppState state)
    {
        isLinked = state.thirdPartyConnections.HasFlag(ThirdPartyConnectFlags.Facebook);
        account.Hidden(!isLinked && !AccountLinking.IsOffered(state));
        DrawLines();
    }

    /// <summary>Lines are between the visible rows of a group.</summary>
    void DrawLines()
    {
        foreach (var row in rows) row.Child("Hairline")!.Active = row != row.Parent!.Children.First(other => other.Active);
    }

    void LinkOrUnlink()
    {
        if (isLinked) popups.Show(PopupNames.LogoutConfirmation);
        else events.Enqueue(new RequestThirdPartyVLConnectAction(ThirdPartyConnectFlags.Facebook, ThirdPartyConnectEntryPoint.Settings));
    }

    static SceneObject AddGroup(SceneObject page, string title)
    {
        page.AddPlace(32).AddText(title, Look.OnPill with { Colour = Look.Quiet }, Corner.Left).Fill(18, 6, 18, 0);
        var panel = page.AddPanel(title);
        panel.Attach<FitContent>();
        panel.Attach<Line>().Padding = new(0, 4);
        return panel;
    }

    Switch AddSwitch(SceneObject group, string picture, string text, Func<bool, Action> switched)
    {
        var row = AddRow(group.AddPlace(RowHeight), picture, text);
        var slider = row.AddSwitch(picture + " switch").WithRow().At(Corner.Right, -16);
        slider.onStateChange.AddListener(on => events.Enqueue(switched(on)));
        return slider;
    }

    /// <summary>A row that opens something.</summary>
    Button AddDoor(SceneObject group, string picture, string text, System.Action opened)
    {
        var button = AddButton(group, picture, text, opened);
        button.Object.AddArrow();
        return button;
    }

    Button AddButton(SceneObject group, string picture, string text, System.Action tapped)
    {
        var button = group.AddPlace(RowHeight).Attach<Button>().WithFeedback().OnClick(tapped);
        button.Object.Attach<GroundLight>();
        AddRow(button.Object, picture, text);
        return button;
    }

    SceneObject AddRow(SceneObject row, string picture, string text)
    {
        rows.Add(row);
        // Thick enough for a whole pixel in the smallest window.
        row.Add<Shade>("Hairline").Along(Edge.Top, 1.49f, margin: 18).Colour = Look.Hairline;
        row.AddPicture(picture, 26).At(Corner.Left, 18);
        row.AddText(text, Look.OnTab, Corner.Left).Fill(60, 0, 90, 0).Fit = new(SingleLine: true, Shrinks: true);
        return row;
    }

    Button AddLink(SceneObject line, string text, Action opened)
    {
        var button = line.Add<Button>(text).WithFeedback().OnClick(() => events.Enqueue(opened));
        button.Object.Attach<GroundLight>();
        var words = button.Object.Attach<Line>();
        (words.Direction, words.Padding) = (Axis.Horizontal, new(14, 0));
        button.Object.AddText(text, Look.Note).Fit = new(Shrinks: true);
        return button;
    }
}
