using System.Globalization;

namespace GinRummy.Game;

static class PlayerStatisticsCategory
{
    public const string AllTime = "alltime", Days30 = "30days";
}

/// <summary>The player's own statistics, as the server last sent them.</summary>
sealed class PlayerStatisticsService
{
    PlayerProfileStatisticsDTO[] statistics = [];
    int finished;

    public void SetData(PlayerProfileStatisticsDTO[]? data) => statistics = data ?? [];

    /// <summary>All matches up to the time when the statistics were loaded.</summary>
    public int GetGamesPlayed() =>
        int.TryParse(
            GetStatistics(statistics, PlayerStatisticsCategory.AllTime).FirstOrDefault(entry => entry.name == "matchesPlayed")?.value,
            NumberStyles.Any, CultureInfo.InvariantCulture, out var played) ? played : 0;

    /// <summary>Remembers how many matches came before this one, since the statistics may include it before its result is known.</summary>
    public void BeginMatch() => finished = Math.Max(finished, GetGamesPlayed());

    /// <returns>How many matches the player has finished.</returns>
    public int FinishMatch() => ++finished;

    public static LoadPlayerProfileResponseUserStatsEntry[] GetStatistics(IEnumerable<PlayerProfileStatisticsDTO>? statistics,
        string category) =>
        statistics?.FirstOrDefault(one => one.category == category)?.statsList ?? [];
}

sealed class KeepStatisticsCommand(PlayerStatisticsService statistics) : ICommand<UserDataReadyAction>, ICommand<ProfileDataReadyAction>
{
    public void Execute(AppState state, UserDataReadyAction action) => statistics.SetData(action.userData.statistics);

    public void Execute(AppState state, ProfileDataReadyAction action)
    {
        if (action.data.userId == state.userProfile?.serverUserId) statistics.SetData(action.data.statistics);
    }
}
