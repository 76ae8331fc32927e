namespace GinRummy.Game;

/// <summary>
/// The widgets of the card table. Immediate changes are made here; those that have to wait for the cards go through <see cref="GameView"/>.
/// </summary>
sealed class GameViewInterface
{
    public readonly TableTop table;
    public readonly CardsViewInterface cardsViewInterface;
    public readonly SeatView player, opponent;

    public readonly SceneObject playerDoubleUp, words;
    public readonly FeedbackView feedback;
    public readonly ConnectionView connection;
    public readonly LayoffViewInterface layoff;
    public readonly Celebrations celebrations;
    public readonly Button settingsButton;
    public readonly StickerMenu stickerMenu;
    public readonly StickerDisplay playerStickers, opponentStickers;
    public readonly PlayerButton knockButton, ginButton, bigGinButton, passButton, skipButton;

    /// <summary>Something to read before the end of a round is shown; null if there is nothing.</summary>
    public TeacherWords? explanation;

    /// <summary>The button that is offered at the moment.</summary>
    public PlayerButton? playerButton;

    readonly Animator deadWoodBoxAnimator;

    public GameViewInterface(SceneObject canvas, LocalizationService texts)
    {
        table = new(canvas);
        table.Print.At(0, 55);

        opponent = new(canvas.Add("Opponent").Size(250, 64).At(Corner.TopLeft, 16, -20), "table.opponent");
        player = new(canvas.Add("Player").Size(250, 64).At(Corner.BottomLeft, 16, 20), "table.player");
        playerDoubleUp = player.Object.Add<Image>("Double up").Show(Look.Badge).Size(36, 24).At(Corner.TopRight, 8, 8).Hidden().Object;
        playerDoubleUp.AddText("table.doubleUp", Look.OnBadge).Fill();
        settingsButton = canvas.AddIconButton("Menu").At(Corner.TopRight, -16, -26);
        // News may cover the opponent's hand, but neither the score nor the menu.
        canvas.Attach(new BannerPlace(84));

        var deadwood = canvas.Add<Image>("Deadwood").Show(Plate).Size(168, 38).At(0, -97).Object;
        deadwood.AddText("table.deadwood", new(16, 500) { Colour = Look.QuietOnFelt }, Corner.Left)
            .Fill(24, 0, 60, 0).Fit = new(SingleLine: true, Shrinks: true);
        deadwood.AddText("table.deadwood.points", new(20, 700) { Colour = Look.Gold, EqualDigits = true }, Corner.Right).Fill(0, 0, 22, 0);
        deadwood.AddText("table.deadwood.limit", Look.Note with { Colour = Look.QuietOnFelt }).Size(300, 20).At(0, -30);
        deadWoodBoxAnimator = deadwood.Attach(new Animator(DeadwoodMachine));

        // What is said lies below the cards, which may fly over it, and below the chat.
        words = canvas.Add("Words").Fill();
        feedback = new(words, texts);
        cardsViewInterface = new(canvas.Add("Table").Fill());
        layoff = new(canvas);
        celebrations = new(canvas.Add("Celebrations").Fill(), feedback);

        var buttons = canvas.Add("Player buttons").Size(160, 65).At(Corner.BottomRight, -16, 20);
        knockButton = new(buttons, "table.knock", ButtonKind.Gold);
        ginButton = new(buttons, "table.gin", ButtonKind.Gold);
        bigGinButton = new(buttons, "table.bigGin", ButtonKind.Gold);
        passButton = new(buttons, "table.pass", ButtonKind.Quiet);
        skipButton = new(buttons, "table.skip", ButtonKind.Quiet) { Meaning = SceneObject.GoOn };
        stickerMenu = new(canvas, player.Object);
        var stickers = canvas.Add("Stickers").Fill();
        playerStickers = new(stickers, player, new(62, 104));
        // Beside the name: the opponent talks at any time, and there they never hide a card.
        opponentStickers = new(stickers, opponent, new(305, 0));
        connection = new(canvas);
    }

    public static readonly Picture Plate = Shapes.Pill(Look.Deep.WithAlpha(184), edge: new(255, 255, 255, 34));

    public SeatView SeatOf(Player who) => who == Player.LocalPlayer ? player : opponent;

    /// <param name="turn">Null from the end of a round until the next one has been dealt.</param>
    public void ShowTurn(Player? turn)
    {
        player.ShowTurn(turn == Player.LocalPlayer);
        opponent.ShowTurn(turn == Player.Opponent);
    }

    /// <summary>A pack of cards for the player's album appears on the free felt beside the piles, and flies to the player.</summary>
    public async Task ShowCollectionPackGranted(ViewTemplate template)
    {
        var pack = table.Print.Parent!.Add("Granted pack").Size(112, 142).At(-200, 55);
        pack.Touchable = false;
        template(pack);
        pack.Scale = new(0.2f);
        pack.PlaySound("reward");
        await pack.ScaleTo(1, 0.4f).Ease(Easing.OutBack).Task;
        await pack.Stage.Delay(0.9f);
        _ = pack.ScaleTo(0.25f, 0.6f).Ease(Easing.InOutCubic);
        _ = pack.FadeTo(0, 0.15f).After(0.45f);
        await pack.FlyTo(player.avatar.Object, 0.6f).Ease(Easing.InOutCubic).Task;
        pack.Destroy();
    }

    public Task ShowDeadwood() => deadWoodBoxAnimator.Play("In", "Shown");
    public Task HideDeadwood() => deadWoodBoxAnimator.Play("Out", "Hidden");

    static readonly Machine DeadwoodMachine = new Machine()
        .Any("Shown", "In").Any("Hidden", "Out")
        .State("Hidden", new Clip(0.15f).Fade(0).Scale(0.8f))
        .State("Shown", new Clip(0.25f).Fade(1).Scale(1).Ease(Easing.OutBack));
}
