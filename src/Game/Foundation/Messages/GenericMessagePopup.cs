namespace GinRummy.Game;

/// <summary>A message with one button.</summary>
sealed class GenericMessagePopup : PopupScreen<GenericMessagePopupView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, GenericMessagePopupReadyCommand>()
        .AddCommand<GenericMessagePopupConfirmAction, HandleGenericMessageConfirmCommand>();
}

partial class PopupNames
{
    public const string GenericMessage = "Popup_Generic_Message";
}

/// <summary>The message's texts, already in the player's language.</summary>
/// <param name="confirmAction">The action that follows when the message is dismissed.</param>
record struct GenericMessagePopupData(string? title, string? body, string? buttonText, Action? confirmAction = null)
{
    /// <param name="key">The first part of the keys of its three texts.</param>
    public static GenericMessagePopupData Read(LocalizationService texts, string key, Action? confirmAction = null) =>
        new(texts.Say(key + ".title"), texts.Say(key + ".body"), texts.Say(key + ".button"), confirmAction);
}

partial struct AppState
{
    /// <summary>The message on the screen, or the last one.</summary>
    public GenericMessagePopupData genericMessagePopupData;
}

/// <summary>Shows the player a message, after any others.</summary>
sealed record ShowGenericMessageAction(GenericMessagePopupData message) : Action;

/// <summary>It is this message's turn.</summary>
sealed record GenericMessageDueAction(GenericMessagePopupData message) : Action;

sealed class GenericMessageReducer : IReducer<GenericMessageDueAction>
{
    public AppState Reduce(AppState state, GenericMessageDueAction action) => state with { genericMessagePopupData = action.message };
}

sealed class ShowGenericMessageCommand(IPopupService popups, Dispatcher dispatcher) : ICommand<ShowGenericMessageAction>
{
    public void Execute(AppState state, ShowGenericMessageAction action) =>
        popups.ShowInTurn(PopupNames.GenericMessage, new GenericMessageDueAction(action.message),
            isNews: () => action.message != dispatcher.AppState.genericMessagePopupData);
}

/// <summary>The message was dismissed, by either button.</summary>
sealed record GenericMessagePopupConfirmAction : Action;

sealed class GenericMessagePopupView
{
    readonly Label title, body;
    readonly Button button;

    public GenericMessagePopupView(SceneObject canvas, IEventStreamDispatcher events)
    {
        var panel = canvas.AddDialog();
        title = panel.AddTitle("");
        body = panel.AddBody("");
        button = panel.AddButton("").OnClick(Confirm);
        button.Object.ComesByItself = true;
        panel.AddCloseButton().OnClick(Confirm);

        void Confirm() => events.Enqueue(new GenericMessagePopupConfirmAction());
    }

    public GenericMessagePopupData Message { get; private set; }

    public void Show(GenericMessagePopupData message)
    {
        Message = message;
        title.SetText(message.title ?? "");
        body.SetText(message.body ?? "");
        button.SetText(message.buttonText ?? "");
    }
}

sealed class GenericMessagePopupReadyCommand(GenericMessagePopupView view) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action) => view.Show(state.genericMessagePopupData);
}

/// <summary>Closes the message and triggers the action that was to follow it.</summary>
sealed class HandleGenericMessageConfirmCommand(GenericMessagePopupView view, Popup popup, IEventStreamDispatcher events)
    : ICommand<GenericMessagePopupConfirmAction>
{
    public void Execute(AppState state, GenericMessagePopupConfirmAction action)
    {
        if (view.Message.confirmAction is { } next) events.Enqueue(next);
        popup.Close();
    }
}
