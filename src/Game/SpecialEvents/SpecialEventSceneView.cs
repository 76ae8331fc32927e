using SkiaSharp;

namespace GinRummy.Game;

/// <summary>A tower at night, at its full height. Above it are the time and the lives that are left, and below it the way in.</summary>
sealed class SpecialEventSceneView
{
    const float Head = 76, TabHeight = 56;

    static readonly TextStyle Title = new(24, 700);
    static readonly Picture Bar = Shapes.Panel(0, SKColor.Parse("#131B3D"), SKColor.Parse("#1B2150"));

    readonly SceneObject canvas, confetti, head, noHearts;
    readonly ListView<Floor> list;
    readonly Tabs<string> tabs;
    readonly Label name, note;
    readonly Countdown countdown;
    readonly EventOfferPanel offers;
    readonly Button focus;
    readonly AvatarViewInterface focusFace;
    readonly Image focusArrow;
    readonly TouchBlocker blocker;
    readonly Spinner spinner;
    readonly StyleService styles;
    readonly RewardPictures pictures;
    readonly InventoryService inventory;
    readonly ShopService shop;
    readonly LocalizationService texts;
    readonly IEventStreamDispatcher events;

    string mode = "";
    SpecialEventStyle look = new();
    TaskCompletionSource tapped = new();

    public SpecialEventSceneView(SceneObject canvas, StyleService styles, RewardPictures pictures, InventoryService inventory,
        ShopService shop, LocalizationService texts, IEventStreamDispatcher events)
    {
        (this.canvas, this.styles, this.pictures, this.inventory, this.shop, this.texts, this.events) =
            (canvas, styles, pictures, inventory, shop, texts, events);
        var heaven = canvas.AddNightSky();
        // Wider than the canvas, as the landscape is.
        list = canvas.AddList<Floor>(
            floor => floor.Look == null ? new GroundRow() : new FloorRow(this, texts), usualLength: 132, gap: 0, before: 20);
        list.Scrolled.AddListener(() =>
        {
            heaven.Shift = new(0, (float)list.Offset * 0.06f);
            PointToPlayer();
        });
        list.Shown.AddListener(_ => list.After(0, PointToPlayer));
        list.Swiped.AddListener(way => events.Enqueue(way < 0 ? new SpecialEventSwipeLeftAction() : new SpecialEventSwipeRightAction()));

        confetti = canvas.Add("Confetti");
        confetti.AddConfetti(Corner.Center, 0, 0);
        head = canvas.Add<Image>("Head").Show(Bar).Along(Edge.Top, TopMenuBarView.Height + Head, margin: -Look.Overhang).Object;
        head.Attach<TouchBlocker>();
        var line = canvas.Add("Title").Along(Edge.Top, Head, TopMenuBarView.Height);
        name = line.AddText("", Title, Corner.Left).Fill(20, 6, 190, 40);
        name.Fit = new(SingleLine: true, Shrinks: true);
        var time = line.Add("End").Along(Edge.Bottom, 32, 6, margin: 20);
        time.Attach(new Line { Direction = Axis.Horizontal, Alignment = Corner.Left, Gap = 8 });
        note = time.AddText("", Look.Note, Corner.Left);
        countdown = time.AddCountdown("specialEvent.scene.countdown");
        Lives = line.Add<SpecialEventLifeSlotsView>("Lives").Size(140, 34).At(Corner.Right, -68);
        line.AddIconButton("Info").Size(46, 46).At(Corner.Right, -14).OnClick(() => events.Enqueue(new ShowSpecialEventInfoButtonAction()));
        // News leaves the countdown, the hearts and the tabs free.
        canvas.Attach(new BannerPlace(TopMenuBarView.Height + Head + TabHeight));
        tabs = canvas.AddTabs<string>().Along(Edge.Top, TabHeight - 10, TopMenuBarView.Height + Head, margin: 20);
        tabs.MaySelect = _ => !IsBlocked;
        tabs.Selected.AddListener(chosen =>
        {
            if (chosen != mode) events.Enqueue(new SpecialEventModeSelectedAction(chosen));
        });

        noHearts = canvas.Add<Image>("No hearts").Show(Look.Menu).Size(300, 64)
            .At(Corner.Bottom, 0, BottomNavigationView.Height + EventOfferPanel.Height + 22).Object.Hidden();
        noHearts.AddPicture("Heart", 40).At(Corner.Left, 22).Grey = 1;
        noHearts.AddText("specialEvent.scene.gameOver", Look.Heading, Corner.Left).Fill(80, 0, 16, 0);
        offers = new(canvas, inventory, texts, events);

        focus = canvas.Add<Button>("Focus").Size(64, 64).At(Corner.Right, -12).WithFeedback()
            .OnClick(() => events.Enqueue(new SpecialEventFocusButtonAction()));
        focus.Face = focus.Object.Add<Image>("Face").Show(Look.Menu).Fill().Object;
        focusFace = focus.Face.AddAvatar(44);
        focusArrow = focus.Face.AddPicture("Next", 18);
        focusArrow.Tint = Look.Gold;
        focus.Hidden();

        blocker = canvas.Add<TouchBlocker>("Blocker").Hidden();
        blocker.Fill(-Look.Overhang, 0, -Look.Overhang, BottomNavigationView.Height);
        blocker.Object.Lift = 200;
        // A tap that is meant to speed things up must not hit what appears in the end, such as the button that starts a match.
        blocker.Object.Meaning = SceneObject.GoOn;
        blocker.Object.Attach<PointerCallbacks>().On(PointerEventKind.Click, _ => tapped.TrySetResult());
        spinner = canvas.AddSpinner().Hidden();
        spinner.Object.Lift = 201;
    }

