using System.Numerics;
using GinRummy.Game;
using GinRummy.Server;
using Card = GinRummy.Game.Card;

namespace GinRummy.PlayThrough.Tests;

/// <summary>Somebody who plays matches with the mouse, and sees to it that the table shows what the server has dealt.</summary>
sealed class TablePlayer(Evening evening, Random random)
{
    const double Patience = 4;

    GameView view = null!;
    GameViewInterface widgets = null!;

    /// <summary>What the player is asked to do, until the server has heard the answer.</summary>
    string[]? asked;
    bool isDrawing;
    Card? taken;
    double tried;

    public int Tries { get; private set; }

    CardsViewInterface Cards => widgets.cardsViewInterface;
    string Match => evening.State.gameState.tableId!;
    int Seat => evening.State.gameState.ownPlayerIndex;
    double Now => evening.Test.Stage.RealTime;

    /// <summary>Finds an opponent and sits down at the table.</summary>
    public TablePlayer SitDown()
    {
        evening.UntilShown("Play").Press("Play").UntilShown("Garden Room").Pass(0.5);
        // Who is here for the first time is shown around.
        if (evening.Shows("Tap to go on")) evening.Press("Tap to go on").Pass(0.5);
        evening.Press("Garden Room").Until(() => IsAtTable);
        var scene = evening.Test.Stage.Scenes[evening.State.currentScene!]!.Find<Context>()!.Container!;
        (view, widgets) = (scene.Resolve<GameView>(), scene.Resolve<GameViewInterface>());
        Listen(scene.Resolve<DispatcherConfig>());
        return this;
    }

    void Listen(DispatcherConfig config)
    {
        config.AddListener<DrawRequestAction>((action, _) => Ask(action.value.responder, action.value.options, draws: true));
        config.AddListener<DiscardRequestAction>((action, _) =>
        {
            Ask(action.value.responder, action.value.options, draws: false);
            if (action.value.response != "") taken = action.value.response == DrawResponseType.DrawDiscardPile ? CardHelper.ToCard(action.value.drawnCard!) : null;
        });
        config.AddListener<DrawResponseAction>((action, _) => Answered(action.value.responder));
        config.AddListener<DiscardResponseAction>((action, _) => Answered(action.value.responder));

        void Ask(int who, string[] options, bool draws)
        {
            if (who != Seat) return;
            (asked, isDrawing, tried) = (options, draws, 0);
            Tries = 0;
        }

        void Answered(int who)
        {
            if (who == Seat) asked = null;
        }
    }

    public bool IsAtTable => SceneNames.Gameplay.Contains(evening.State.currentScene);

    /// <summary>Does what there is to do, if the table rests.</summary>
    public void Play()
    {
        if (asked == null || !view.IsIdle || Now < tried + Patience) return;
        tried = Now;
        if (++Tries > 3) throw new TimeoutException($"The table doesn't answer: {string.Join(", ", asked)}, {string.Join(' ', evening.Texts)}");
        if (isDrawing) Draw();
        else if (asked.Contains(DiscardResponseType.Knock)) evening.Test.TapAt(Buttons);
        else Discard();
    }

    Vector2 Buttons => evening.Test.Find("Player buttons").WorldBounds.Center;

    void Draw()
    {
        var (stock, pile, hand) = (Cards.dealerPile.Object.WorldPosition, Cards.discardPile.WorldPosition, Cards.playerHand.WorldBounds.Center);
        var source = asked![random.Next(asked.Length)];
        if (source == DrawResponseType.Pass) evening.Test.TapAt(Buttons);
        else if (random.Next(2) == 0) evening.Test.TapAt(source == DrawResponseType.DrawStockPile ? stock : pile);
        else evening.Test.Drag(source == DrawResponseType.DrawStockPile ? stock : pile, hand);
    }

    void Discard()
    {
        var held = Held.Select(card => ToServer(card.face!)).ToArray();
        var thrown = Arrangement.Of(held, taken == null ? null : ToServer(taken)).Discard ?? held.First(card => taken == null || card != ToServer(taken));
        var point = Vector2.Transform(new(-36, 0), Held.Single(card => ToServer(card.face!) == thrown).Object.ToWorld);
        if (random.Next(2) == 0) evening.Test.Drag(point, Cards.discardPile.WorldPosition);
        else
        {
            evening.Test.TapAt(point);
            evening.Until(() => view.IsIdle);
            evening.Test.TapAt(point);
        }
    }

    static Server.Card ToServer(Card card) => new((Rank)card.rank, (Suit)card.suit);

    CardView[] Held => On(Cards.playerHand);

    static CardView[] On(SceneObject area) => [.. area.Children.Select(child => child.Get<CardView>()).OfType<CardView>().Where(card => !card.IsDestroyed)];
}
