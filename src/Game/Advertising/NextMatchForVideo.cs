using static GinRummy.Game.LocaleDataKeys;

namespace GinRummy.Game;

/// <summary>Lets texts say whether the player lacks the chips for another match at the same table, but a video would pay for it.</summary>
sealed class DescribeNewMatchCommand(ResultView view, TablesService tables, EntryForVideo entry, LocalizationService texts)
    : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        var last = state.resultOf.match;
        var isPaid = tables.Find(last.table?.id) is { } table && !tables.CanPay(state, table)
            && entry.Find(state with { match = last }, table) != null;
        if (Equals(texts.GetLocaleData(VideoPaysNewMatch), isPaid)) return;
        texts.SetLocaleData((VideoPaysNewMatch, isPaid), (NewMatchState, isPaid ? "rvForNewMatch" : "rematchRefused"));
        view.Ways.Update();
    }
}

partial class LocaleDataKeys
{
    public const string VideoPaysNewMatch = "rvForNewMatchAvailable", NewMatchState = "resultRematchState";
}
