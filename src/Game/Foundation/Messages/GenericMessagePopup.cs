namespace GinRummy.Game;

/// <summary>A message with one button. The texts are in the player's language already.</summary>
/// <param name="confirmAction">Follows when the message is dismissed.</param>
record struct GenericMessagePopupData(string title, string body, string buttonText, Action? confirmAction = null);

partial struct AppState
{
    /// <summary>The message that the popup shows when it opens next.</summary>
    public GenericMessagePopupData genericMessagePopupData;
}

/// <summary>The player should read this.</summary>
sealed record ShowGenericMessageAction(GenericMessagePopupData message) : Action;

sealed class ShowGenericMessageReducer : IReducer<ShowGenericMessageAction>
{
    public AppState Reduce(AppState state, ShowGenericMessageAction action) => state with { genericMessagePopupData = action.message };
}

sealed class ShowGenericMessageCommand(IPopupService popups) : ICommand<ShowGenericMessageAction>
{
    public void Execute(AppState state, ShowGenericMessageAction action) => popups.Show(PopupNames.GenericMessage);
}

/// <summary>The message was dismissed, by either button.</summary>
sealed record GenericMessagePopupConfirmAction : Action;

sealed class GenericMessagePopupViewInterface
{
    public readonly Label title, body;
    public readonly Button button, closeButton;

    public GenericMessagePopupViewInterface(SceneObject canvas)
    {
        var panel = canvas.AddDialog();
        title = panel.AddTitle("");
        body = panel.AddBody("");
        button = panel.AddButton("");
        closeButton = panel.AddCloseButton();
    }
}

sealed class GenericMessagePopupView(GenericMessagePopupViewInterface widgets)
{
    public Signal onConfirmButton => widgets.button.Clicked;
    public Signal onCloseButton => widgets.closeButton.Clicked;

    public void Show(GenericMessagePopupData message)
    {
        widgets.title.SetText(message.title);
        widgets.body.SetText(message.body);
        widgets.button.SetText(message.buttonText);
    }
}

sealed class GenericMessagePopupPresenter(GenericMessagePopupView view, IEventStreamDispatcher events) : IInitializable
{
    /// <summary>The message on the screen. Another one may be stored meanwhile, for a later popup.</summary>
    public GenericMessagePopupData Message { get; private set; }

    public void Initialize()
    {
        view.onConfirmButton.AddListener(Confirm);
        view.onCloseButton.AddListener(Confirm);
    }

    public void Show(GenericMessagePopupData message) => view.Show(Message = message);

    void Confirm() => events.Enqueue(new GenericMessagePopupConfirmAction());
}

sealed class GenericMessagePopupMapping : IMapping
{
    public void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, GenericMessagePopupReadyCommand>()
        .AddCommand<GenericMessagePopupConfirmAction, HandleGenericMessageConfirmCommand>();
}

sealed class GenericMessagePopupReadyCommand(GenericMessagePopupPresenter presenter) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action) => presenter.Show(state.genericMessagePopupData);
}

/// <summary>Closes the message and starts what its sender wanted to follow.</summary>
sealed class HandleGenericMessageConfirmCommand(GenericMessagePopupPresenter presenter, IPopupService popups, IEventStreamDispatcher events)
    : ICommand<GenericMessagePopupConfirmAction>
{
    public void Execute(AppState state, GenericMessagePopupConfirmAction action)
    {
        if (presenter.Message.confirmAction is { } next) events.Enqueue(next);
        popups.Close();
    }
}

sealed class GenericMessagePopupInstaller
    : PopupInstaller<GenericMessagePopupMapping, GenericMessagePopupViewInterface, GenericMessagePopupView, GenericMessagePopupPresenter>;
