namespace GinRummy.Game;

/// <summary>
/// The order in which the five areas of the table are drawn. A moving card belongs to one of them, so the area that it comes from or goes
/// to is drawn on top.
/// </summary>
sealed class GameViewElementSorter(CardsViewInterface view)
{
    readonly SceneObject player = view.playerHand, opponent = view.opponentHand, stock = view.stock.Object,
        shadow = view.oklahomaShadowCard, discard = view.discardPile;

    public void SortPlayerDrawsCardFromStock() => Sort(opponent, shadow, discard, stock, player);
    public void SortPlayerDrawsCardFromDiscardPile() => Sort(opponent, stock, shadow, discard, player);
    public void SortPlayerDiscardsCard() => Sort(player, opponent, stock, shadow, discard);
    public void SortPlayerDragsPlayerHandCard() => SortPlayerDrawsCardFromDiscardPile();
    public void SortPlayerDragsDiscardPileCard() => SortPlayerDiscardsCard();
    public void SortOpponentDrawsDiscardedCard() => Sort(player, stock, shadow, discard, opponent);
    public void SortOpponentDrawsStockCard() => Sort(player, shadow, discard, stock, opponent);
    public void SortOpponentDiscardsCard() => Sort(player, stock, opponent, shadow, discard);
    public void SortTransferCardsFromPlayerToOpponent() => Sort(stock, shadow, discard, player, opponent);

    static void Sort(params ReadOnlySpan<SceneObject> fromBelow)
    {
        foreach (var element in fromBelow) element.ToFront();
    }
}
