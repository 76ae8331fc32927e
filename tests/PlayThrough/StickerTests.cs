using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

public sealed class StickerTests
{
    [Fact]
    public async Task Players_can_talk_from_the_first_deal_on_but_not_without_end()
    {
        await using var evening = await new Evening { Seed = 3 }.OpenServer();
        evening.Start().UntilShown("Play");
        // The opponent can't hear anything before the player has reached the table.
        evening.Backstage.Fail(new("/vl/atmosphere/gameserver") { Status = 0, Times = 3 });
        var player = new TablePlayer(evening, new(3)).SitDown(GameVariant.Quick);
        var heard = 0;
        player.Scene.AddListener<ChatMessageAction>((said, state) =>
        {
            if (said.value.srcUserIndex == state.gameState.ownPlayerIndex) heard++;
        });
        evening.Pass(1).Test.Tap("Chat");
        evening.Pass(0.5);
        Assert.False(evening.Test.Find("Sticker menu").Touchable);

        evening.Until(() => player.IsAsked);
        for (var i = 0; i < 5; i++)
        {
            evening.Test.Tap("Chat");
            evening.Pass(0.7).Test.Tap("Art");
            evening.Pass(0.3);
        }
        Assert.Equal(3, heard);
    }
}
