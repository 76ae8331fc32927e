namespace GinRummy.Game;

/// <summary>The back key, or a button that does the same. It only reaches the newest popup or, if there is none, the scene.</summary>
sealed record BackButtonAction : Action, ISingleAction, IMayGoUnheard;

/// <summary>One scene back. Without a network, the player stays.</summary>
sealed class BackCommand(SceneService scenes) : ICommand<BackButtonAction>
{
    public void Execute(AppState state, BackButtonAction action)
    {
        if (state.online) scenes.Back();
    }
}

/// <summary>Closes the popup. Popups map every action that closes them to this command.</summary>
sealed class ClosePopupCommand(Popup popup) : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        if (action is not BackButtonAction || !popup.IsBusy) popup.Close();
    }
}

/// <summary>Closes the popup, if there is a network.</summary>
sealed class PopupBackCommand(Popup popup) : ICommand<BackButtonAction>
{
    public void Execute(AppState state, BackButtonAction action)
    {
        if (state.online && !popup.IsBusy) popup.Close();
    }
}

sealed class ClickCrossCommand(SceneObject canvas, Popup popup) : ICommand<BackButtonAction>
{
    public void Execute(AppState state, BackButtonAction action)
    {
        if (!popup.IsBusy) canvas.Named("Close")!.Get<Button>()!.Click();
    }
}
