namespace GinRummy.Game;

/// <summary>The back key, or a button that does the same. It reaches the newest popup only, else the scene.</summary>
sealed record BackButtonAction : Action, ISingleAction;

/// <summary>Leads back to the scene that the player came from. Without a network they stay.</summary>
sealed class BackCommand(SceneService scenes) : ICommand<BackButtonAction>
{
    public void Execute(AppState state, BackButtonAction action)
    {
        if (state.online) scenes.Back();
    }
}

/// <summary>Closes the popup. A popup maps every action that ends it to this.</summary>
sealed class ClosePopupCommand(Popup popup) : ICommand<Action>
{
    public void Execute(AppState state, Action action) => popup.Close();
}

/// <summary>Closes the popup, if there is a network.</summary>
sealed class PopupBackCommand(Popup popup) : ICommand<BackButtonAction>
{
    public void Execute(AppState state, BackButtonAction action)
    {
        if (state.online) popup.Close();
    }
}
