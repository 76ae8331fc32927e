namespace GinRummy.Game;

/// <summary>The widgets of the card table.</summary>
sealed class GameViewInterface
{
    public readonly CardsViewInterface cardsViewInterface;
    public readonly SceneObject backgroundContainer, playerDoubleUp, deadWoodBox;
    public readonly SeatView player, opponent;
    public readonly LayoffViewInterface layoff;
    public readonly Celebrations celebrations;
    public readonly FeedbackView feedback;
    public readonly PlayerButton knockButton, ginButton, bigGinButton, passButton, skipButton;

    /// <summary>The button that is offered now.</summary>
    public PlayerButton? playerButton;

    readonly Animator deadWoodBoxAnimator;

    public GameViewInterface(SceneObject canvas)
    {
        backgroundContainer = canvas.Add("Background").Fill();
        backgroundContainer.AddBackdrop(Look.Felt);
        canvas.AddPicture("table-ring", 480, 344).At(0, 55);

        opponent = new(canvas.Add("Opponent").Size(250, 64).At(Corner.TopLeft, 16, -20), "table.opponent");
        player = new(canvas.Add("Player").Size(250, 64).At(Corner.BottomLeft, 16, 20), "table.player");
        playerDoubleUp = player.Object.Add<Image>("Double up").Show(Look.Badge).Size(36, 24).At(Corner.TopRight, 8, 8).Hidden().Object;
        playerDoubleUp.AddText("table.doubleUp", Look.OnBadge).Fill();

        deadWoodBox = canvas.Add<Image>("Deadwood").Show(Plate).Size(168, 38).At(0, -112).Object;
        deadWoodBox.AddText("table.deadwood", new(16, 500) { Colour = Look.QuietOnFelt }, Corner.Left).Fill(24, 0, 0, 0);
        deadWoodBox.AddText("table.deadwood.points", new(20, 700) { Colour = Look.Gold, EqualDigits = true }, Corner.Right).Fill(0, 0, 22, 0);
        deadWoodBoxAnimator = deadWoodBox.Attach(new Animator(DeadwoodMachine));

        cardsViewInterface = new(canvas.Add("Table").Fill());
        feedback = new(canvas);
        layoff = new(canvas);
        celebrations = new(canvas.Add("Celebrations").Fill());

        var buttons = canvas.Add("Player buttons").Size(160, 65).At(Corner.BottomRight, -16, 20);
        knockButton = new(buttons, "table.knock", ButtonKind.Gold);
        ginButton = new(buttons, "table.gin", ButtonKind.Gold);
        bigGinButton = new(buttons, "table.bigGin", ButtonKind.Gold);
        passButton = new(buttons, "table.pass", ButtonKind.Quiet);
        skipButton = new(buttons, "table.skip", ButtonKind.Quiet);
    }

    public static readonly Picture Plate = Shapes.Pill(Look.Deep.WithAlpha(184), edge: new(255, 255, 255, 34));

    public Task ShowDeadwood()
    {
        deadWoodBox.Active = true;
        return deadWoodBoxAnimator.Play("In", "Shown");
    }

    public Task HideDeadwood() => deadWoodBoxAnimator.Play("Out", "Hidden");

    public void ShowTurn(Player turn)
    {
        player.ShowTurn(turn == Player.LocalPlayer);
        opponent.ShowTurn(turn == Player.Opponent);
    }

    static readonly Machine DeadwoodMachine = new Machine()
        .Any("Shown", "In").Any("Hidden", "Out")
        .State("Hidden", new Clip(0.15f).Fade(0).Scale(0.8f))
        .State("Shown", new Clip(0.25f).Fade(1).Scale(1).Ease(Easing.OutBack));
}

/// <summary>One player's corner of the table: picture, name, score and turn timer.</summary>
sealed class SeatView
{
    /// <param name="text">The key of the player's name; that of the score begins with it.</param>
    public SeatView(SceneObject seat, string text)
    {
        Object = seat;
        seat.Add<Image>("Plate").Show(GameViewInterface.Plate).Fill();
        seat.Add<Image>("Light").Show(Light).Fill();
        avatar = seat.AddAvatar(58);
        avatar.Object.At(Corner.Left, 4);
        var name = seat.AddText(text, new(18, 700), Corner.Left).Size(150, 24).At(Corner.TopLeft, 76, -7);
        name.Fit = new(SingleLine: true);
        score = seat.Add("Score").Size(150, 20).At(Corner.TopLeft, 76, -30);
        points = score.AddText($"{text}.score", new(15) { Colour = Look.QuietOnFelt, EqualDigits = true }, Corner.Left).Fill();
        timer = new(seat.Add("Timer").Size(146, 5).At(Corner.BottomLeft, 76, 8));
        animator = seat.Attach(new Animator(SeatMachine));
    }

    static readonly Picture Light = Shapes.Pill(Look.Gold.WithAlpha(36), edge: Look.Gold);
    readonly Animator animator;

    public readonly AvatarViewInterface avatar;
    public readonly Label points;
    public readonly SceneObject score;
    public readonly TimerBarView timer;

    public SceneObject Object { get; }

    /// <summary>Lights up for whom it is to play.</summary>
    public void ShowTurn(bool isPlaying) => animator.SetTrigger(isPlaying ? "StartTurn" : "EndTurn");

    static readonly Machine SeatMachine = new Machine()
        .Any("Playing", "StartTurn").Any("Waiting", "EndTurn")
        .State("Waiting", new Clip(0.25f).Fade("Light", 0))
        .State("Playing", new Clip(0.4f).Fade("Light", 1)
            .Scale("Avatar", 1.16f).During(0, 0.16f).Scale("Avatar", 1).During(0.16f, 0.24f));
}
