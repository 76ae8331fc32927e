namespace GinRummy.Game;

/// <summary>
/// The way back to today's bonus for players who have left its cards lying. If they never pick one, their days in a row end tonight.
/// </summary>
sealed class DailyBonusShortcut(ConsecutiveActivityBonusService bonus) : IHomeShortcut
{
    public string Name => "DailyBonus";

    public HomeItem? Find(AppState state) => bonus.WaitsForPlayer
        ? new("OfferChipWeek", "home.shortcuts.dailyBonus.label", "home.shortcuts.dailyBonus.note",
            new TakeShortcutAction(SceneNames.DailyBonus))
        { Badge = "!" }
        : null;
}
