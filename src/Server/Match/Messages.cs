namespace GinRummy.Server;

/// <summary>The moves that a player can make, as they are sent.</summary>
static class Move
{
    public const string Stock = "DRAW_STOCK_PILE", Pile = "DRAW_DISCARD_PILE", Pass = "PASS", Discard = "DISCARD", Knock = "KNOCK";
}

// What the players at a table are told. Seats are 0 and 1. Times are in whole seconds.

sealed record GameSetup(
    string Variant, int OwnPlayerIndex, int StandardTurnTime, int TurnTimeoutInSeconds, int DealingTime, int ResultDisplayTime,
    int TargetScore, int GinBonus, int BigGinBonus, int UndercutBonus, int RoundBonus);

/// <param name="TargetDeadwood">The most deadwood with which a player may knock.</param>
sealed record RoundSetup(int RoundNumber, Card TopDiscardPileCard, Group[][] Sortings, int Deadwood, int TargetDeadwood);

sealed record DrawRequest(int Responder, string[] Options);

sealed record DrawResponse(int Responder, string Response, Card? TopDiscardPileCard);

/// <param name="Response">How the card was drawn. Empty if the request is only repeated.</param>
sealed record DiscardRequest(
    int Responder, string Response, string[] Options, Card DrawnCard, Card? TopDiscardPileCard, Group[][] Sortings, int Deadwood);

/// <param name="Result">"CONTINUE", or "DRAW" if the stock is used up.</param>
/// <param name="Sortings">Sent only to the player themselves, like the deadwood.</param>
sealed record DiscardResponse(int Responder, Card DiscardedCard, string Result, Group[][]? Sortings = null, int? Deadwood = null)
{
    public string Response => Move.Discard;
}

/// <param name="Score">What the round brought, without bonuses.</param>
/// <param name="Total">The match so far, with them.</param>
sealed record KnockResponse(
    int Responder, int Opponent, Card? DiscardedCard, string Result, int Deadwood, int[] Score, int[] Total,
    Group[] MeldsKnocker, Group[] MeldsOpponent, Group[] MeldsTable)
{
    public string Response => Move.Knock;
}

sealed record RoundEnded(PlayerScore[] AccumulatedResults, PlayerScore[] GameResults);

sealed record GameEnded(string Type, PlayerScore[] AccumulatedResults, PlayerScore[] GameResults);

sealed record PlayerScore(int PlayerIndex, int Score);

/// <summary>A move is refused. The request for it is repeated.</summary>
/// <param name="Solution">What may be done instead.</param>
sealed record InvalidMove(int CurrentPlayerIndex, RefusedMove ClientAction, string Solution);

sealed record RefusedMove(string EventName, int SlotIndex, bool TurnBound, object EventProperties);

sealed record ChatMessage(int SrcUserIndex, string Message);

/// <summary>Cards that lie together.</summary>
sealed record Group(string Type, IReadOnlyList<Card> Cards)
{
    const string Loose = "DEADWOOD_RANK", LaidOpen = "DEADWOOD";

    public static Group Of(Meld meld) => new(meld.Kind == MeldKind.Set ? "SET" : "SEQUENCE", meld.Cards);

    public static Group[] Of(IReadOnlyList<Card> loose, IEnumerable<Meld> melds, bool laidOpen = false) =>
        [.. loose.Count > 0 ? [new Group(laidOpen ? LaidOpen : Loose, loose)] : Array.Empty<Group>(), .. melds.Select(Of)];
}
