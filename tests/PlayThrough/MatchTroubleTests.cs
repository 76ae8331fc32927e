using GinRummy.Framework;
using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>Matches whose connection, server or result is in trouble.</summary>
public sealed class MatchTroubleTests : SeatedTests
{
    const string Lines = "/vl/atmosphere";

    bool IsCovered => evening.Test.Find("Reconnecting").IsActive;

    void CutLine(int attempts)
    {
        evening.Backstage.Fail(new(Lines) { Status = 0, Times = attempts });
        evening.Backstage.DropSockets();
    }

    [Fact]
    public void Ten_seconds_without_a_connection_cost_no_move()
    {
        player.Play();
        CutLine(8);
        evening.Pass(3);
        Assert.True(IsCovered);
        evening.Until(() => !IsCovered, 12).Until(() => player.IsAsked);
        player.AssertTable();
        player.PlayToTheEnd();
        Assert.Equal(["result"], wishes);
    }

    [Fact]
    public void Who_has_no_network_at_all_has_what_they_won_as_soon_as_it_is_back()
    {
        foreach (var calls in new[] { "/vl", "/social" }) evening.Backstage.Fail(new(calls) { Status = 0, Times = 1000 });
        evening.Backstage.DropSockets();
        evening.Pass(10).OpponentLeaves().UntilShown("Connection lost", 70).Pass(0.5).Press("OK").UntilAt(SceneNames.Home, 5).Pass(40);
        evening.Backstage.Heal();
        evening.UntilShown("5,090", 60);
    }

    [Fact]
    public void After_a_minute_without_a_connection_the_match_is_over()
    {
        CutLine(1000);
        evening.Pass(58);
        Assert.True(IsCovered);
        evening.UntilShown("Connection lost", 10).Pass(0.5).Press("OK").UntilAt(SceneNames.Home, 10);
    }

    [Fact]
    public void Nobody_has_to_wait_for_the_connection()
    {
        CutLine(1000);
        evening.Pass(13);
        Assert.False(evening.Shows("Give up the match"));
        evening.UntilShown("Give up the match", 3).Pass(0.5).Press("Give up the match").Until(() => !evening.IsAtTable, 5);
        Assert.Equal(["back"], wishes);
    }

    [Fact]
    public void The_opponent_of_somebody_who_gives_up_without_a_connection_hears_it_soon_after_it_is_back()
    {
        foreach (var calls in new[] { "/vl", "/social" }) evening.Backstage.Fail(new(calls) { Status = 0, Times = 1000 });
        evening.Backstage.DropSockets();
        evening.UntilShown("Give up the match", 20).Pass(0.5).Press("Give up the match").Pass(6);
        Assert.True(IsRunning());
        evening.Backstage.Heal();
        evening.Until(() => !IsRunning(), 5);

        bool IsRunning() => evening.Backstage.World.Transact(() => evening.Backstage.World.Records.All<Server.RunningMatch>().Any());
    }

    [Fact]
    public void Whoever_hurries_the_end_of_a_match_and_then_skips_it_still_gets_a_late_result()
    {
        evening.Wire.Trouble = ("gameOutcomes(", TimeSpan.FromSeconds(10));
        var counting = player.Scene.Next<DeadwoodCountingStartedAction>();
        evening.Until(() =>
        {
            player.Play();
            return counting.IsCompleted;
        }, 1000).Pass(0.5).Test.TapAt(player.DiscardPile);
        evening.Pass(0.3).Test.PressKey(Key.Escape);
        evening.Until(() => wishes.Count > 0, 10);
        Assert.Equal(["result"], wishes);
    }

    [Fact]
    public async Task A_restarted_server_no_longer_has_the_table()
    {
        await evening.CloseServer();
        evening.Pass(3);
        await evening.OpenServer();
        evening.UntilShown("Connection lost", 20).Pass(1);
        // There is no match left that could be lost.
        Assert.True(ClickCross());
        evening.Press("OK").UntilShown("5,000");
    }

