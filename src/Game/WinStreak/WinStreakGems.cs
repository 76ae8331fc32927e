namespace GinRummy.Game;

/// <summary>Who wants to save a streak and lacks gems is offered a package made for that.</summary>
sealed class WinStreakGems(WinStreakService streak) : IGemsOffer
{
    public (string? Section, string Place)? Find(ShopItem wanted) => streak.IsSavedBy(wanted) ? ("WIN_STREAK_GEMS", "win_streak") : null;
}
