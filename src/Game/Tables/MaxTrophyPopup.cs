namespace GinRummy.Game;

/// <summary>Warns the player once that they can't win any more trophies at a table.</summary>
sealed class MaxTrophyPopup : PopupScreen<MaxTrophyView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, WarnOnceCommand>()
        .AddCommand<MaxTrophyTryAnotherTableAction, ClosePopupCommand>()
        .AddCommand<MaxTrophyProceedToMatchingAction, SearchCommand>()
        .AddCommand<BackButtonAction, ClosePopupCommand>();
}

partial class PopupNames { public const string MaxTrophy = "Popup_MaxTrophy"; }

/// <summary>The player would rather play at a table where they can win trophies.</summary>
sealed record MaxTrophyTryAnotherTableAction : Action;

/// <summary>The player plays at this table, although it has no trophies left.</summary>
sealed record MaxTrophyProceedToMatchingAction : Action;

sealed class MaxTrophyView
{
    public MaxTrophyView(SceneObject canvas, Popup popup, IEventStreamDispatcher events)
    {
        var panel = canvas.AddDialog();
        panel.AddPicture("IconTrophySmall", 96);
        panel.AddTitle("maxTrophy.title");
        panel.AddBody("maxTrophy.body");
        var (play, another) = panel.AddChoice("maxTrophy.play", "maxTrophy.another");
        play.OnClick(() => events.Enqueue(new MaxTrophyProceedToMatchingAction()));
        another.OnClick(() => events.Enqueue(new MaxTrophyTryAnotherTableAction()));
        panel.AddCloseButton().OnClick(popup.Close);
    }
}

sealed class WarnOnceCommand(
    SceneObject canvas, AddTemporaryUserFlagProcess flags, LocalizationService texts, ITrackingService tracking)
    : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        texts.SetLocaleData(LocaleDataKeys.TableMaxTrophies, state.match.table?.maxTrophies ?? 0);
        canvas.WriteOnce(texts);
        flags.Execute(state.temporaryUserFlags.flags, TemporaryUserFlag.MaxTrophyPopUp).Forget();
        tracking.Track("Max_Trophy_Warning", 1, new() { ["base_entry_fee"] = state.match.table?.entryFee });
    }
}

sealed class SearchCommand(SceneService scenes) : ICommand<MaxTrophyProceedToMatchingAction>
{
    public void Execute(AppState state, MaxTrophyProceedToMatchingAction action) => scenes.Open(SceneNames.Matchmaking);
}

/// <summary>Goes to the most expensive table that the player can afford and that still has trophies, if there is one.</summary>
sealed class FindTableWithTrophiesCommand(TablesView view, TableStakes stakes) : ICommand<MaxTrophyTryAnotherTableAction>
{
    public void Execute(AppState state, MaxTrophyTryAnotherTableAction action)
    {
        var next = stakes.Of(state, view.Mode).FindLast(stake => stake.isOpen
            && !stake.table.HasMaxTrophiesReached() && stake.table.entryFee <= state.softCurrencyBalance);
        view.GlideTo(next?.table.id).Forget();
    }
}
