using System.Numerics;
using GinRummy.PracticeTable;

namespace GinRummy.Game.Tests;

public sealed class TableTests : IDisposable
{
    readonly TestStage test = new();
    readonly GameView view;
    readonly GameViewInterface widgets;
    readonly PracticeMatch match;

    public TableTests()
    {
        widgets = test.Canvas.Attach<GameViewInterface>();
        widgets.Build(test.Canvas);
        view = new(widgets, test.Stage, new EventStream());
        match = new(view, test.Stage, new Random(7));
    }

    public void Dispose() => test.Dispose();

    CardsViewInterface Cards => widgets.cardsViewInterface;

    /// <summary>The cards of an area as they are drawn, from below.</summary>
    static CardView[] On(SceneObject area) => [.. area.Children.Select(child => child.Get<CardView>()).OfType<CardView>().Where(card => !card.IsDestroyed)];

    CardView Held(Card card) => On(Cards.playerHand).Single(held => held.face == card);

    void StartRound()
    {
        test.Stage.Post(() => match.Play().Forget());
        test.PlayUntil(() => match.IsPlayersTurn && view.IsIdle);
    }

    /// <summary>A point of a hand card that no other card covers.</summary>
    static Vector2 Free(CardView card) => Vector2.Transform(new(-36, 0), card.Object.ToWorld);

    void AssertTable()
    {
        var expected = match.Expected;
        Assert.Equal(expected.Hand, On(Cards.playerHand).Select(card => card.face));
        Assert.Equal(expected.Opponent, On(Cards.opponentHand).Length);
        Assert.Equal(expected.Pile, On(Cards.discardPile).Select(card => card.face));
    }

    [Fact]
    public void A_turn_by_taps()
    {
        StartRound();
        AssertTable();
        test.TapAt(Cards.dealerPile.Object.WorldPosition).PlayUntil(() => match.Discards.Count > 0 && view.IsIdle);
        AssertTable();
        var card = Held(match.Discards[3]);
        test.TapAt(Free(card)).Play(0.5);
        test.TapAt(Free(card)).Play(1);
        AssertTable();
    }
}