    public SpecialEventLifeSlotsView Lives { get; }

    public ProfileUrls Player => AvatarHelper.GetProfileUrls(inventory);

    /// <summary>The event has ended, and no matches are played for it.</summary>
    public bool HasEnded { get; private set; }

    /// <summary>The floor that the player has reached; null: they aren't in the tower.</summary>
    public Floor? Place { get; private set; }

    /// <summary>Something is being shown, or the server is being asked. The player can still leave.</summary>
    public bool IsBlocked => blocker.Object.Active;

    /// <summary>The player has left the scene.</summary>
    public bool IsLeft => canvas.IsLeft;

    public void Block()
    {
        if (IsBlocked) return;
        blocker.Hidden(false);
        tapped = new();
        spinner.Hidden(false).Object.Opacity = 0;
        // An answer that comes at once needs no spinner.
        spinner.FadeTo(1, 0.2f).After(0.6f);
    }

    /// <summary>The player has asked for something, and sees that it is on its way.</summary>
    public void AwaitAnswer()
    {
        Block();
        if (offers.SetBusy()) HideSpinner();
    }

    /// <summary>The answer is here. All that is left is to watch.</summary>
    public void HideSpinner()
    {
        spinner.StopTweens();
        spinner.Hidden();
    }

    public void Unblock()
    {
        HideSpinner();
        blocker.Hidden();
    }

    /// <summary>A tap cuts short what the player only watches.</summary>
    public Task Wait(float seconds) => Task.WhenAny(tapped.Task, canvas.Stage.Delay(seconds));

    public void Play() => events.Enqueue(new SpecialEventPlayButtonAction(mode));

    /// <summary>Shows what is the same for all towers of the event: its title, its end and its tabs.</summary>
    public void SetData(SpecialEventData one, SpecialEventState state)
    {
        HasEnded = state == SpecialEventState.Ended;
        name.Text = texts.Say("specialEvent.title");
        note.SetText(HasEnded ? "specialEvent.ended" : "specialEvent.ends");
        countdown.Show(HasEnded ? null : one.endDate);
        tabs.Clear();
        foreach (var its in one.streakModes)
        {
            texts.Describe(its, inventory, shop.shopConfig);
            tabs.Add(texts.Say("specialEvent.tab.label"), its.modeName);
        }
        var hasTabs = one.streakModes.Count > 1;
        tabs.Hidden(!hasTabs);
        var top = TopMenuBarView.Height + Head + (hasTabs ? TabHeight : 0);
        head.Along(Edge.Top, top, margin: -Look.Overhang);
        list.Fill(-Look.Overhang, top, -Look.Overhang, BottomNavigationView.Height);
    }

    /// <summary>Shows a tower as it is, without any movement.</summary>
    /// <param name="climb">How far the player has come; null: they aren't in the tower.</param>
    public void Show(SpecialEventMode its, SpecialEventUserEntry? climb, EventOffer offer, bool canPlay = true)
    {
        var isRetry = mode == its.modeName && Place?.IsRetry == true;
        (mode, Place) = (its.modeName, null);
        look = styles.GetSpecialEventStyle(its.Style) ?? new();
        texts.Describe(its, inventory, shop.shopConfig);
        tabs.Select(mode);
        var count = its.maxAmountOfLevels;
        var floors = Enumerable.Range(0, count).Select(i => new Floor(i, i == count - 1, its.RewardsFor(i + 1), look)
        {
            State = i < climb?.progress ? FloorState.Cleared : i == climb?.progress ? FloorState.Unlocked : FloorState.Locked,
            IsCollected = i < climb?.lastRewardedTier,
        }).Reverse().ToList();
        if (climb != null) Place = floors.Find(floor => floor.Index == Math.Min(climb.progress, count - 1));
        if (Place is { State: FloorState.Unlocked } place && climb is { remainingAttempts: > 0 } && canPlay && !HasEnded)
            (place.State, place.IsRetry) = (FloorState.Current, isRetry);
        var offset = list.Offset;
        list.SetItems([.. floors, Floor.Ground]);
        list.Offset = offset;
        Lives.Show(its.attempts, climb?.remainingAttempts ?? its.attempts);
        noHearts.Hidden(offer != EventOffer.Save);
        offers.Show(its, offer);
        PointToPlayer();
    }

