namespace GinRummy.Server;

partial record Settings
{
    /// <summary>For each variant.</summary>
    public required Dictionary<string, MatchRules> Rules { get; init; }

    public required Waits Waits { get; init; }
}

/// <param name="TargetScore">The player who reaches it wins the match.</param>
/// <param name="KnockLimit">The most deadwood with which a player may knock. Null: the upcard decides.</param>
/// <param name="RoundBonus">For every round that is won.</param>
sealed record MatchRules(int TargetScore, int? KnockLimit, int GinBonus, int BigGinBonus, int UndercutBonus, int RoundBonus)
{
    public int BonusFor(RoundResult result) => RoundBonus + result switch
    {
        RoundResult.Gin => GinBonus,
        RoundResult.BigGin => BigGinBonus,
        RoundResult.Undercut => UndercutBonus,
        _ => 0,
    };
}

/// <summary>How long everything takes, in seconds.</summary>
/// <param name="Search">To look for another player, before the computer plays.</param>
/// <param name="Alone">The same, if no other player is connected.</param>
/// <param name="Nobody">The same, if the server has no computer players.</param>
/// <param name="Seating">Time to show the players to each other.</param>
/// <param name="Join">For both players to come to the table.</param>
/// <param name="Turn">To draw and to discard.</param>
/// <param name="ShownTurn">How much of it the players' clocks show.</param>
/// <param name="Dealing">Added to the first turns of a round.</param>
/// <param name="Result">Between two rounds. After a gin or an undercut it is a little longer.</param>
/// <param name="Draw">The same after a round that nobody has won.</param>
/// <param name="Away">How long a player may be disconnected before they lose the match.</param>
/// <param name="Finished">How long clients that come back still hear how a match ended.</param>
/// <param name="Thinking">How long the computer's moves take, at least and usually at most.</param>
/// <param name="Answer">The same for its answers to a sticker.</param>
sealed record Waits(
    double Search, double Alone, double Nobody, double Seating, double Join, double Turn, double ShownTurn, double Dealing, double Result,
    double Draw, double Away, double Finished, double[] Thinking, double[] Answer);
