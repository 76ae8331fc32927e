namespace GinRummy.Game;

/// <summary>Offers a special package to players who want to save a streak but don't have enough gems.</summary>
sealed class WinStreakGems(WinStreakService streak) : IGemsOffer
{
    public (string? Section, string Place)? Find(ShopItem wanted) => streak.IsSavedBy(wanted) ? ("WIN_STREAK_GEMS", "win_streak") : null;
}
