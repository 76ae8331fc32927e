namespace GinRummy.Game;

/// <summary>During a match the network belongs to the match: no downloads.</summary>
sealed class PauseDownloadsCommand(AssetManager assets) : ICommand<GamePlayStartedAction>, ICommand<GamePlayFinishedAction>
{
    public void Execute(AppState state, GamePlayStartedAction action) => assets.SuspendRemoteLoading();
    public void Execute(AppState state, GamePlayFinishedAction action) => assets.ContinueRemoteLoading();
}
