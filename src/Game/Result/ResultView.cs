using System.Numerics;

namespace GinRummy.Game;

/// <summary>The two players with their scores, below them what the match has brought, and at the bottom the buttons for going on.</summary>
sealed class ResultView
{
    /// <summary>Measured from the upper edge.</summary>
    const float ListTop = 320;

    const float Gap = 8, NewsHeight = 114;

    readonly SceneObject canvas, silence;
    readonly Button back, opponentDoor;
    string? opponentId;
    readonly Counter chips;
    readonly XpBar bar;
    readonly List<ResultRowView> rows = [];

    TaskCompletionSource goesOn = new();

    /// <summary>Completes when the player taps to see the rest at once.</summary>
    Task skip = Task.CompletedTask;

    long balance;

    /// <summary>Whether the player has seen all that the match has brought.</summary>
    bool isShown;

    public ResultView(SceneObject canvas, TablesService tables, LocalizationService texts, IEventStreamDispatcher events)
    {
        this.canvas = canvas;
        var backdrop = canvas.AddBackdrop(Look.Night).Object;
        backdrop.Meaning = SceneObject.GoOn;
        backdrop.Attach<PointerCallbacks>().On(PointerEventKind.Click, touch => Tap(touch.Position));
        silence = canvas.Add("Silence");
        silence.Attach<BannerPause>();
        var show = canvas.Add("Show").Fill();
        show.Touchable = false;
        Head = new(show);
        opponentDoor = canvas.Add<Button>("Opponent").Size(124, 144).At(Corner.Top, 192, -170).Hidden().WithFeedback()
            .OnClick(() => events.Enqueue(new ShowProfileAction(opponentId!)));
        opponentDoor.Object.Attach<GroundLight>();
        List = show.AddColumn(Gap).Size(500, 100).At(Corner.Top, 0, -ListTop);
        bar = List.Add<XpBar>("Experience");

        back = canvas.AddIconButton("Back").At(Corner.TopLeft, 16, -12).OnClick(() => events.Enqueue(new BackButtonAction()));
        chips = canvas.AddBalance(CurrencyType.Chips).Size(150, 38).At(Corner.TopRight, -16, -19);
        Ways = new(canvas, tables, texts, events);
        Ways.Pressed.AddListener(() =>
        {
            goesOn.TrySetResult();
            Tapped.Invoke();
        });
    }

    public ResultHead Head { get; }
    public ResultWays Ways { get; }

    /// <summary>What the match has brought. Features can put something above it before it is filled.</summary>
    public SceneObject List { get; }

    /// <summary>What a tap on something in the list explains, once everything has been shown.</summary>
    public (SceneObject About, string Text)? Info { get; set; }

    /// <summary>How many of the player's chips the counter keeps back, until the result has come to them.</summary>
    public long UnseenChips { get; private set; }

    /// <summary>The player has left before everything was shown.</summary>
    public bool IsLeft => canvas.IsLeft;

    /// <summary>Something in front of the result needs the player's answer first, or is being explained.</summary>
    public bool IsAsking => canvas.Children.Any(layer => layer.Name == "Lesson" || layer.Child("Veil") != null);

    /// <summary>A tap anywhere outside the buttons: the player wants to see what comes next.</summary>
    public Signal Tapped { get; } = new();

    void Tap(Vector2 place)
    {
        if (isShown && Ways.AreOpen && Info is var (about, text) && about.Contains(place)) about.Explain(text);
        else Tapped.Invoke();
    }

    /// <param name="areOpen">Whether everything has been shown, so that the player can leave at any time.</param>
    public void ShowWays(ResultData result, bool areOpen)
    {
        Ways.Show(result, areOpen, rest: isShown ? 0.5f : 1);
        foreach (var it in new IPlaced[] { List, chips, back }) it.Hidden(result.isLesson);
        LetNewsIn();
        goesOn = new();
        opponentId = result.opponent?.serverUserId;
        opponentDoor.Hidden(!areOpen || opponentId == null);
    }

    /// <summary>News waits until the player has read what the match has brought, since it lies over that, and can go on.</summary>
    void LetNewsIn()
    {
        if (isShown && Ways.AreOpen) canvas.After(2, () => silence.Hidden());
    }

    /// <summary>Gives everything its place, and shows what the player has already seen.</summary>
    /// <param name="next">What comes next.</param>
    public void Fill(ResultData result, IEnumerable<ResultRow> content, ResultStep next)
    {
        Head.Fill(result);
        var above = List.Children.Where(it => it != bar.Object).Sum(it => it.Get<FixedSize>()!.Height!.Value + Gap);
        foreach (var row in content) rows.Add(List.Add<ResultRowView>(row.title).Show(row));
        bar.Object.ToFront();
        // News comes below the rewards. Where there are many, it lies over the last of them.
        canvas.Attach(new BannerPlace(ListTop + MakeRoom(result, above) - NewsHeight));
        bar.Show(result.xp.Loops[0]);
        foreach (var it in Rewards) it.Opacity = 0;
        (balance, UnseenChips) = (result.chips, result.Winnings + result.Refund);
        chips.Show(balance - UnseenChips);
        skip = Tapped.Next();

        if (next > ResultStep.Winner) Head.Settle(result);
        if (next > ResultStep.Rewards) SettleRewards(result);
        if (next > ResultStep.Refund) ShowRefund();
    }

