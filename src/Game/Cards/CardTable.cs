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

/// <summary>A card from the stock has reached the player's hand. The server is told, and may wait for it.</summary>
sealed record DrawAnimationFinishedAction : Action;
