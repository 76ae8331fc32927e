namespace GinRummy.Game;

/// <summary>The server's answer to a discard or a knock.</summary>
sealed record DiscardResponseValue
{
    /// <summary>Who discarded or knocked.</summary>
    public int responder { get; init; }

    public string? response { get; init; }
    public GameServerCard? discardedCard { get; init; }
    public string? result { get; init; }
    public GameServerMeld[]?[]? sortings { get; init; }
    public int deadwood { get; init; }

    /// <summary>Points of this round and of the game, by player.</summary>
    public int[]? score { get; init; }
    public int[]? total { get; init; }

    public GameServerMeld[]? meldsTable { get; init; }
    public GameServerMeld[]? meldsKnocker { get; init; }
    public GameServerMeld[]? meldsOpponent { get; init; }
    public int opponent { get; init; }
}

/// <summary>All that the end of a round shows after a knock, a gin or a big gin.</summary>
sealed record KnockData
{
    public Player winner { get; init; }
    public RoundResult result { get; init; }
    public Card? discardedCard { get; init; }

    public required List<List<Card>> knockerMelds { get; init; }
    public required List<Card> knockerDeadwood { get; init; }
    public required List<List<Card>> opponentMelds { get; init; }

    /// <summary>What the other player could not lay off.</summary>
    public required List<Card> opponentDeadwood { get; init; }

    /// <summary>The melds as they lie on the table after the layoff.</summary>
    public required List<List<Card>> tableMelds { get; init; }
    public required List<Card> tableMeldCards { get; init; }

    public int localPlayerOldScore { get; init; }
    public int localPlayerRoundScore { get; init; }
    public int localPlayerGameScore { get; init; }
    public int opponentOldScore { get; init; }
    public int opponentRoundScore { get; init; }
    public int opponentGameScore { get; init; }
    public int winnerRoundScore { get; init; }
    public int gameTargetScore { get; init; }

    public GameVariant gameMode { get; init; }
    public int ginBonus { get; init; }
    public int bigGinBonus { get; init; }
    public int undercutBonus { get; init; }
    public bool hasRoundBonus { get; init; }
    public int roundBonus { get; init; }
    public bool showRoundBonus { get; init; }
    public string? scoreBoxLayout { get; init; }
}

static class KnockDataHelper
{
    public static KnockData CreateKnockData(
        DiscardResponseValue response, int gameTargetScore, int localPlayerIndex, int oldPlayerScore, int oldOpponentScore, GameVariant gameMode,
        int ginBonus, int bigGinBonus, int undercutBonus, bool hasRoundBonus, int roundBonus, bool showRoundBonus, string? scoreBoxLayout)
    {
        GameServerMeld[]?[] knocker = [response.meldsKnocker], opponent = [response.meldsOpponent], table = [response.meldsTable];
        var result = RoundResultHelper.ToRoundResult(response.result);
        var other = 1 - localPlayerIndex;
        return new()
        {
            winner = GetWinner(response.responder, localPlayerIndex, result),
            result = result,
            discardedCard = response.discardedCard is { } card ? CardHelper.ToCard(card) : null,
            knockerMelds = SortingsHelper.ToMeldCards(SortingsHelper.Melds(knocker)),
            knockerDeadwood = Sorted(SortingsHelper.Deadwoods(knocker)),
            opponentMelds = SortingsHelper.ToMeldCards(SortingsHelper.Melds(opponent)),
            opponentDeadwood = Sorted(SortingsHelper.LayoffDeadwoods(opponent)),
            tableMelds = SortingsHelper.ToMeldCards(SortingsHelper.Melds(table)),
            tableMeldCards = SortingsHelper.ToDeadwoodCards(SortingsHelper.All(table)),
            localPlayerOldScore = oldPlayerScore,
            localPlayerRoundScore = Of(response.score, localPlayerIndex),
            localPlayerGameScore = Of(response.total, localPlayerIndex),
            opponentOldScore = oldOpponentScore,
            opponentRoundScore = Of(response.score, other),
            opponentGameScore = Of(response.total, other),
            winnerRoundScore = Math.Max(Of(response.score, 0), Of(response.score, 1)),
            gameTargetScore = gameTargetScore,
            gameMode = gameMode,
            ginBonus = ginBonus,
            bigGinBonus = bigGinBonus,
            undercutBonus = undercutBonus,
            hasRoundBonus = hasRoundBonus,
            roundBonus = roundBonus,
            showRoundBonus = showRoundBonus,
            scoreBoxLayout = scoreBoxLayout,
        };
    }

    /// <summary>The knocker wins, unless undercut.</summary>
    public static Player GetWinner(int knockResponder, int localPlayerIndex, RoundResult result) =>
        knockResponder == localPlayerIndex == (result != RoundResult.Undercut) ? Player.LocalPlayer : Player.Opponent;

    static List<Card> Sorted(List<GameServerCard> cards)
    {
        var sorted = SortingsHelper.ToDeadwoodCards(cards);
        sorted.Sort(CardHelper.SortCards);
        return sorted;
    }

    static int Of(int[]? points, int player) => points?.ElementAtOrDefault(player) ?? 0;
}
