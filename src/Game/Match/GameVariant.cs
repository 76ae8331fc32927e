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

/// <summary>The variants with and without a round bonus, as tables name them.</summary>
static class GameMode
{
    public const string
        Quick = "quick",
        Classic = "target", ClassicRoundBonus = "target_rb", ClassicNoRoundBonus = "target_norb",
        Oklahoma = "oklahoma", OklahomaRoundBonus = "oklahoma_rb", OklahomaNoRoundBonus = "oklahoma_norb";
}

/// <summary>What a match is played for.</summary>
static class CompetitionType
{
    public const string Stakes = "", SpecialEvent = "specialEventsWinStreak";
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
