using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

public sealed class FriendTests
{
    [Fact]
    public async Task An_opponent_becomes_a_friend_and_plays_again_and_again()
    {
        await using var evening = await new Evening
        {
            Seed = 7,
            Step = 1 / 20.0,
            Waits = """ "search": 0.2, "seating": 0.1, "result": 1, "draw": 1, "thinking": [0.1, 0.6] """,
        }.OpenServer();
        evening.Start().UntilShown("Play");
        var player = new TablePlayer(evening, new Random(7)).SitDown(GameVariant.Quick);
        var opponent = evening.State.gameState.opponentProfile!.name!;
        player.PlayToTheEnd();
        Finish(evening, () => evening.Shows("New match"));
        evening.Press("Home").Until(() => evening.State.currentScene == SceneNames.Home).Pass(2).Test.Tap("social");

        evening.UntilShown("Last opponents").Pass(1).Press("Last opponents").UntilShown("Add friend").Pass(0.5);
        evening.Press("Add friend").UntilShown("Cancel").UntilShown("is your friend now", 60).UntilShown("You’re friends").Pass(5);
        evening.Test.Tap("friends.tab.Friends");
        evening.UntilShown("New").Pass(1).Press("Play").UntilShown("Got it").Pass(1).Press("Got it").Pass(1).Press("Oklahoma").Pass(0.5);
        // The friend would like to play as well, and has asked for another game.
        var world = evening.Backstage.World;
        world.Turn(() => world.Lobby.Challenge(Array.Find(world.Computers.All, friend => friend.Name == opponent)!,
            world.Players.Find(evening.State.userProfile!.serverUserId!)!, "quick"));
        evening.Press("Challenge");
        player.TakeSeat();
        evening.Until(() => evening.State.gameState.roundSetupCounter > 0);
        Assert.Equal((opponent, GameVariant.Quick), (evening.State.gameState.opponentProfile!.name, evening.State.selectedGameMode));

        player.PlayToTheEnd();
        Finish(evening, () => evening.Shows("Rematch"));
        // This time the player invites, and pays.
        Assert.Contains("You pay <sprite=0> 100 for both", evening.Texts);
        evening.Press("Rematch").UntilShown($"Waiting for {opponent}…");
        player.TakeSeat();
        Assert.Equal((opponent, GameVariant.Quick), (evening.State.gameState.opponentProfile!.name, evening.State.selectedGameMode));
    }

    [Fact]
    public async Task A_present_for_a_friend_is_not_offered_again_while_its_answer_is_missing()
    {
        await using var evening = await new Evening { Step = 1 / 20.0 }.OpenServer();
        evening.Start().UntilShown("Play");
        var (world, player) = (evening.Backstage.World, evening.State.userProfile!.serverUserId!);
        world.Turn(() => world.Players.Find(player)!.FriendRewards = [new("gems", 9), new("gems", 7)]);
        evening.Start().UntilShown("Your friend is here").Pass(1);
        evening.Wire.Trouble = ("collectReferralReward", null);
        evening.Press("Collect").UntilShown("59").Until(() => evening.IsHome && !evening.Shows("Your friend is here"), 16);
        Assert.False(ComeHome().Shows("Your friend is here"));
        evening.Wire.Trouble = null;
        evening.Pass(10);
        ComeHome().Press("Collect").UntilShown("66");

        Evening ComeHome() =>
            evening.Pass(1).Press("Items").UntilShown("Card backs").Pass(1).Press("Home").Until(() => evening.IsHome).Pass(2);
    }

    /// <summary>Goes through everything that a match has brought.</summary>
    static void Finish(Evening evening, Func<bool> isThere) => evening.Until(() =>
    {
        foreach (var way in new[] { "Tap to go on", "Tap to open", "Collect", "Next box", "Let it go", "Continue" })
            if (evening.Shows(way))
            {
                evening.Press(way).Pass(1);
                return false;
            }
        if (!isThere()) return false;
        // A tap that comes too soon was meant for something else.
        evening.Pass(1);
        return true;
    });
}
