namespace GinRummy.Server;

/// <summary>The player's document: what players can ask about themselves. Each feature adds its part in its own folder.</summary>
sealed partial class Me(Visit visit) : GraphQlObject
{
    Settings Settings => visit.World.Settings;

    public string UserId => visit.Player.UserId;

    public object Profile => new
    {
        visit.Player.Name,
        AvatarURL = visit.AddressOf(visit.Player.AvatarUrl),
        ShouldUpdateProfile = visit.Player.Name == "" && visit.Player.MatchesPlayed >= Settings.NameAfterMatches
    };

    public object Xp => new
    {
        Status = new
        {
            visit.Player.Level,
            Total = Settings.TotalOf(visit.Player),
            Progression = new { Complete = Settings.StepOf(visit.Player.Level), Current = visit.Player.Experience },
        },
        UnlockedFeatures = Settings.FeatureLevels.Where(feature => feature.Value <= visit.Player.Level).Select(feature => feature.Key),
        Requirements = new
        {
            Tables = Settings.Tables.Select(table => new { table.Level, TableId = table.Id }),
            Features = Settings.FeatureLevels.Where(feature => feature.Value > visit.Player.Level)
                .Select(feature => new { Item = feature.Key, Level = feature.Value }),
        },
    };

    public object Splittests => new { Features = Settings.Features.Concat(Settings.Accounts.Features).Select(name => new { Name = name }) };

    public IEnumerable<string> OnboardingFlags => visit.Player.OnboardingFlags;

    public IEnumerable<string> TemporaryUserFlags => visit.Player.TemporaryFlags;
}
