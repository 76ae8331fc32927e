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

/// <summary>The animation of a drawn card has ended; the scripted first game waits for it.</summary>
sealed record DrawAnimationFinishedAction : Action;
