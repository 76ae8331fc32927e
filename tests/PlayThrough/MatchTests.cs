using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

public sealed class MatchTests
{
    [Fact]
    public async Task A_whole_match()
    {
        await using var evening = await new Evening { Seed = 3 }.OpenServer();
        evening.Start().UntilShown("5,000");
        var player = new TablePlayer(evening, new(3)).SitDown();
        evening.Until(() =>
        {
            player.Play();
            return !player.IsAtTable;
        }, 3000);
        Assert.Equal(SceneNames.Home, evening.State.currentScene);
    }
}
