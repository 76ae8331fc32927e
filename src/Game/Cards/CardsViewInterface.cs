using System.Numerics;

namespace GinRummy.Game;

/// <summary>The part of the table where cards lie, and the numbers that control how they move.</summary>
/// <remarks>
/// The five areas share one parent, whose children are drawn in the order that <see cref="GameViewElementSorter"/> gives them.
/// </remarks>
sealed class CardsViewInterface
{
    /// <summary>A dealt card first falls towards the middle of the table, then slides into its place.</summary>
    public readonly float dealDrawTimeX = 0.12f, dealMoveTimeX = 0.26f;

    /// <summary>The seconds from one dealt card to the next.</summary>
    public readonly float cardDealDelay = 0.085f;

    public readonly Func<float, float> dealEasing = Easing.InOutSine;

    public readonly int discardPilePositionSpread = 5, discardPileRotationSpread = 9;

    /// <summary>The seconds until an idle player is reminded, and from one hint to the next.</summary>
    public readonly float cardReminderStartDelay = 8, cardReminderIterationTimeout = 14;

    public readonly float archLayoutDeadwoodScale = 1, archLayoutMeldScale = 1, archLayoutMeldLockedScale = 0.94f,
        plainLayoutDeadwoodScale = 1, plainLayoutMeldScale = 1, plainLayoutMeldLockedScale = 0.94f;

    /// <summary>The card that sets the limit for a knock is too small to be taken for one of the game.</summary>
    public readonly float shadowCardScale = 0.5f;

    /// <summary>The arch of the player's hand is as high in the middle as a straight row, so that a lifted card covers no text.</summary>
    public readonly Curve playerArcCurve = new((0, -0.25f), (0.25f, 0.3f), (0.5f, 0.5f), (0.75f, 0.3f), (1, -0.25f));

    /// <summary>The arch of the opponent's hand, which is upside down from the player's point of view.</summary>
    public readonly Curve opponentArcCurve = new((0, 1), (0.25f, 0.25f), (0.5f, 0), (0.75f, 0.25f), (1, 1));

    /// <summary>The place of the meld protection button on the last card of the hand, in card sizes.</summary>
    public readonly float meldProtectionButtonOffsetX = 0.26f, meldProtectionButtonOffsetY = 0.58f;

    const float NarrowHand = 522, WideHand = 1010, PlayerHandX = -3;

    public readonly SceneObject playerHand, opponentHand, playerLayoff, opponentLayoff, discardPile, discardHighlight, oklahomaShadowCard,
        opponentPickupPosition;
    public readonly Animator opponentHandAnimator, discardPileAnimator, meldProtectionAnimator, meldBreakNotificationAnimator;
    public readonly Button meldProtectionButton;
    public readonly StockViewInterface stock;

    public CardsViewInterface(SceneObject table)
    {
        var stage = table.Stage;
        opponentPickupPosition = table.Add("Opponent's pickup").Size(0, 0).At(-142, 176);

        var areas = table.Add("Cards").Fill();
        opponentHand = areas.Add("Opponent's hand").Size(510, 46).At(0, 314);
        opponentHand.Scale = new(0.62f);
        opponentHandAnimator = opponentHand.Attach(new Animator(OpponentHandMachine));

        stock = new(areas.Add("Stock").Size(CardPictures.Size.X, CardPictures.Size.Y).At(-78, 55));
        oklahomaShadowCard = areas.Add("Shadow card").Size(0, 0).At(180, 82);
        oklahomaShadowCard.Touchable = false;

        discardPile = areas.Add("Discard pile").Size(CardPictures.Size.X, CardPictures.Size.Y).At(75, 55);
        discardPile.Meaning = CardView.Meaning;
        discardPileAnimator = discardPile.Attach(new Animator(PileMachine));
        discardPile.Add<Image>("Place").Show(CardPictures.Find(stage, "discard-place")).Fill();
        discardHighlight = discardPile.Add<Image>("Highlight").Show(CardPictures.Find(stage, "discard-light")).Fill().Hidden().Object;

        playerHand = areas.Add("Player's hand").Size(NarrowHand, 36).At(PlayerHandX, -262);
        playerLayoff = areas.Add("Player's melds").Size(0, 0).At(0, -313);
        opponentLayoff = areas.Add("Opponent's melds").Size(0, 0).At(0, 313);
        playerLayoff.Scale = opponentLayoff.Scale = new(0.9f);
        foreach (var hand in new[] { playerHand, opponentHand }) HangByCorner(hand);
        FitPlayerHand();

        meldProtectionButton = table.Add<Button>("Meld protection").Size(44, 44).At(0, 0);
        meldProtectionButton.Face =
            meldProtectionButton.Object.Add<Image>("Face").Show(CardPictures.Find(stage, "card-lock")).Size(32, 32).Object;
        meldProtectionAnimator = meldProtectionButton.Object.Attach(new Animator(LockMachine));

        var notice = table.Add<Image>("Meld protection notice").Show(Look.Menu).Size(380, 84).At(0, -122).Object;
        notice.AddText("table.meldProtection").Fill(20, 10, 20, 10);
        notice.Touchable = false;
        meldBreakNotificationAnimator = notice.Attach(new Animator(NoticeMachine));
    }

    /// <summary>Spreads the player's hand over the window, until its cards lie side by side.</summary>
    public void FitPlayerHand()
    {
        playerHand.Width = Math.Clamp(playerHand.Stage.View.Width - 18, NarrowHand, WideHand);
        playerHand.Position = playerHand.Position with { X = PlayerHandX - playerHand.Width / 2 };
    }

    /// <summary>The positions of cards are measured from the left end of their hand.</summary>
    static void HangByCorner(SceneObject hand)
    {
        hand.Position -= hand.Size * hand.Scale / 2;
        hand.Pivot = Vector2.Zero;
    }

