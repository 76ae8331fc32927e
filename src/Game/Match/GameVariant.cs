namespace GinRummy.Game;

/// <summary>The rules a match is played by, under the name that the servers use. "classic" is another word for "target".</summary>
readonly record struct GameVariant
{
    public static readonly GameVariant Quick = new("quick"), Classic = new("target"), Oklahoma = new("oklahoma");

    readonly string? value;

    public GameVariant(string? text) => value = "classic".Equals(text, StringComparison.OrdinalIgnoreCase) ? "target" : text;

    public bool IsValid() => value != null;

    public static implicit operator string?(GameVariant variant) => variant.value;

    public override string ToString() => $"value: {value}";
}

/// <summary>What the servers call matches that aren't played for a table's stakes.</summary>
static class CompetitionType
{
    public const string SpecialEvent = "specialEventsWinStreak";
}

/// <summary>Where the player asked for the match.</summary>
static class ResultFlowMatchType
{
    public const string
        NewMatch = "new_match",
        ResultFlowRematch = "result_flow_rematch",
        ResultFlowNewMatch = "result_flow_new_match",
        NewMatchSameStake = "result_flow_new_match_same_stake",
        NewMatchHigherStake = "result_flow_new_match_higher_stake",
        FTUEFirstGame = "ftue_first_game";
}
