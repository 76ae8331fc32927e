namespace GinRummy.Game;

/// <summary>Everything that holds cards during a match.</summary>
sealed record CardTable(
    CardsViewInterface View,
    PlayerCardHand Player,
    OpponentCardHand Opponent,
    Stock Stock,
    DiscardPile Discard,
    GameViewElementSorter Order,
    CardViewFactory Cards);

/// <summary>A drawn card has reached the player's hand. The script of the first game waits for it.</summary>
sealed record DrawAnimationFinishedAction : Action;