    /// <summary>The opponent's hand steps back a little while it is the player's turn.</summary>
    static readonly Machine OpponentHandMachine = new Machine()
        .Any("Waiting", "HandWaiting").Any("Active", "HandActive")
        .State("Active", new Clip(0.25f).Move(0, 0))
        .State("Waiting", new Clip(0.25f).Move(0, 14));

    static readonly Machine PileMachine = new Machine()
        .Any("Shown", "FadeOutDisable").Any("Faded", "FadeOut")
        .State("Shown", new Clip(0.2f).Fade(1))
        .State("Faded", new Clip(0.3f).Fade(0));

    static readonly Machine NoticeMachine = new Machine()
        .Any("Enter", "Enter")
        .State("Hidden", new Clip().Fade(0))
        .State("Enter", new Clip(0.25f).Fade(1).From(0).Scale(1).From(0.9f).Ease(Easing.OutBack)).Then("NotificationShown")
        .State("NotificationShown", 3.5f).Then("Out")
        .State("Out", new Clip(0.2f).Fade(0)).Then("Hidden");

    static readonly Machine LockMachine = new Machine()
        .State("Hidden", new Clip(0.15f).Fade(0).Scale(0.6f)).Go("Shown", "isProtectionActive")
        .State("Shown", new Clip(0.2f).Fade(1).Scale(1).Ease(Easing.OutBack)).Go("Hidden", "!isProtectionActive");
}

/// <summary>
/// What is visible of the stock: a pile whose height shows how many cards are left, the card to be drawn, and the counter.
/// </summary>
sealed class StockViewInterface
{
    static readonly TextStyle Number = new(18, 700) { EqualDigits = true };

    public StockViewInterface(SceneObject stock)
    {
        var stage = stock.Stage;
        Object = stock;
        pile = stock.Add("Pile").Fill();
        pile.Meaning = CardView.Meaning;
        closed = pile.Attach<PointerCallbacks>();
        pile.Add<Image>("Glow").Show(CardPictures.Find(stage, "card-glow")).Fill().Object.Opacity = 0;
        for (var i = 3; i > 0; i--) pile.Add<Image>($"Edge{i}").Show(CardPictures.Find(stage, "stock-edge"))
            .Size(CardPictures.Size.X, CardPictures.Size.Y).At(i * 0.6f, i * -2.6f);
        back = pile.Add<Image>("Back").Show(CardPictures.Find(stage, "card-back")).Fill();
        pile.Add<Image>("Shade").Show(CardPictures.Find(stage, "card-shade")).Fill().Object.Opacity = 0;
        topCardContainer = stock.Add("Top card").Fill();
        counterImage = stock.Add<Image>("Counter").Show(CardPictures.Find(stage, "counter-plate")).Size(56, 30).At(0, -110);
        cardCounterText = counterImage.Object.Add<Label>("Number").Write("52", Number).Fill();
        pileAnimator = stock.Attach(new Animator(StockMachine));
    }

    readonly SceneObject pile;

    /// <summary>Responds to taps while no card can be drawn from the pile.</summary>
    public readonly PointerCallbacks closed;

    /// <summary>The back of the next card, which is visible when the top card has been taken.</summary>
    public readonly Image back;

    public readonly Image counterImage;
    public readonly Label cardCounterText;
    public readonly SceneObject topCardContainer;
    public readonly Animator pileAnimator;

    public SceneObject Object { get; }
    public SceneObject cardCounter => counterImage.Object;

    /// <summary>Where dealt and drawn cards come from.</summary>
    public Vector2 Top => pile.WorldPosition;

    static readonly Machine StockMachine = new Machine("Form")
        .Any("Forming", "Form").Any("Faded", "FadeOut").Any("Rest", "FadeOutDisable")
        .State("Rest", new Clip(0.2f).Fade(1).Turn("Pile", 0))
        .State("Forming", new Clip(0.3f)
            .Fade(1).During(0, 0.1f)
            .Turn("Pile", 5).During(0, 0.1f).Turn("Pile", -3).During(0.1f, 0.1f).Turn("Pile", 0).During(0.2f, 0.1f)
            .Call(0, stock => stock.PlaySound("shuffle", 0.7f))).Then("Rest")
        .State("Faded", new Clip(0.3f).Fade(0))

        .Layer("Darkener")
        .State("Bright", new Clip(0.2f).Fade("Pile/Shade", 0)).Go("Dark", "card_darkened")
        .State("Dark", new Clip(0.2f).Fade("Pile/Shade", 1)).Go("Bright", "!card_darkened")

        .Layer("Size")
        .State("High", new Clip(0.2f).Fade("Edge3", 1).Fade("Edge2", 1)).Go("Middle", "StackSize < 24")
        .State("Middle", new Clip(0.2f).Fade("Edge3", 0).Fade("Edge2", 1)).Go("Low", "StackSize < 12").Go("High", "StackSize > 23")
        .State("Low", new Clip(0.2f).Fade("Edge3", 0).Fade("Edge2", 0)).Go("Middle", "StackSize > 11")

        .Layer("Attention")
        .Any("DealerCardReminder", "card_reminder").Any("Normal", "card_normal")
        .State("Normal", new Clip(0.15f).Fade("Pile/Glow", 0)).Go("Offered", "card_offered")
        .State("Offered", new Clip(0.2f).Fade("Pile/Glow", 0.6f)).Go("Normal", "!card_offered")
        .State("DealerCardReminder", new Clip(0.4f).Fade("Pile/Glow", 1).During(0, 0.12f).Fade("Pile/Glow", 0.3f).During(0.2f, 0.2f))
            .Then("Normal");
}
