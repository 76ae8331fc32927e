namespace GinRummy.PracticeTable;

/// <summary>The whole card table in a window, to be played with the mouse, or to be watched.</summary>
sealed class Practice
{
    readonly GameView view;
    readonly GameViewInterface widgets;
    readonly LocalizationService texts = new();
    Button layoutButton = null!, protectionButton = null!;
    bool isArch = true, isProtected;
    int room;

    public Practice(Stage stage, int seed = 0)
    {
        Stage = stage;
        CardPictures.Load(stage).Wait();
        texts.LoadAppLocale("en-US");
        stage.Ground.Canvas.Attach<Context>().Use(Container.Build(stage, bindings => bindings.Instance(texts)));
        widgets = new(stage.Ground.Canvas, texts);
        foreach (var (id, value) in new[] { ("playerScore", 61), ("opponentScore", 48), ("targetScore", 100), ("deadwood", 0),
            ("deadwoodTargetScore", 10) }) texts.SetLocaleData(id, value);
        texts.SetLocaleData("opponentName", "Marta");
        Show(widgets.player, "Avatar_male_01", "AvatarFrame_Gold");
        Show(widgets.opponent, "Avatar_female_02", "AvatarFrame_Silver");
        view = new(widgets, stage, new EventStream(), texts);
        Match = new(view, widgets, stage, seed == 0 ? Random.Shared : new(seed));
        Match.DeadwoodChanged.AddListener(points => texts.SetLocaleData("deadwood", points));
        view.SetArchLayout(false);
        view.SetMeldProtectionTutorialEnabled(true);
        view.onMeldProtectionTutorialStartTriggered.AddListener(view.StartMeldProtectionTutorial);
        view.onMeldProtectionTutorialShown.AddListener(() => view.SetMeldProtectionTutorialEnabled(false));
        view.onMeldProtectionTutorialFinished.AddListener(() => Protect(true));
        FillStickers();
        AddControls();
        stage.Keyboard.Unhandled += key =>
        {
            if (key.Kind == KeyEventKind.Pressed) Press(key.Key, (key.Modifiers & KeyModifiers.Shift) != 0);
        };
        widgets.connection.ShowQuality(NetworkQuality.Good);
    }

    public Stage Stage { get; }
    public GameView View => view;
    public PracticeMatch Match { get; }

    public Practice Start()
    {
        Stage.Post(() => Match.Play().Forget());
        return this;
    }

    /// <summary>
    /// F1 to F4 end the round with a knock, a gin, a big gin or an undercut; with Shift, the opponent knocks. F5 starts the player's
    /// countdown, F6 breaks the connection for a moment, F7 makes the opponent pass, F8 gives the player a card pack. F9 leads to the next room.
    /// </summary>
    public void Press(Key key, bool shift)
    {
        switch (key)
        {
            case Key.F1: End(RoundResult.Knock); break;
            case Key.F2: End(RoundResult.Gin); break;
            case Key.F3: End(RoundResult.BigGin); break;
            case Key.F4: End(RoundResult.Undercut); break;
            case Key.F5: widgets.player.timer.StartTimer(30); break;
            case Key.F6:
                widgets.connection.ShowQuality(NetworkQuality.Error);
                widgets.connection.ShowReconnecting(mayLeave: true);
                Stage.Tweens.Call(2, () =>
                {
                    widgets.connection.ShowQuality(NetworkQuality.Good);
                    widgets.connection.ShowReconnectionSuccess();
                });
                break;
            case Key.F7: view.ShowFeedback("opponentPasses"); break;
            case Key.F8: widgets.ShowCollectionPackGranted(parent => parent.AddPicture("Reward_Cards", 150).Object).Forget(); break;
            case Key.F9:
                room = room % 5 + 1;
                widgets.table.Furnish(Room.Of(room), texts.Say($"tableName_{2 * room - 1}"),
                    room == 5 ? "LeagueBadge7" : null);
                break;
        }

        void End(RoundResult result) => Match.Show(result, shift ? Player.Opponent : Player.LocalPlayer);
    }

    static void Show(SeatView seat, string face, string frame)
    {
        seat.avatar.avatarImage.Show(face);
        seat.avatar.avatarFrameImage.Show(frame);
    }

    /// <summary>Fills the menu of stickers. The opponent answers each with the same one.</summary>
    void FillStickers()
    {
        string[][] tabs = [["Smile", "Laugh", "Wink", "Cool", "Love", "Wow", "Cry", "Angry", "Sleepy"],
            ["Good luck!", "Nice hand!", "Thanks!", "Your turn!"]];
        var pages =
            tabs.Select((names, tab) => new StickerPage($"{tab}", tab == 0 ? Art(names[0]) : StickerArt.Icon, [.. names.Select(Make)]))
                .ToList();
        widgets.stickerMenu.Fill(pages, "");
        widgets.stickerMenu.Allow();
        widgets.stickerMenu.onStickerSelected.AddListener(chosen =>
        {
            widgets.stickerMenu.Hide();
            widgets.playerStickers.Show(Make(chosen.chatMessage));
            Stage.Tweens.Call(1, () => widgets.opponentStickers.Show(Make(chosen.chatMessage)));
        });

        Sticker Make(string name)
        {
            var art = Art(name);
            return new(new(name, ""), art, Stage.Pictures.Has($"Sticker{name}") ? art : StickerArt.Icon);
        }

        ViewTemplate Art(string name) => parent =>
        {
            if (Stage.Pictures.Has($"Sticker{name}"))
                return parent.Add<Image>(name).Show(Stage.Pictures.Get($"Sticker{name}")).Fill().Object;
            return StickerArt.Write(StickerArt.Words(parent), name);
        };
    }

    void AddControls()
    {
        layoutButton = Add(place: 0, () =>
        {
            isArch = !isArch;
            UpdateLayout();
        });
        protectionButton = Add(place: 1, () => Protect(!isProtected));
        view.onMeldProtectionButtonClicked.AddListener(() => Protect(false));
        NameControls();

        Button Add(int place, System.Action action)
        {
            var button =
                Stage.Ground.Canvas.AddButton("", ButtonKind.Quiet).OnClick(action).Size(94, 38).At(Corner.TopRight, -8, -540 - place * 44);
            button.Object.Named("Text")!.Get<Label>()!.Style = Look.OnButton with { Size = 13 };
            return button;
        }
    }

    /// <summary>Each button says what it will do.</summary>
    void NameControls()
    {
        layoutButton.SetText(isArch ? "Row" : "Fan");
        protectionButton.SetText(isProtected ? "Free" : "Lock");
    }

    void Protect(bool protects)
    {
        isProtected = protects;
        UpdateLayout();
        view.SetMeldProtection(protects);
    }

    void UpdateLayout()
    {
        NameControls();
        if (isArch) view.UpdateToArchLayout(isProtected);
        else view.UpdateToStraightLayout(isProtected);
    }
}
