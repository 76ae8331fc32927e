namespace GinRummy.Game;

/// <summary>A badge on the bottom bar.</summary>
/// <param name="viewKey">The item of the bottom bar that has news.</param>
/// <param name="count">The number of news items, or "!".</param>
sealed record BottomBarNotification(string viewKey, string count);

/// <summary>Knows whether a destination has news. Features bind their own.</summary>
interface IBottomBarBadge
{
    BottomBarNotification? GetBadge(AppState state);
}

sealed class NotificationHelper(IEnumerable<IBottomBarBadge> badges)
{
    public List<BottomBarNotification> GetActiveNotifications(AppState state) =>
        [.. badges.Select(badge => badge.GetBadge(state)).OfType<BottomBarNotification>()];

    public static List<BottomBarNotification> GetActiveNotificationsWithoutKey(List<BottomBarNotification> notifications, string key) =>
        notifications.FindAll(one => one.viewKey != key);
}