    [Fact]
    public void The_second_click_on_the_cross_also_closes_the_window_when_there_is_no_connection()
    {
        CutLine(1000);
        evening.Pass(8);
        Assert.False(ClickCross());
        evening.Pass(3);
        Assert.True(ClickCross());
    }

    [Fact]
    public void A_match_that_is_over_needs_no_connection()
    {
        // Without a result the player stays at the table.
        evening.Wire.Trouble = ("gameOutcomes", TimeSpan.FromSeconds(40));
        CutLine(1000);
        evening.Pass(3);
        Assert.True(IsCovered);
        // The last thing that the server says on a new connection, if the opponent has ended the match in the meantime.
        evening.Happen(new GameEndedAction(new("REGULAR_END"))).Pass(0.5);
        Assert.False(IsCovered);
        evening.Happen(new OfflineAction()).Pass(2);
        Assert.False(IsCovered);
    }

    [Fact]
    public void A_result_that_comes_late_counts_wherever_the_player_is()
    {
        evening.Wire.Trouble = ("gameOutcomes", TimeSpan.FromSeconds(40));
        evening.OpponentLeaves().UntilShown("Your opponent has left").Pass(1).Press("Continue")
            .UntilShown("No answer yet. Carry on, and we’ll keep trying.", 18).Until(() => !evening.IsAtTable, 3);
        Assert.Equal(["back"], wishes);
        Assert.Equal(0, evening.State.currentUserXpData!.currentXpValue);
        evening.Wire.Trouble = null;
        // The next match, which is lost, isn't mistaken for the previous one.
        player.SitDown(GameVariant.Quick);
        evening.Until(() => evening.State.currentUserXpData!.currentXpValue > 0
            && evening.Backstage.CardsOf(evening.State.gameState.tableId!) is [{ Length: > 0 }, ..], 60);
        evening.Backstage.Leave(evening.State.gameState.tableId!, evening.State.gameState.ownPlayerIndex);
        evening.UntilShown("Connection lost").Pass(1).Press("OK").UntilShown("Not this time");
    }

    [Fact]
    public void A_win_counts_even_if_its_result_is_refused()
    {
        evening.Backstage.Fail(new("gameOutcomes") { Status = 400, Times = 1000 });
        evening.OpponentLeaves();
        evening.UntilShown("Your opponent has left").Pass(1).Press("Continue").UntilShown("The result is missing, but your win counts.", 18)
            .Until(() => !evening.IsAtTable, 3);
        evening.Pass(1);
        Assert.Equal(5090, evening.State.softCurrencyBalance);
    }

    [Fact]
    public void Chips_that_were_won_count_even_if_no_notification_tells_of_them()
    {
        evening.Backstage.Fail(new("/social/ws/gin/v2/notification") { Status = 0, Times = 1000 });
        evening.Backstage.DropSockets();
        evening.Pass(3).Until(() => !IsCovered && player.IsAsked);
        evening.OpponentLeaves().UntilShown("Your opponent has left").Pass(1).Press("Continue").UntilAt(SceneNames.Result, 20);
        Assert.Equal(5090, evening.State.softCurrencyBalance);
        evening.UntilShown("5,090");
    }

    [Fact]
    public void A_match_that_never_began_costs_neither_chips_nor_a_streak()
    {
        evening.Test.PressKey(Key.Escape);
        evening.UntilShown("Leave the table?").Press("Leave").Until(() => !evening.IsAtTable, 6);
        evening.Backstage.SetStreak(3);
        evening.Test.Stage.Post(() => Streak.Update().Forget());
        evening.Pass(1).Backstage.Fail(new("/vl/atmosphere/gameserver") { Status = 0, Times = 1000 });
        player.SitDown(GameVariant.Quick);
        evening.UntilShown("Give up the match", 20).Pass(0.5).Press("Give up the match").Until(() => !evening.IsAtTable, 5).Pass(5);
        evening.Test.Stage.Post(() => Streak.Update().Forget());
        evening.Pass(1);
        Assert.Equal((3, 4900), (Streak.config!.currentProgress, evening.State.softCurrencyBalance));
    }
}
