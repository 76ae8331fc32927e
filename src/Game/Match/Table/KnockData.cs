using System.Text.Json.Serialization;

namespace GinRummy.Game;

/// <summary>The server's answer to a discard or a knock.</summary>
sealed record DiscardResponseValue
{
    /// <summary>Who discarded or knocked.</summary>
    public int responder { get; init; }

    public string? response { get; init; }
    public Card? discardedCard { get; init; }

    [JsonConverter(typeof(WireText<RoundResult>))]
    public RoundResult result { get; init; }

    public Meld[][]? sortings { get; init; }
    public int deadwood { get; init; }

    /// <summary>The points of this round and of the whole game, by player.</summary>
    public int[]? score { get; init; }
    public int[]? total { get; init; }

    public Meld[]? meldsTable { get; init; }
    public Meld[]? meldsKnocker { get; init; }
    public Meld[]? meldsOpponent { get; init; }
    public int opponent { get; init; }
}

/// <summary>What a round of the match is worth, and how its end is shown.</summary>
sealed record RoundRules
{
    public int targetScore { get; init; }
    public int ginBonus { get; init; }
    public int bigGinBonus { get; init; }
    public int undercutBonus { get; init; }

    /// <summary>The bonus for each round won; 0 if the match has none.</summary>
    public int roundBonus { get; init; }
    public bool showRoundBonus { get; init; }

    /// <summary>"quick" if a match has only one round, and so no scores to add to.</summary>
    public string? scoreBoxLayout { get; init; }

    public int BonusOf(RoundResult result) => result switch
    {
        RoundResult.Gin => ginBonus,
        RoundResult.BigGin => bigGinBonus,
        RoundResult.Undercut => undercutBonus,
        _ => 0,
    };
}

/// <summary>Everything that is shown at the end of a round, after a knock, a gin or a big gin.</summary>
sealed record KnockData
{
    public Player winner { get; init; }
    public RoundResult result { get; init; }

    /// <summary>Null for a big gin, which needs no discard.</summary>
    public Card? discardedCard { get; init; }

    /// <summary>The hand of the player who has ended the round.</summary>
    public required SortedHand knocker { get; init; }

    /// <summary>The other hand. Cards that it will lay off are still among its deadwood.</summary>
    public required SortedHand other { get; init; }

    /// <summary>The knocker's melds, including the cards laid off on them.</summary>
    public required IReadOnlyList<IReadOnlyList<Card>> tableMelds { get; init; }

    /// <summary>The winner's points for this round, without bonuses.</summary>
    public int winnerRoundScore { get; init; }

    /// <summary>The winner's points in the match, before and after this round.</summary>
    public int winnerOldScore { get; init; }
    public int winnerGameScore { get; init; }

    public required RoundRules rules { get; init; }

    /// <param name="playerScore">The player's points before this round, like those of the opponent.</param>
    public static KnockData From(
        DiscardResponseValue response, int localPlayerIndex, int playerScore, int opponentScore, RoundRules rules)
    {
        var winner = GetWinner(response.responder, localPlayerIndex, response.result);
        var isPlayers = winner == Player.LocalPlayer;
        return new()
        {
            winner = winner,
            result = response.result,
            discardedCard = response.discardedCard,
            knocker = Sorted(response.meldsKnocker, MeldType.DeadwoodRank),
            other = Sorted(response.meldsOpponent, MeldType.Deadwood),
            tableMelds = SortedHand.From(response.meldsTable).melds,
            winnerRoundScore = response.score is { Length: > 0 } scores ? scores.Max() : 0,
            winnerOldScore = isPlayers ? playerScore : opponentScore,
            winnerGameScore = response.total?.ElementAtOrDefault(isPlayers ? localPlayerIndex : 1 - localPlayerIndex) ?? 0,
            rules = rules,
        };
    }

    /// <summary>Only an undercut brings the points to the other player.</summary>
    static Player GetWinner(int knockResponder, int localPlayerIndex, RoundResult result) =>
        knockResponder == localPlayerIndex == (result != RoundResult.Undercut) ? Player.LocalPlayer : Player.Opponent;

    static SortedHand Sorted(Meld[]? groups, MeldType left)
    {
        var hand = SortedHand.From(groups, left);
        return hand with { deadwood = [.. hand.deadwood.OrderBy(card => card.rank).ThenBy(card => card.suit)] };
    }
}
