namespace GinRummy.Game;

/// <summary>
/// Shows the boosters beside the "Play" button, and again when the player selects, buys or uses some. During the search, those that they have
/// chosen stay in sight.
/// </summary>
sealed class ShowBoostersCommand(MatchingView view, BoosterShelf shelf, LocalizationService texts, IEventStreamDispatcher events)
    : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        if (state.isSearching) view.Buttons.Find<BoosterRow>()?.Close();
        else if (!state.match.IsFirst) Show(shelf.Of(state, state.match.table));
    }

    void Show(BoosterData[] all)
    {
        if (all.Length > 0) (view.Buttons.Find<BoosterRow>() ?? Add()).Show(all);
    }

    BoosterRow Add()
    {
        view.Choice.Add("Question").Size(220, 26).At(Corner.Bottom, -136, 116).AddText("matching.choice", Look.OnTab).Fill();
        var place = view.Buttons.Add("Boosters").ToBack();
        place.Attach(new FitContent { Width = true, Height = false });
        return place.Attach(new BoosterRow(events, texts));
    }
}