    /// <summary>Tells the player that their last heart is gone. Afterwards they are offered another one.</summary>
    public Task TellEnd()
    {
        noHearts.Hidden(false).Opacity = 0;
        noHearts.FadeTo(1, 0.4f);
        return Wait(1);
    }

    int IndexOf(int floor) => list.Items.Count - 2 - floor;

    /// <summary>Brings a floor to the middle.</summary>
    public void JumpTo(int floor) => list.JumpTo(IndexOf(floor), 0.42f, 0.5f);

    /// <summary>Scrolls smoothly until a floor is in the middle. A tap jumps there at once.</summary>
    public async Task GlideTo(int floor, float seconds = 0.5f)
    {
        await Task.WhenAny(tapped.Task, list.GlideTo(IndexOf(floor), seconds, 0.42f, 0.5f));
        if (!canvas.IsLeft) JumpTo(floor);
    }

    /// <summary>Shows a change on a floor. Done when the player has seen it, or at once if the floor isn't in sight.</summary>
    public Task Change(int floor, FloorState state, bool isRetry = false)
    {
        if (list.Items.ElementAtOrDefault(IndexOf(floor)) is not { Look: not null } one) return Task.CompletedTask;
        (one.State, one.IsRetry) = (state, isRetry);
        if (state is FloorState.Current or FloorState.Unlocked)
        {
            var before = Place;
            Place = one;
            if (before != null && before != one) Row(before.Index)?.ShowAgain();
        }
        if (Row(floor) is not { } row) return Task.CompletedTask;
        if (state == FloorState.Cleared)
        {
            confetti.WorldPosition = row.Object.WorldBounds.Center;
            confetti.Throw(8);
        }
        return row.Change();
    }

    /// <summary>The player takes the rewards of a floor.</summary>
    /// <returns>Where they fly from.</returns>
    public IPlaced Collect(int floor)
    {
        if (list.Items.ElementAtOrDefault(IndexOf(floor)) is { } one) one.IsCollected = true;
        return Row(floor)?.Collect() ?? list;
    }

    FloorRow? Row(int floor) => list.RowOf(IndexOf(floor)) as FloorRow;

    public string PictureOf(string item) => pictures.Of(item, look.GetRewardStyle(item)?.icon);

    public AnimationStyle? FlightOf(string item) =>
        look.GetRewardStyle(item) is { animationTarget: { } target } style ? new(style.animation, target) : null;

    /// <summary>The large picture of a card back or a tabletop; null for everything else.</summary>
    public string? LargeOf(string item) =>
        look.GetRewardStyle(item) is { animation: SpecialEventRewardStyle.Cardback } style
            && canvas.Stage.Pictures.Has(style.large ?? "") ? $"{style.large}|{PictureOf(item)}" : null;

    /// <summary>
    /// Shows an arrow pointing to the player's floor when the list is scrolled away from it, as long as there is something to do there.
    /// </summary>
    void PointToPlayer()
    {
        var place = Place == null || HasEnded ? -1 : IndexOf(Place.Index);
        var row = list.RowOf(place)?.Object.WorldBounds;
        var view = list.Object.WorldBounds;
        var isAbove = row is { } seen ? seen.Center.Y > view.Top : place < (list.Rows is [var first, ..] ? first.Index : 0);
        var isBelow = row is { } other ? other.Center.Y < view.Bottom : !isAbove;
        focus.Hidden(place < 0 || !isAbove && !isBelow);
        if (!focus.Object.Active) return;
        focusFace.Show(Player);
        var edge = isAbove ? list.Object.WorldBounds.Top - 48
            : list.Object.WorldBounds.Bottom + (offers.IsShown ? EventOfferPanel.Height + 58 : 48);
        focus.Object.WorldPosition = focus.Object.WorldPosition with { Y = edge };
        focusArrow.Turned(isAbove ? 90 : -90).At(Corner.Center, 0, isAbove ? 40 : -40);
    }
}
