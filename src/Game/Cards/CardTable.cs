namespace GinRummy.Game;

/// <summary>All that holds cards while a match is played.</summary>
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
