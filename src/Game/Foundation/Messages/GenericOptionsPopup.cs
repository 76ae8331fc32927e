namespace GinRummy.Game;

/// <summary>A message with two buttons, each of which leads on in its own way. The cross and the back key change nothing.</summary>
sealed class GenericOptionsPopup : PopupScreen<GenericOptionsPopupView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, GenericOptionsPopupReadyCommand>()
        .AddCommand<GenericOptionChosenAction, HandleGenericOptionCommand>()
        .AddCommand<BackButtonAction, ClosePopupCommand>();
}

partial class PopupNames { public const string GenericOptions = "Popup_Generic_Options"; }

/// <summary>The texts, already in the player's language, and what follows each button. The second is what most players want.</summary>
sealed record GenericOptionsPopupData(
    string title, string body, string firstText, string secondText, Action? firstAction = null, Action? secondAction = null);

partial struct AppState
{
    /// <summary>The question on the screen, or the last one.</summary>
    public GenericOptionsPopupData? genericOptionsPopupData;
}

/// <summary>Asks the player something, after any other question.</summary>
sealed record ShowGenericOptionsAction(GenericOptionsPopupData question) : Action;

/// <summary>It is this question's turn.</summary>
sealed record GenericOptionsDueAction(GenericOptionsPopupData question) : Action;

sealed record GenericOptionChosenAction(Action? next) : Action;

sealed class GenericOptionsReducer : IReducer<GenericOptionsDueAction>
{
    public AppState Reduce(AppState state, GenericOptionsDueAction action) => state with { genericOptionsPopupData = action.question };
}

sealed class ShowGenericOptionsCommand(IPopupService popups, Dispatcher dispatcher) : ICommand<ShowGenericOptionsAction>
{
    public void Execute(AppState state, ShowGenericOptionsAction action) =>
        popups.ShowInTurn(PopupNames.GenericOptions, new GenericOptionsDueAction(action.question),
            isNews: () => action.question != dispatcher.AppState.genericOptionsPopupData);
}

sealed class GenericOptionsPopupView(SceneObject canvas, IEventStreamDispatcher events)
{
    public void Show(GenericOptionsPopupData question)
    {
        var panel = canvas.AddDialog();
        panel.AddTitle(question.title);
        panel.AddBody(question.body);
        var (first, second) = panel.AddChoice(question.firstText, question.secondText);
        first.OnClick(() => events.Enqueue(new GenericOptionChosenAction(question.firstAction)));
        second.OnClick(() => events.Enqueue(new GenericOptionChosenAction(question.secondAction)));
        panel.AddCloseButton().OnClick(() => events.Enqueue(new BackButtonAction()));
    }
}

sealed class GenericOptionsPopupReadyCommand(GenericOptionsPopupView view) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action) => view.Show(state.genericOptionsPopupData!);
}

/// <summary>Closes the question, and goes on as the player has chosen.</summary>
sealed class HandleGenericOptionCommand(Popup popup, IEventStreamDispatcher events) : ICommand<GenericOptionChosenAction>
{
    public void Execute(AppState state, GenericOptionChosenAction action)
    {
        if (action.next != null) events.Enqueue(action.next);
        popup.Close();
    }
}
