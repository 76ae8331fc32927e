namespace GinRummy.Game;

sealed class ErrorMessagePopupViewInterface
{
    public readonly Label title, body;
    public readonly Button confirmButton, helpButton;

    public ErrorMessagePopupViewInterface(SceneObject canvas)
    {
        var panel = canvas.AddDialog();
        title = panel.AddTitle("");
        body = panel.AddBody("");
        (helpButton, confirmButton) = panel.AddChoice("", "");
        helpButton.Hidden();
    }
}

sealed class ErrorMessagePopupView(ErrorMessagePopupViewInterface widgets)
{
    public Signal Confirmed => widgets.confirmButton.Clicked;
    public Signal HelpRequested => widgets.helpButton.Clicked;

    public void ShowContent(string text, string? helpText)
    {
        widgets.title.SetText(text + ".title");
        widgets.body.SetText(text + ".body");
        widgets.confirmButton.SetText(text + ".button");
        if (helpText != null) widgets.helpButton.SetText(helpText).Hidden(false);
    }

    public void DisableConfirmButton() => widgets.confirmButton.Interactable = false;

    /// <summary>The button's text gives way until the game has gone on.</summary>
    public void ShowSpinner() => widgets.confirmButton.SetBusy();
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

sealed class ErrorPopupMessageMapping : IMapping
{
    public void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, OpenErrorMessagePopupCommand>()
        .AddCommand<CloseErrorPopupAction, CloseErrorPopupCommand>();
}

/// <summary>Tells the texts what it is about, and shows them.</summary>
sealed class OpenErrorMessagePopupCommand(ErrorMessagePopupPresenter presenter, LocalizationService texts) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        foreach (var id in new[] { LocaleDataKeys.AppError, LocaleDataKeys.GenericErrorType, LocaleDataKeys.MatchmakingErrorType })
            texts.SetLocaleData(id, state.lastError?.Name);
        presenter.Show(state);
    }
}

/// <summary>The screen below may have closed it already, or opened something else.</summary>
sealed class CloseErrorPopupCommand(IPopupService popups) : ICommand<CloseErrorPopupAction>
{
    public void Execute(AppState state, CloseErrorPopupAction action) => popups.Close(PopupNames.ErrorMessage);
}

sealed class ErrorMessagePopupInstaller
    : PopupInstaller<ErrorPopupMessageMapping, ErrorMessagePopupViewInterface, ErrorMessagePopupView, ErrorMessagePopupPresenter>;
