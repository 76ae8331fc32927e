namespace GinRummy.Game;

/// <summary>Tells the player what went wrong, and then continues from there.</summary>
sealed class ErrorMessagePopup : PopupScreen<ErrorMessagePopupView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, OpenErrorMessagePopupCommand>()
        .AddCommand<CloseErrorPopupAction, ClosePopupCommand>();

    protected override void Install(Bindings bindings) => bindings.Single<ErrorMessagePopupPresenter>();
}

partial class PopupNames
{
    public const string ErrorMessage = "Popup_Error_Messages";
}

sealed class ErrorMessagePopupView
{
    readonly Label title, body;
    readonly Button confirmButton, helpButton;

    public ErrorMessagePopupView(SceneObject canvas)
    {
        var panel = canvas.AddDialog();
        title = panel.AddTitle("");
        body = panel.AddBody("");
        (helpButton, confirmButton) = panel.AddChoice("", "");
        helpButton.Hidden();
    }

    public Signal Confirmed => confirmButton.Clicked;
    public Signal HelpRequested => helpButton.Clicked;

    public void ShowContent(string text, string? helpText)
    {
        title.SetText(text + ".title");
        body.SetText(text + ".body");
        confirmButton.SetText(text + ".button");
        if (helpText != null) helpButton.SetText(helpText).Hidden(false);
    }

    public void DisableConfirmButton() => confirmButton.Interactable = false;

    /// <summary>Shows a spinner instead of the button's text until the game closes the popup.</summary>
    public void ShowSpinner() => confirmButton.SetBusy();
}

sealed class ErrorMessagePopupPresenter(ErrorMessagePopupView view, DeviceConfig device, IEventStreamDispatcher events) : IInitializable
{
    AppError error = AppError.GenericError;
    Action? help;

    public void Initialize()
    {
        view.Confirmed.AddListener(Confirm);
        view.HelpRequested.AddListener(() => events.Enqueue(help!));
    }

    public void Show(AppState state)
    {
        error = state.lastError ?? error;
        help = error.Help(state, device);
        view.ShowContent(error.Text, help == null ? null : error.Text + ".help");
    }

    void Confirm()
    {
        if (error.End != ErrorEnd.Stays) view.DisableConfirmButton();
        if (error.End == ErrorEnd.Waits) view.ShowSpinner();
        if (error.Confirmed is { } next) events.Enqueue(next);
        if (error.End == ErrorEnd.Closes) events.Enqueue(new CloseErrorPopupAction());
    }
}

/// <summary>Stores the error's name, which decides how the texts are worded, and shows them.</summary>
sealed class OpenErrorMessagePopupCommand(SceneObject canvas, ErrorMessagePopupPresenter presenter, LocalizationService texts)
    : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        foreach (var id in new[] { LocaleDataKeys.AppError, LocaleDataKeys.GenericErrorType, LocaleDataKeys.MatchmakingErrorType })
            texts.SetLocaleData(id, state.lastError?.Name);
        presenter.Show(state);
        canvas.WriteOnce(texts);
    }
}
