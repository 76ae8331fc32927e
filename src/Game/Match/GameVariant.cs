namespace GinRummy.Game;

/// <summary>The rules a match is played by, under the name that the servers use. "classic" is another word for "target".</summary>
readonly record struct GameVariant
{
    public static readonly GameVariant Quick = new(GameMode.Quick), Classic = new(GameMode.Classic), Oklahoma = new(GameMode.Oklahoma);

    readonly string? value;

    public GameVariant(string? text) => value = "classic".Equals(text, StringComparison.OrdinalIgnoreCase) ? "target" : text;

    public bool IsValid() => value != null;

    public static implicit operator string?(GameVariant variant) => variant.value;

    public override string ToString() => $"value: {value}";
}

/// <summary>The variants, also with and without a bonus for each round won. For players, these are the same game.</summary>
static class GameMode
{
    public const string
        Oklahoma = "oklahoma", OklahomaRoundBonus = "oklahoma_rb", OklahomaNoRoundBonus = "oklahoma_norb",
        Classic = "target", ClassicRoundBonus = "target_rb", ClassicNoRoundBonus = "target_norb",
        Quick = "quick";

    /// <summary>The variant under whose name and picture players know it.</summary>
    public static string? Displayed(string? mode) => mode switch
    {
        OklahomaRoundBonus or OklahomaNoRoundBonus => Oklahoma,
        ClassicRoundBonus or ClassicNoRoundBonus => Classic,
        _ => mode,
    };

    /// <summary>Lets texts name the rules of a match.</summary>
    public static void Describe(this LocalizationService texts, GameVariant variant) => texts.SetLocaleData(
        (LocaleDataKeys.MatchVariant, (string?)variant), (LocaleDataKeys.TableGameMode, Displayed(variant)));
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
