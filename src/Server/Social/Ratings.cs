namespace GinRummy.Server;

partial record Settings
{
    public required RatingSettings Rating { get; init; }
}

/// <param name="AfterWins">How many matches players win before they are asked what they think of the game. Null: nobody is asked.</param>
/// <param name="MinStars">Players who give at least this many stars are taken to the store; the others, to people who can help.</param>
/// <param name="MostRefusals">How often players may say no before they aren't asked again.</param>
sealed record RatingSettings(int? AfterWins, int MinStars, int MostRefusals);

partial class Player
{
    /// <summary>How often the player didn't want to rate the game.</summary>
    public int RatingRefusals { get; set; }
}

partial class Me
{
    public object AppRating => new
    {
        IsAllowedToRate = visit.Player.MatchesWon >= Settings.Rating.AfterWins
            && visit.Player.RatingRefusals < Settings.Rating.MostRefusals,
        MinStarsSelection = Settings.Rating.MinStars,
    };
}

partial class Mutation
{
    [Asked]
    public object DeclineAppRating() =>
        new { Status = ++visit.Player.RatingRefusals < visit.World.Settings.Rating.MostRefusals ? "SUCCESS" : "DECLINED_COMPLETELY" };

    /// <summary>For testers, who want to be asked once more.</summary>
    [Asked]
    public object ResetAppRatingRewardDebug()
    {
        visit.Player.RatingRefusals = 0;
        return new { Status = "SUCCESS" };
    }
}