    IEnumerable<SceneObject> Rewards => [.. rows.Select(row => row.Object), bar.Object];

    /// <summary>The player has tapped to see the rest at once.</summary>
    public bool IsSkipped => skip.IsCompleted;

    /// <summary>The player is still here, and isn't in a hurry.</summary>
    bool IsWatched => !IsSkipped && !IsLeft;

    /// <summary>Gives the player time to look, unless they are in a hurry.</summary>
    public async Task Wait(float seconds)
    {
        if (IsWatched) await Task.WhenAny(skip, canvas.Stage.Delay(seconds));
    }

    public async Task ShowWinner(ResultData result)
    {
        Head.Begin(result);
        await Wait(0.7f);
        if (IsSkipped && !IsLeft) Head.Settle(result);
    }

    /// <summary>Shows what the match has brought, and adds it up.</summary>
    public async Task ShowRewards(ResultData result)
    {
        foreach (var it in Rewards)
        {
            Appear(it);
            await Wait(0.1f);
        }
        await Wait(0.25f);
        if (result.Winnings > 0 && IsWatched) FlyChips(result.Winnings);
        foreach (var row in rows)
            while (IsWatched && row.AddPart()) await Wait(0.5f);
        foreach (var loop in result.xp.Loops)
        {
            if (IsWatched) bar.Run(loop);
            await Wait(loop.fromProgress == loop.toProgress ? 0 : XpBar.Seconds);
        }
        if (canvas.IsLeft) return;
        if (IsSkipped) SettleRewards(result);
        isShown = true;
        LetNewsIn();
    }

    /// <summary>Makes the rows lower if there are many, or if the next match and the next table need room below them.</summary>
    /// <param name="above">How much room the things above them take.</param>
    /// <returns>How much room there is for all.</returns>
    float MakeRoom(ResultData result, float above)
    {
        var isFull = result is { PlaysOn: true, upsellTable: not null };
        var room = canvas.Height - ListTop - ResultWays.ChoiceHeight - (isFull ? ResultWays.AboveTable : ResultWays.AboveStakes);
        var (count, others) = (rows.Count + 1, above + rows.Sum(row => row.ExtraHeight));
        var height = Math.Clamp((room - others - Gap) / count - Gap, ResultRowView.LowHeight, ResultRowView.UsualHeight);
        foreach (var row in rows) row.Object.Get<FixedSize>()!.Height = height + row.ExtraHeight;
        bar.Object.Get<FixedSize>()!.Height = height;
        List.Scale = new(Math.Min(1, room / (count * (height + Gap) + others)));
        return room;
    }

    public static void Appear(SceneObject it)
    {
        it.Opacity = 0;
        it.FadeTo(1, 0.2f);
        it.Stage.Tweens.Value(-24, 0, 0.25f, y => it.Shift = new(0, y), it);
    }

    void FlyChips(long won)
    {
        rows[0].Icon.Fly(chips, "ChipsSingle", 8, "chip").Forget();
        UnseenChips -= won;
        chips.After(0.7f, () => chips.CountTo(balance - UnseenChips));
    }

    /// <summary>Chips also come from a streak's bank, from boxes and from the shop.</summary>
    public void UpdateChips(long amount)
    {
        balance = amount;
        chips.CountTo(balance - UnseenChips);
    }

    public void ShowRefund()
    {
        UnseenChips = 0;
        chips.CountTo(balance);
    }

    /// <summary>Shows the final value of all numbers.</summary>
    void SettleRewards(ResultData result)
    {
        Stop([chips, bar, .. rows]);
        UnseenChips = result.Refund;
        chips.Show(balance - UnseenChips);
        foreach (var row in rows) row.Settle();
        bar.Settle(result.xp.Loops[^1]);
        isShown = true;
        LetNewsIn();
    }

    static void Stop(params IPlaced[] shown)
    {
        foreach (var it in shown)
        {
            it.StopTweens();
            (it.Object.Opacity, it.Object.Shift) = (1, default);
        }
    }

    /// <summary>
    /// Completes when the player has had time to read everything, or taps. Their first taps may still be meant for the end of the round.
    /// </summary>
    public async Task Read()
    {
        await canvas.Stage.Delay(1);
        if (!IsLeft) await Task.WhenAny(Tapped.Next(), canvas.Stage.Delay(2));
    }

    /// <summary>Completes after a while, or as soon as the player taps.</summary>
    public Task Continued(float seconds = 1) => Task.WhenAny(goesOn.Task, Tapped.Next(), canvas.Stage.Delay(seconds));
}
