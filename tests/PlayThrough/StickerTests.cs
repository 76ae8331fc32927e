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

    [Fact]
    public async Task The_first_opponent_greets_and_answers_and_says_good_game_once_the_hands_lie_open()
    {
        await using var evening = await new Evening
        {
            Seed = 3,
            Settings = """ "tempers": { "friendly": { "farewell": { "goodGame": 1 } } } """,
        }.OpenServer();
        evening.Start().UntilShown("Play");
        var player = new TablePlayer(evening, new(3)).SitDown(GameVariant.Quick);
        var (heard, areHandsOpen) = (new List<string?>(), false);
        player.Scene.AddListener<ChatMessageAction>((said, state) =>
        {
            if (said.value.srcUserIndex != state.gameState.ownPlayerIndex) heard.Add(said.value.message);
        });
        player.Scene.AddListener<DeadwoodCountingStartedAction>((_, _) => areHandsOpen = true);
        evening.Until(() => player.IsAsked && heard is ["goodLuck"] && !IsTalking()).Test.Tap("Chat");
        evening.Pass(0.7).Press("Good luck!").Pass(0.3);
        Assert.Equal((true, false), (IsTalking(), evening.Test.Find("Sticker menu").Touchable));
        evening.Until(() => heard is [_, "thanks"], 4);

        evening.Until(() =>
        {
            player.Play();
            return heard is [.., "goodGame"];
        }, 300);
        Assert.False(IsTalking() || areHandsOpen);
        evening.Until(IsTalking, 10);
        Assert.True(areHandsOpen);
        // The match is over, so nobody would hear an answer.
        evening.Test.Tap("Chat");
        evening.Pass(0.5);
        Assert.False(evening.Test.Find("Sticker menu").Touchable);

        bool IsTalking() => evening.Test.Stage.Scenes.Named("Floating sticker") != null;
    }
}
