using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>The player sits at a table, and is asked for the first move of a quick match.</summary>
public abstract class SeatedTests : IAsyncLifetime
{
    private protected readonly Evening evening = new() { Seed = 3 };
    private protected readonly List<string> wishes = [];
    private protected TablePlayer player = null!;

    public async ValueTask InitializeAsync()
    {
        await evening.OpenServer();
        evening.Start().UntilShown("Play");
        player = new TablePlayer(evening, new(3)).SitDown(GameVariant.Quick);
        player.Scene.AddListener<RequestResultSceneAction>((_, _) => wishes.Add("result"));
        player.Scene.AddListener<PreviousGameSelectionRequestedAction>((_, _) => wishes.Add("back"));
        evening.Until(() => player.IsAsked);
    }

    public ValueTask DisposeAsync() => evening.DisposeAsync();

    private protected string Opponent => evening.State.gameState.opponentProfile!.name!;

    private protected WinStreakService Streak => evening.Game!.Resolve<WinStreakService>();

    private protected bool ClickCross() => ((IWindowContent)evening.Test.Stage).MayClose();
}
