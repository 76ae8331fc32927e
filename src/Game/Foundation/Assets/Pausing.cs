namespace GinRummy.Game;

/// <summary>Pauses downloads during a match, so that it has the network to itself.</summary>
sealed class PauseDownloadsCommand(AssetManager assets) : ICommand<GamePlayStartedAction>, ICommand<GamePlayFinishedAction>
{
    public void Execute(AppState state, GamePlayStartedAction action) => assets.SuspendRemoteLoading();
    public void Execute(AppState state, GamePlayFinishedAction action) => assets.ContinueRemoteLoading();
}
