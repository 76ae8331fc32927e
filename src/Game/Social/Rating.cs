namespace GinRummy.Game;

/// <summary>Whether the player is asked to rate the game, and from how many stars on in public.</summary>
sealed record RatingAppStatus(bool isAllowedToRate = false, int minStarsSelection = 0);

partial record VelloranUserData
{
    [Asks("isAllowedToRate minStarsSelection")]
    public RatingAppStatus? appRating;
}

partial struct AppState { public RatingAppStatus? appRating; }
