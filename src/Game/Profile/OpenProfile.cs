namespace GinRummy.Game;

partial class SceneNames
{
    public const string PlayerProfile = "PlayerProfile_achievements", PlayerProfileForcedUpdate = "PlayerProfileForcedUpdate";
}

/// <summary>The player wants to see the own profile.</summary>
sealed record PlayerProfileAction : Action;

sealed class OpenPlayerProfileCommand(SceneService scenes) : ICommand<PlayerProfileAction>
{
    public void Execute(AppState state, PlayerProfileAction action) => scenes.Open(SceneNames.PlayerProfile);
}
