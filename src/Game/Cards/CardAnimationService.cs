using System.Numerics;

namespace GinRummy.Game;

/// <summary>
/// How each move looks: the choreographer of the table. Its methods are played by the <see cref="CardAnimationRunnerService"/>, and
/// look at the table when their turn has come.
/// </summary>
sealed partial class CardAnimationService(CardTable table, CardAnimationRunnerService runner, IEventStreamDispatcher stream)
{
    /// <summary>Seconds in which a card of the player finds its place.</summary>
    const float ReorderSpeed = 0.46f;

    readonly CardsViewInterface view = table.View;
    readonly PlayerCardHand hand = table.Player;
    readonly OpponentCardHand opponent = table.Opponent;
    readonly Stock stock = table.Stock;
    readonly DiscardPile discard = table.Discard;
    readonly GameViewElementSorter order = table.Order;

    /// <summary>Set in the scripted first game, which wants to know when a drawn card has arrived.</summary>
    public bool IsTutorial { get; set; }

    void NotifyDrawAnimationFinished()
    {
        if (IsTutorial) stream.Enqueue(new DrawAnimationFinishedAction());
    }

    /// <summary>Moves, turns and sizes a card, unless it lies there already or a finger holds it.</summary>
    Task Glide(CardView card, CardPosition to, float seconds, Func<float, float>? ease = null)
    {
        var node = card.Object;
        if (node.IsHeld || IsAt(node, to) && !node.Stage.Tweens.IsMoving(node)) return Task.CompletedTask;
        node.ScaleTo(to.Scale, seconds);
        node.TurnTo(to.Rotation, seconds);
        return Arrive(card, node.SlideTo(to.Point, seconds).Ease(ease ?? Easing.Default));
    }

    /// <summary>A card that leaves the table on its way keeps nobody waiting.</summary>
    async Task Arrive(CardView card, Tween flight)
    {
        await runner.Until(flight.Task);
        if (card.IsDestroyed) Log.Warn($"A card has left the table on its way: {card.face}");
    }

    static bool IsAt(SceneObject card, CardPosition place) =>
        Vector2.DistanceSquared(card.LocalPosition, place.Point) < 0.001f
        && MathF.Abs(card.Scale.X - place.Scale) < 0.001f
        && MathF.Abs(card.Rotation - place.Rotation) < 0.01f;

    /// <summary>Waits for one frame, for what has to be seen before the next step.</summary>
    Task NextFrame() => runner.Until(view.playerHand.Stage.NextFrame());
}
