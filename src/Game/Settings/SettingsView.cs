namespace GinRummy.Game;

/// <summary>One panel for each group of settings, and the small print at the end.</summary>
sealed class SettingsView
{
    readonly Switch music, sound, motion, fan, protection;
    readonly Button account, terms, privacy, imprint;
    readonly SceneObject blocker;
    readonly IPopupService popups;
    readonly IEventStreamDispatcher events;
    bool isLinked;

    public SettingsView(SceneObject canvas, IPopupService popups, IEventStreamDispatcher events)
    {
        (this.popups, this.events) = (popups, events);
        canvas.AddBackdrop(Look.Night);
        var page = canvas.AddScroll(8).Fill(20, TopMenuBarView.Height, 20, 0).Content;

        var room = new SettingsGroup(page, "settings.room", events);
        music = room.AddSwitch("Music", "table.settings.music", on => on ? new UnMuteMusicAction() : new MuteMusicAction());
        sound = room.AddSwitch("Sound", "table.settings.sound", on => on ? new UnMuteSoundAction() : new MuteSoundAction());
        motion = room.AddSwitch("Motion", "settings.motion", on => new PerformanceSettingsChangedAction(on));

        var hand = new SettingsGroup(page, "settings.hand", events);
        fan = hand.AddSwitch("Fan", "table.settings.fan", on => on ? new SetArchLayoutAction() : new SetStraightLayoutAction());
        protection = hand.AddSwitch("Lock", "table.settings.lock", on => new SetMeldProtectionAction(on));

        var self = new SettingsGroup(page, "settings.account", events);
        account = self.AddDoor("Friend", "settings.account.link", LinkOrUnlink);
        self.AddDoor("Delete", "settings.account.delete", () => popups.Show(PopupNames.AccountDeletion));

        var more = new SettingsGroup(page, "settings.more", events);
        more.AddDoor("Book", "lessons.title", () => events.Enqueue(new OpenTutorialAction())).LeadsTo(SceneNames.Tutorial);
        more.AddButton("Help", "settings.help", () => events.Enqueue(new RequestHelpAction()));
        more.AddDoor("Bell", "settings.notifications", () => popups.Show(PopupNames.Notifications));
        more.AddButton("Quit", "settings.quit", () => events.Enqueue(new CloseApplicationAction()));

        var small = page.AddPlace(40).AddLine(4).Fill();
        small.Get<Line>()!.SizesAlong = true;
        terms = AddLink(small, "settings.terms", new TermsClickAction());
        privacy = AddLink(small, "settings.privacy", new PrivacyClickAction());
        imprint = AddLink(small, "settings.imprint", new ImprintClickAction());
        var version = page.AddPlace(28).Add<PointerCallbacks>("Version").Size(300, 28);
        version.On(PointerEventKind.Click, _ => events.Enqueue(new RequestDebugAction()));
        version.Object.AddText("boot.version", Look.Note).Fill();

        blocker = canvas.AddVeil(new(4, 8, 20, 140)).Object;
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
    }

    void LinkOrUnlink()
    {
        if (isLinked) popups.Show(PopupNames.LogoutConfirmation);
        else events.Enqueue(new RequestThirdPartyVLConnectAction(ThirdPartyConnectFlags.Facebook, ThirdPartyConnectEntryPoint.Settings));
    }

    Button AddLink(SceneObject line, string text, Action opened)
    {
        var button = line.Add<Button>(text).WithFeedback().OnClick(() => events.Enqueue(opened));
        button.Object.Attach<GroundLight>();
        button.Object.Attach(new Line { Direction = Axis.Horizontal, Padding = new(14, 0) });
        button.Object.AddText(text, Look.Note).Fit = new(Shrinks: true);
        return button;
    }
}
