namespace GinRummy.Game;

/// <summary>Whether the player may be asked to rate the game, and how many stars it takes to be sent to the store.</summary>
sealed record RatingAppStatus(bool isAllowedToRate = false, int minStarsSelection = 0);

partial record VelloranUserData
{
    [Asks("isAllowedToRate minStarsSelection")]
    public RatingAppStatus? appRating;
}

partial struct AppState { public RatingAppStatus? appRating; }
