using System.Numerics;

namespace GinRummy.Game;

/// <summary>
/// The animation of each move on the table. The methods are run by the <see cref="CardAnimationRunnerService"/>, and read the state of the
/// table only when it is their turn.
/// </summary>
sealed partial class CardAnimationService(CardTable table, CardAnimationRunnerService runner, IEventStreamDispatcher stream)
{
    /// <summary>The seconds that one of the player's cards takes to reach its place.</summary>
    const float ReorderTime = 0.46f;

    /// <summary>The seconds that a card takes from a hand to the discard pile.</summary>
    const float ThrowTime = 0.35f;

    readonly CardsViewInterface view = table.View;
    readonly PlayerCardHand hand = table.Player;
    readonly OpponentCardHand opponent = table.Opponent;
    readonly Stock stock = table.Stock;
    readonly DiscardPile discard = table.Discard;
    readonly GameViewElementSorter order = table.Order;

    /// <summary>Set in the scripted first game, which decides what can be played.</summary>
    public bool IsTutorial { get; set; }

    /// <summary>The script of the first game waits for the drawn card. No other match does.</summary>
    void NotifyDrawAnimationFinished()
    {
        if (IsTutorial) stream.Enqueue(new DrawAnimationFinishedAction());
    }

    /// <summary>Moves, turns and scales a card, unless it is already in place or being dragged.</summary>
    Task Glide(CardView card, CardPosition to, float seconds, Func<float, float>? ease = null)
    {
        var node = card.Object;
        if (node.IsHeld || IsAt(node, to) && !node.Stage.Tweens.IsMoving(node)) return Task.CompletedTask;
        node.ScaleTo(to.Scale, seconds);
        node.TurnTo(to.Rotation, seconds);
        return Arrive(card, node.SlideTo(to.Point, seconds).Ease(ease ?? Easing.Default));
    }

    /// <summary>Waits for a card to arrive, but not for one that is destroyed on its way.</summary>
    async Task Arrive(CardView card, Tween flight)
    {
        await runner.Until(flight.Task);
        if (card.IsDestroyed) Log.Warn($"A card was destroyed on its way: {card.face}");
    }

    static bool IsAt(SceneObject card, CardPosition place) =>
        Vector2.DistanceSquared(card.LocalPosition, place.Point) < 0.001f
        && MathF.Abs(card.Scale.X - place.Scale) < 0.001f
        && MathF.Abs(card.Rotation - place.Rotation) < 0.01f;
}
