using System.Numerics;
using GinRummy.Game;
using GinRummy.Server;
using Card = GinRummy.Game.Card;

namespace GinRummy.PlayThrough.Tests;

/// <summary>Somebody who plays matches with the mouse, and checks that the table shows what the server has dealt.</summary>
sealed class TablePlayer(Evening evening, Random random)
{
    const double Patience = 4;
    const int MaxTries = 3;

    /// <summary>They keep their high cards, and never end a round.</summary>
    public bool WantsToLose { get; init; }

    /// <summary>They now and then change how the cards are held.</summary>
    public bool IsRestless { get; init; } = true;

    GameView view = null!;
    GameViewInterface widgets = null!;

    /// <summary>What the player is asked to do, until the server has heard the answer.</summary>
    string[]? asked;

    bool isDrawing, isLineLost, isRoundOver, hasReadOfKnocks;
    Card? taken;
    double begun, tried;
    int tries;

    /// <summary>Something that belongs only to the scene, and has to be gone after it.</summary>
    public WeakReference Table => new(view);

    public GameView View => view;

    public Vector2 Stock => Cards.stock.Object.WorldPosition;
    public Vector2 DiscardPile => Cards.discardPile.WorldPosition;
    public Vector2 Hand => Cards.playerHand.WorldBounds.Center;

    CardsViewInterface Cards => widgets.cardsViewInterface;
    Vector2 Buttons => evening.Test.Find("Player buttons").WorldBounds.Center;

    /// <summary>Finds an opponent and sits down at the table.</summary>
    public TablePlayer SitDown(GameVariant variant)
    {
        var game = evening.Game!;
        var table = game.Resolve<TablesService>().tableList!.First(table => !table.IsLocked());
        evening.Test.Stage.Post(() => game.Resolve<IEventStreamDispatcher>().Enqueue(new OpenTableAction(table, variant)));
        if (variant == GameVariant.Oklahoma) evening.UntilShown("Got it, play").Pass(0.5).Press("Got it, play");
        return Join();
    }

    /// <summary>Waits for the match that was asked for.</summary>
    public TablePlayer Join()
    {
        evening.Until(() => evening.IsAtTable || evening.State.currentScene == SceneNames.Matchmaking && evening.Shows("Play"));
        if (!evening.IsAtTable) evening.Learn().Press("Play");
        return TakeSeat();
    }

    /// <summary>Sits down once an opponent is found.</summary>
    public TablePlayer TakeSeat()
    {
        evening.Until(() => evening.IsAtTable);
        var scene = evening.Test.Stage.Scenes[evening.State.currentScene!]!.Find<Context>()!.Container!;
        (view, widgets) = (scene.Resolve<GameView>(), scene.Resolve<GameViewInterface>());
        Listen(Scene = scene.Resolve<DispatcherConfig>());
        return this;
    }

    /// <summary>The dispatcher of the table's scene, for tests that want to hear what happens there.</summary>
    public DispatcherConfig Scene { get; private set; } = null!;

    void Listen(DispatcherConfig scene)
    {
        scene.AddListener<DrawRequestAction>((action, _) => Ask(action.value.responder, action.value.options, draws: true));
        scene.AddListener<DiscardRequestAction>((action, _) =>
        {
            if (action.value.response != "") taken = action.value.response == DrawResponseType.DrawDiscardPile ? action.value.drawnCard : null;
            Ask(action.value.responder, action.value.options, draws: false);
        });
        scene.AddListener<DrawResponseAction>((action, _) => Hear(action.value.responder));
        scene.AddListener<DiscardResponseAction>((action, _) =>
        {
            isRoundOver = action.value.response == DiscardResponseType.Knock;
            Hear(action.value.responder);
        });
        scene.AddListener<GameErrorAction>((_, _) => isLineLost = true);
        scene.AddListener<OfflineAction>((_, _) => isLineLost = true);
        scene.AddListener<PongAction>((_, _) => isLineLost = false);

        void Ask(int who, string[] options, bool draws)
        {
            if (who == evening.State.gameState.ownPlayerIndex) (asked, isDrawing, begun, tried, tries) = (options, draws, Now, 0, 0);
        }

        void Hear(int who)
        {
            if (who != evening.State.gameState.ownPlayerIndex) return;
            asked = null;
            hasReadOfKnocks |= IsShown("Words/Explanation");
        }
    }

    /// <summary>Whether it is the player's turn, and the table has shown it.</summary>
    public bool IsAsked => asked != null && view.IsIdle;

    /// <summary>Where to touch the card that was just taken from the discard pile.</summary>
    public Vector2 TakenCard => Free(On(Cards.playerHand).Single(card => card.face == taken));

    /// <summary>Where to touch a card that the player could discard. Of a meld, or of the others.</summary>
    public Vector2? Card(bool isMelded) =>
        IsAsked && !isDrawing && On(Cards.playerHand).FirstOrDefault(card => card.face != taken && IsInMeld(card) == isMelded) is { } card
            ? Free(card) : null;

