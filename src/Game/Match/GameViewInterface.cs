using SkiaSharp;

namespace GinRummy.Game;

/// <summary>The widgets of the card table.</summary>
sealed class GameViewInterface : ViewInterface
{
    public CardsViewInterface cardsViewInterface = null!;
    public SceneObject backgroundContainer = null!, playerDoubleUp = null!, deadWoodBox = null!;
    public SeatView player = null!, opponent = null!;
    public Label deadwoodText = null!;
    public PlayerButton knockButton = null!, ginButton = null!, bigGinButton = null!, passButton = null!, skipButton = null!;

    /// <summary>The button that is offered now.</summary>
    public PlayerButton? playerButton;

    Animator deadWoodBoxAnimator = null!;

    public override void Build(SceneObject canvas)
    {
        backgroundContainer = canvas.Add("Background");
        backgroundContainer.Attach<WholeWindow>();
        var felt = backgroundContainer.Add<Image>("Felt").Show(Look.Felt).Fill();
        felt.KeepsShape = false;
        canvas.Add<Image>("Ring").Show(Stage.Pictures.Get("table-ring")).Size(480, 344).At(0, 40);

        opponent = new(canvas.Add("Opponent").Size(250, 64).At(Corner.TopLeft, 16, -20), "seat-opponent");
        player = new(canvas.Add("Player").Size(250, 64).At(Corner.BottomLeft, 16, 20), "seat-player");
        playerDoubleUp = player.Object.Add<Image>("Double up").Show(Look.Badge).Size(36, 24).At(Corner.TopRight, 8, 8).Hidden().Object;
        playerDoubleUp.AddText("×2", new(14, 700)).Fill();

        deadWoodBox = canvas.Add<Image>("Deadwood").Show(Plate).Size(168, 38).At(0, -151).Object;
        deadWoodBox.AddText("Deadwood", new(16, 500) { Colour = Look.QuietOnFelt }, Corner.Left).Fill(24, 0, 0, 0);
        deadwoodText = deadWoodBox.AddText("", new(20, 700) { Colour = Look.Gold, EqualDigits = true }, Corner.Right).Fill(0, 0, 22, 0);
        deadWoodBoxAnimator = deadWoodBox.Attach(new Animator(DeadwoodMachine));

        cardsViewInterface = new(canvas.Add("Table").Fill());

        var buttons = canvas.Add("Player buttons").Size(160, 65).At(Corner.BottomRight, -16, 20);
        knockButton = new(buttons, "Knock", ButtonKind.Gold);
        ginButton = new(buttons, "Gin", ButtonKind.Gold);
        bigGinButton = new(buttons, "Big Gin", ButtonKind.Gold);
        passButton = new(buttons, "Pass", ButtonKind.Quiet);
        skipButton = new(buttons, "Skip", ButtonKind.Quiet);
    }

    public static readonly Picture Plate = Shapes.Pill(Look.Deep.WithAlpha(184), edge: new(255, 255, 255, 34));

    public Task ShowDeadwood()
    {
        deadWoodBox.Active = true;
        return deadWoodBoxAnimator.Play("In", "Shown");
    }

    public Task HideDeadwood() => deadWoodBoxAnimator.Play("Out", "Hidden");

    static readonly Machine DeadwoodMachine = new Machine()
        .Any("Shown", "In").Any("Hidden", "Out")
        .State("Hidden", new Clip(0.15f).Fade(0).Scale(0.8f))
        .State("Shown", new Clip(0.25f).Fade(1).Scale(1).Ease(Easing.OutBack));
}

/// <summary>One player's corner of the table: picture, name, score and turn timer.</summary>
sealed class SeatView
{
    public SeatView(SceneObject seat, string picture)
    {
        Object = seat;
        seat.Add<Image>("Plate").Show(GameViewInterface.Plate).Fill();
        this.picture = seat.Add<Image>("Picture").Show(seat.Stage.Pictures.Get(picture)).Size(56, 56).At(Corner.Left, 5);
        name = seat.AddText("", new(18, 700), Corner.Left).Size(150, 24).At(Corner.TopLeft, 76, -7);
        name.IsLiteral = true;
        name.Fit = new(SingleLine: true);
        score = seat.Add("Score").Size(150, 20).At(Corner.TopLeft, 76, -30);
        points = score.AddText("", new(15) { Colour = Look.QuietOnFelt, EqualDigits = true }, Corner.Left).Fill();
        timer = new(seat.Add("Timer").Size(146, 5).At(Corner.BottomLeft, 76, 8));
    }

    public readonly Image picture;
    public readonly Label name, points;
    public readonly SceneObject score;
    public readonly TimerBarView timer;

    public SceneObject Object { get; }

    public void ShowScore(int now, int target) => points.Text = $"Score {now} / {target}";
}
