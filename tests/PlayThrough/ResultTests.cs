using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

public sealed class ResultTests
{
    [Fact]
    public async Task One_match_leads_to_the_next()
    {
        await using var evening = await new Evening
        {
            Seed = 5,
            Step = 1 / 20.0,
            Waits = """ "search": 0.2, "seating": 0.1, "result": 1, "draw": 1, "thinking": [0.1, 0.6] """,
        }.OpenServer();
        evening.Start().UntilShown("Play");
        var player = new TablePlayer(evening, new Random(5)).SitDown(GameVariant.Quick);
        for (var matches = 0; matches < 3; matches++)
        {
            player.PlayToTheEnd();
            Assert.Equal(SceneNames.Result, evening.State.currentScene);
            // Goes through everything that comes before the next match: a new level, boxes, a lost streak.
            evening.Until(() =>
            {
                foreach (var way in new[] { "Tap to go on", "Tap to open", "Collect", "Next box", "Let it go", "New match", "Continue" })
                    if (evening.Shows(way))
                    {
                        evening.Press(way).Pass(1);
                        break;
                    }
                return evening.State.currentScene != SceneNames.Result;
            });
            player.TakeSeat();
        }
    }
}