    /// <summary>Plays on until the scene changes.</summary>
    public void PlayToTheEnd() => evening.Until(() =>
    {
        Play();
        // Beginners are told what a knock means.
        if (isRoundOver && evening.Shows("Go on")) evening.Press("Go on");
        return !evening.IsAtTable;
    }, 3000);

    /// <summary>Plays until the second round begins. From then on, a match brings something even to those who leave it.</summary>
    public void PlayFirstRound() => evening.Until(() =>
    {
        Play();
        return evening.State.gameState.roundSetupCounter > 1;
    }, 1000);

    /// <summary>Does whatever there is to do, if nothing on the table is moving.</summary>
    public void Play()
    {
        if (isLineLost) tried = Now;
        if (asked == null || !view.IsIdle || isLineLost || evening.HasServerMoved || Now < tried + Patience) return;
        if (tries == 0)
        {
            AssertTable();
            evening.Pass(0.5);
            if (asked == null || !view.IsIdle || isLineLost) return;
            AssertTurn();
        }
        if (++tries > MaxTries)
            throw new TimeoutException(
                $"The table doesn't answer ({string.Join(", ", asked)}) at {Now}: {string.Join(" | ", evening.Texts)}");
        if (IsRestless && random.Next(8) == 0) ChangeSettings();
        // A late answer may have come in the meantime.
        if (asked == null) return;
        tried = Now;
        if (isDrawing) Draw();
        else if (!WantsToLose && asked.Contains(DiscardResponseType.Knock)) evening.Test.TapAt(Buttons);
        else Discard();
    }

    /// <summary>Changes how the cards are held, or locks the melds.</summary>
    void ChangeSettings()
    {
        evening.Test.Tap("Menu");
        evening.Pass(0.5);
        // The connection may just have broken, and then there is no menu.
        if (evening.Test.Stage.Scenes.Named("Flyout") is not { } menu) return;
        if (menu.Named(random.Next(2) == 0 ? "Fan" : "Lock")?.WorldBounds is { } row) evening.Test.TapAt(new(row.Right - 30, row.Center.Y));
        evening.Test.PressKey(Key.Escape);
        // A connection that breaks closes the menu, and then the back key leaves the table.
        if (evening.Pass(1).Shows("Play on")) evening.Press("Play on");
        evening.Until(() => view.IsIdle);
    }

    double Now => evening.Test.Stage.RealTime;

    void Draw()
    {
        var wanted = asked![random.Next(asked.Length)];
        var source = wanted == DrawResponseType.DrawStockPile ? Stock : Cards.discardPile.WorldPosition;
        if (wanted == DrawResponseType.Pass) evening.Test.TapAt(Buttons);
        else if (random.Next(2) == 0) evening.Test.TapAt(source);
        else evening.Test.Drag(source, Hand);
    }

    void Discard()
    {
        var held = On(Cards.playerHand);
        // A card of a locked meld can't be thrown, although other melds may be as good.
        var arranged = Arrangement.Of(
            held.Select(card => Convert(card.face!)), taken == null ? null : Convert(taken), lying: MeldsOf(held));
        var low = WantsToLose ? arranged.Deadwood.Where(card => taken == null || card != Convert(taken)).ToArray() : [];
        var unwanted = low.Length > 0 ? low[0] : arranged.Discard;
        var thrown = held.First(card => card.face != taken && (unwanted == null || unwanted == Convert(card.face!)));
        var point = Free(thrown);
        if (random.Next(2) == 0) evening.Test.Drag(point, Cards.discardPile.WorldPosition);
        else
        {
            evening.Test.TapAt(point);
            evening.Pass(0.5);
            evening.Test.TapAt(point);
        }
    }

    /// <summary>The left edge of a card is never covered.</summary>
    static Vector2 Free(CardView card) => Vector2.Transform(new(-36, 0), card.Object.ToWorld);

    /// <summary>While it is the player's turn, nothing changes on the server.</summary>
    public void AssertTable()
    {
        var dealt = evening.Backstage.CardsOf(evening.State.gameState.tableId!);
        Assert.NotNull(dealt);
        var own = evening.State.gameState.ownPlayerIndex;
        Assert.Equal(dealt[own].Order(), On(Cards.playerHand).Select(card => Convert(card.face!)).Order());
        Assert.Equal(dealt[1 - own].Length, On(Cards.opponentHand).Length);
        Assert.All(On(Cards.opponentHand), card => Assert.False(card.Object.Named("Face")!.Get<Image>()!.Enabled));
        Assert.Equal($"{dealt[2].Length}", Cards.stock.cardCounterText.Text);
        Assert.Equal(dealt[3], On(Cards.discardPile).Select(card => Convert(card.face!)));
    }

