namespace GinRummy.Game;

sealed class ErrorMessagePopupViewInterface
{
    public readonly Label title, body;
    public readonly Button confirmButton, helpButton;
    public readonly Spinner spinner;

    public ErrorMessagePopupViewInterface(SceneObject canvas)
    {
        var panel = canvas.AddDialog(440, 320);
        title = panel.AddTitle("");
        body = panel.AddBody("");
        confirmButton = panel.AddButton("").At(Corner.Bottom, 0, 28);
        helpButton = panel.AddButton("", ButtonKind.Quiet).At(Corner.Bottom, -98, 28).Size(184, 60).Hidden();
        spinner = confirmButton.Object.AddSpinner().Size(36, 36).Hidden();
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
        if (helpText == null) return;
        widgets.helpButton.SetText(helpText).Object.Active = true;
        widgets.confirmButton.Size(184, 60).At(Corner.Bottom, 98, 28);
    }

    public void DisableConfirmButton() => widgets.confirmButton.Interactable = false;

    /// <summary>The button's text gives way until the game has gone on.</summary>
    public void ShowOpponentLeftLoadingSpinner()
    {
        widgets.confirmButton.SetText("");
        widgets.spinner.Object.Active = true;
    }
}

sealed class ErrorMessagePopupPresenter(ErrorMessagePopupView view, IPopupService popups, IEventStreamDispatcher events) : IInitializable
{
    ErrorContent? content;

    public void Initialize()
    {
        view.Confirmed.AddListener(Confirm);
        view.HelpRequested.AddListener(() => events.Enqueue(content!.Help!));
    }

    public void ShowContent(ErrorContent content)
    {
        this.content = content;
        view.ShowContent(content.Text, content.Help == null ? null : content.Text + ".help");
    }

    void Confirm()
    {
        var next = content!.Confirmed;
        // The store's page may have been closed too early, so that button stays.
        if (next is not OpenStoreAction) view.DisableConfirmButton();
        if (next is OpponentLeftConfirmedAction) view.ShowOpponentLeftLoadingSpinner();
        if (next is ConfirmGenericErrorPopupAction) popups.Close();
        events.Enqueue(next);
        // These go on from here. Every other error is over, even if the screen below has no answer to it.
        if (next is not (OpenStoreAction or OpponentLeftConfirmedAction or CloseApplicationAction or CloseErrorPopupAction))
            events.Enqueue(new CloseErrorPopupAction());
    }
}

sealed class ErrorPopupMessageMapping : IMapping
{
    public void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, OpenErrorMessagePopupCommand>()
        .AddCommand<CloseErrorPopupAction, CloseErrorPopupCommand>()
        .AddCommand<OpponentNotConnectedConfirmedAction, HandleOpponentNotConnectedCommand>();
}

/// <summary>Tells the texts what it is about, and shows them.</summary>
sealed class OpenErrorMessagePopupCommand(
    ErrorMessagePopupPresenter presenter, LocalizationService texts, WinStreakService winStreak, DeviceConfig device) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        texts.SetLocaleData(LocaleDataKeys.MatchType,
            state.challengeData.isDirectChallenge ? "challenge"
            : state.specialEventGameData.isSpecialEvent ? "specialEvent"
            : winStreak.GetProgress()?.winStreakCount == 0 ? "regular" : "regularWinStreakProgress");
        foreach (var id in new[] { LocaleDataKeys.AppError, LocaleDataKeys.GenericErrorType, LocaleDataKeys.MatchmakingErrorType }) texts.SetLocaleData(id, state.lastError.ToString());
        presenter.ShowContent(ErrorContent.Of(state.lastError, state, device));
    }
}

/// <summary>The screen below may have closed it already, or opened something else.</summary>
sealed class CloseErrorPopupCommand(IPopupService popups) : ICommand<CloseErrorPopupAction>
{
    public void Execute(AppState state, CloseErrorPopupAction action) => popups.Close(PopupNames.ErrorMessage);
}

/// <summary>Back to where the match came from.</summary>
sealed class HandleOpponentNotConnectedCommand(SceneService scenes) : ICommand<OpponentNotConnectedConfirmedAction>
{
    public void Execute(AppState state, OpponentNotConnectedConfirmedAction action)
    {
        if (!state.challengeData.isDirectChallenge) scenes.LoadMatching(false);
        else if (state.challengeData.isDirectChallengeHost) scenes.LoadSocial(false);
        else scenes.LoadHome(false);
    }
}

sealed class ErrorMessagePopupInstaller
    : PopupInstaller<ErrorPopupMessageMapping, ErrorMessagePopupViewInterface, ErrorMessagePopupView, ErrorMessagePopupPresenter>;