    /// <summary>The table shows what the player can do now, how their hand is sorted, and how the match stands.</summary>
    public void AssertTurn()
    {
        var state = evening.State;
        if (state.gameState.playerTurnTimeout) return;
        var held = On(Cards.playerHand);
        var locked = isDrawing ? null : taken;
        // Of equally good melds, those that lie there stay.
        var hand = Arrangement.Of(held.Select(card => Convert(card.face!)), locked == null ? null : Convert(locked), lying: MeldsOf(held));
        foreach (var card in held)
        {
            var isInMeld = !hand.Deadwood.Contains(Convert(card.face!));
            Assert.Equal((card.face == locked, isInMeld, isInMeld && state.IsMeldProtected),
                (Has(card, "Shade"), IsInMeld(card), Has(card, "Lock")));
        }
        Assert.Equal(hand.Melds.Count > 0 && state.IsMeldProtected, IsShown("Table/Meld protection"));

        var (mayTake, mayDraw) = (asked!.Contains(DrawResponseType.DrawDiscardPile), asked.Contains(DrawResponseType.DrawStockPile));
        Assert.True(IsShown("Table/Cards/Stock") && IsShown("Table/Cards/Discard pile") && IsShown("Print/Title"));
        Assert.Equal((mayDraw, !mayDraw), (IsShown("Table/Cards/Stock/Pile/Glow"), IsShown("Table/Cards/Stock/Pile/Shade")));
        Assert.False(Cards.discardHighlight.IsActive);
        foreach (var card in On(Cards.discardPile)) Assert.False(IsInMeld(card) || Has(card, "Lock"));
        if (On(Cards.discardPile) is [.., var top]) Assert.Equal((mayTake, isDrawing && !mayTake), (Has(top, "Glow"), Has(top, "Shade")));
        Assert.Equal(state.gameState.gameMode == GameVariant.Oklahoma ? 1 : 0, On(Cards.oklahomaShadowCard).Length);
        Assert.Equal(asked.Contains(DrawResponseType.Pass) ? "table.pass" : !asked.Contains(DiscardResponseType.Knock) ? null :
            hand.EndingWithin(100) switch { Ending.BigGin => "table.bigGin", Ending.Gin => "table.gin", _ => "table.knock" }, Button);

        Assert.Equal((true, false, false), (IsShown("Player/Light"), IsShown("Opponent/Light"), IsShown("Opponent/Timer")));
        // If the connection was bad, there may be little time left.
        if (isDrawing && Now < begun + 5) Assert.Equal((true, false), (IsShown("Player/Timer"), IsShown("Player/Alarm")));
        Assert.False(IsShown("Words/Feedback") && evening.Shows("Waiting for your opponent"));
        Assert.False(hasReadOfKnocks && IsShown("Words/Explanation"));
        Assert.True(IsShown("Deadwood"));
        Assert.Contains($"{hand.Points}", evening.Test.Find("Deadwood").All<Label>().Select(label => label.Text));
        var (own, other) = (state.gameState.playerScore, state.gameState.opponentScore);
        string[] scores = state.gameState.gameMode == GameVariant.Quick ? [] : [$"Score {other} / 100", $"Score {own} / 100"];
        Assert.Equal(scores, evening.Texts.Where(text => text.StartsWith("Score", StringComparison.Ordinal)));
    }

    /// <summary>The button that the table offers beside the cards.</summary>
    public string? Button => evening.Test.Find("Player buttons").Children.SingleOrDefault(button => button.Opacity > 0)?.Name;

    bool IsShown(string path) => widgets.player.Object.Parent!.Child(path) is { IsActive: true, Opacity: > 0 };

    /// <summary>The melds as the table shows them: neighbours have different frames.</summary>
    static Server.Meld[] MeldsOf(CardView[] held)
    {
        var melds = new List<(bool Frame, List<Server.Card> Cards)>();
        foreach (var card in held.Where(IsInMeld))
        {
            var frame = Has(card, "Group1");
            if (melds.Count == 0 || melds[^1].Frame != frame) melds.Add((frame, []));
            melds[^1].Cards.Add(Convert(card.face!));
        }
        return [.. melds.Select(meld => new Server.Meld(MeldKind.Set, meld.Cards))];
    }

    static bool IsInMeld(CardView card) => Has(card, "Group1") || Has(card, "Group2");

    static bool Has(CardView card, string mark) => card.Object.Named(mark)!.Opacity > 0;

    /// <summary>The cards of an area as they are drawn, from below.</summary>
    static CardView[] On(SceneObject area) =>
        [.. area.Children.Select(child => child.Get<CardView>()).OfType<CardView>().Where(card => !card.IsDestroyed)];

    // The game and the server have suits and ranks in the same order.
    static Server.Card Convert(Card card) => new((Rank)card.rank, (Suit)card.suit);
}
