using System.Text.Json.Nodes;
using GinRummy.Framework;
using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>Players who leave a match, close its window, or are too slow, and those who stay to its end.</summary>
public sealed class LeavingTests : SeatedTests
{
    [Fact]
    public async Task Closing_the_window_in_the_middle_of_a_match_loses_it()
    {
        evening.Backstage.SetStreak(3);
        evening.Quit();
        await evening.CloseServer();
        await evening.OpenServer();
        evening.Start().Until(() => evening.IsHome);
        Assert.True(Streak.config!.lastGameLost);
    }

    [Fact]
    public void Whoever_has_been_away_for_too_long_starts_the_game_again_even_if_a_match_was_lost_by_that()
    {
        evening.Test.Minimise();
        evening.Pass(700).Test.Restore();
        evening.UntilShown("Time’s up").Pass(1).Press("OK").UntilShown("Welcome back");
    }

    [Fact]
    public void Whoever_runs_out_of_time_reads_that_their_streak_ends_whatever_messages_come_before_and_after()
    {
        player.Play();
        evening.Backstage.SetStreak(3);
        evening.Test.Stage.Post(() => Streak.Update().Forget());
        evening.Happen(new ShowGenericErrorAction(AppError.BuddyInvitationLimit)).UntilShown("Too many invitations")
            .Until(() => Streak.config!.lastGameLost, 300)
            .Happen(new ShowGenericErrorAction(AppError.AppTooLongInBackgroundError)).Press("OK").UntilShown("Time’s up")
            .Happen(new ShowGenericErrorAction(AppError.BuddyInvitationLimit));
        Assert.Contains("Your time ran out twice, so this one goes to your opponent, and your win streak ends.", evening.Pass(1).Texts);
    }

    [Fact]
    public async Task At_a_server_without_streaks_nobody_who_runs_out_of_time_reads_of_one()
    {
        await using var other = await new Evening { Seed = 3 }.OpenServer();
        other.Start().Wire.Reword = answer => (((answer as JsonObject)?["data"] as JsonObject)?["me"] as JsonObject)?.Remove("winStreak");
        other.UntilShown("Play");
        new TablePlayer(other, new(3)).SitDown(GameVariant.Quick);
        other.UntilShown("Time’s up", 300);
        Assert.Contains("Your time ran out twice, so this one goes to your opponent. On to the next!", other.Pass(1).Texts);
    }

    [Fact]
    public void A_click_on_the_cross_of_the_window_asks_first_and_a_second_one_closes_it()
    {
        // Whoever clicks again and again answers nothing.
        for (var i = 0; i < 5; i++)
        {
            Assert.False(ClickCross());
            evening.Pass(0.36);
        }
        evening.UntilShown("Play on").Pass(1).Press("Play on").Pass(1);
        Assert.False(ClickCross());
        evening.UntilShown("Play on").Pass(1);
        Assert.True(ClickCross());
        evening.Press("Leave").Until(() => evening.Test.Window.IsClosed, 1);
    }

    [Fact]
    public void Players_who_are_too_slow_once_carry_on_with_the_next_turn_but_twice_and_they_are_out()
    {
        var music = evening.Test.Find("music-table-short").Get<SoundSource>()!;
        var volume = music.Mixer!.Volume;
        var ticking = evening.Test.Find("Player").Find<SoundSource>()!;
        evening.Until(() => ticking.IsPlaying, 60).Pass(1);
        Assert.InRange(music.Mixer.Volume, 0, volume / 2);
        evening.UntilShown("Out of time. Once more, and the match is lost", 15).Pass(1);
        Assert.Equal((false, volume), (ticking.IsPlaying, music.Mixer.Volume));
        evening.Until(() => player.IsAsked);
        player.AssertTable();
        player.Play();
        evening.Backstage.SetStreak(3);
        evening.Test.Stage.Post(() => evening.Game!.Resolve<WinStreakService>().Update().Forget());
        evening.UntilShown("Time’s up", 300).Press("OK").Until(() => !evening.IsAtTable, 5);
        // They have read that their streak is over, but they keep what it brought.
        evening.Until(() => evening.Game!.Resolve<InventoryService>().GetItem("box_common") is { amount: 1 }, 5);
    }

    [Fact]
    public void A_turn_ends_in_time_even_if_the_machine_is_held_up_as_the_clock_begins_to_tick()
    {
        var end = player.Scene.Next<PlayerTimerExceededAction>();
        evening.Pass(45).Test.Frame(5);
        evening.Until(() => end.IsCompleted, 11);
    }

    [Fact]
    public void The_clock_stops_ticking_when_the_server_refuses_a_move_and_asks_again()
    {
        var ticking = evening.Test.Find("Player").Find<SoundSource>()!;
        var music = evening.Test.Find("music-table-short").Get<SoundSource>()!.Mixer!;
        evening.Until(() => ticking.IsPlaying, 60).Happen(new KnockButtonClickedAction()).Pass(2);
        Assert.Equal((false, AudioManager.MusicVolume), (ticking.IsPlaying, music.Volume));
    }

    [Fact]
    public void Whoever_reaches_for_the_stock_as_their_time_runs_out_cannot_touch_their_cards_before_the_next_draw()
    {
        player.Play();
        evening.Until(() => player.IsAsked && player.View.IsStockAvailable);
        var (isOver, touched) = (false, false);
        player.Scene.AddListener<PlayerTimerExceededAction>((_, _) => isOver = true);
        player.View.onPlayerCardGotSelected.AddListener(() => touched = true);
        evening.Until(() => isOver);
        // The server has ended the turn, but the table doesn't know it yet.
        evening.Wire.Settle();
        evening.Test.Press(player.Stock).Move(player.Hand).Frame().Release(player.Hand);
        evening.Pass(1).Until(() => player.IsAsked).Pass(1).Test.TapAt(player.Hand);
        Assert.False(touched);
    }

    bool IsWarned => evening.Test.Find("Feedback").Opacity > 0 && evening.Shows("Out of time. Once more, and the match is lost");

    [Fact]
    public void Whoever_comes_back_to_the_table_reads_that_their_time_was_up()
    {
        var passes = new DrawResponseAction(
            new() { responder = 1 - evening.State.gameState.ownPlayerIndex, response = DrawResponseType.Pass });
        evening.Until(() => IsWarned, 70).Happen(passes).Until(() => player.IsAsked).Pass(30);
        Assert.True(IsWarned);
        player.Play();
        evening.Pass(1).Happen(passes).UntilShown($"{Opponent} passes", 3);
    }

    [Fact]
    public void Whoever_comes_back_in_the_next_round_reads_that_their_time_was_up() =>
        evening.Until(() => IsWarned, 70).Happen(new RoundSetupAction(new() { sortings = [] }))
            .Until(() => !IsWarned).Until(() => IsWarned);

    [Fact]
    public async Task Of_an_opponent_who_is_too_slow_nobody_reads_that_they_pass_or_have_left()
    {
        await using var other = await new Evening { Seed = 3, Waits = """ "thinking": [1000, 1000] """ }.OpenServer();
        other.Start().UntilShown("Play");
        var patient = new TablePlayer(other, new(3)).SitDown(GameVariant.Quick);
        var (hasPassed, said) = (false, new HashSet<string>());
        patient.Scene.AddListener<DrawResponseAction>((action, state) =>
            hasPassed |= action.value is { response: DrawResponseType.Pass } passed && passed.responder != state.gameState.ownPlayerIndex);
        var name = other.State.gameState.opponentProfile!.name;
        other.Until(() =>
        {
            patient.Play();
            said.UnionWith(other.Texts.Where(text => text.StartsWith($"{name} ")));
            return other.Shows("Your opponent’s time is up");
        }, 300);
        Assert.True(hasPassed);
        Assert.Equal([$"{name} ran out of time"], said);
    }

    [Fact]
    public void A_player_whose_opponent_leaves_has_won()
    {
        evening.Reword("error.opponentLeft.body", """<bool var="result.playerWon"><true>You win</true></bool>""");
        evening.OpponentLeaves().UntilShown("Your opponent has left").Pass(10);
        Assert.True(evening.Shows("You win"));
        Assert.True(evening.IsAtTable && evening.State.gameState.playerWon);
        evening.Press("Continue").Until(() => !evening.IsAtTable, 5);
        Assert.Equal(["result"], wishes);
    }

    [Fact]
    public void Players_who_were_away_for_too_long_have_lost_and_are_told_so()
    {
        var clock = evening.Test.Find("Player").Find<SoundSource>()!;
        evening.Until(() => clock.IsPlaying, 60);
        evening.Backstage.Leave(evening.State.gameState.tableId!, evening.State.gameState.ownPlayerIndex);
        evening.UntilShown("Connection lost").Pass(1);
        Assert.False(clock.IsPlaying);
        evening.Press("OK").UntilShown("Not this time");
        Assert.Equal(["result"], wishes);
    }

    [Fact]
    public void Players_who_only_think_about_leaving_play_on_to_the_result()
    {
        evening.Test.PressKey(Key.Escape);
        evening.UntilShown("Leave the table?").Press("Play on").Until(() => !evening.Shows("Leave the table?"));
        player.PlayToTheEnd();
        Assert.Equal(["result"], wishes);
    }

    [Theory]
    [InlineData(1), InlineData(0)]
    public void The_question_whether_to_leave_closes_when_the_match_ends_even_if_it_is_still_loading(double seconds)
    {
        evening.Happen(new BackButtonAction()).Pass(seconds).Happen(new GameEndedAction(new("REGULAR_END"))).Pass(0.03);
        Assert.False(evening.Shows("Leave the table?"));
    }

    [Theory]
    [InlineData(true), InlineData(false)]
    public void Nobody_has_to_watch_how_the_points_of_a_finished_match_are_counted(bool skips)
    {
        var end = player.Scene.Next<GameEndedAction>();
        evening.Until(() =>
        {
            player.Play();
            return end.IsCompleted;
        }, 3000);
        if (skips) evening.Until(() => player.Button == "table.skip", 10).Pass(0.5).Test.Tap("Player buttons");
        else evening.Test.PressKey(Key.Escape);
        evening.Until(() => evening.State.gameState.hasLayoffSkipped, 1);
        Assert.False(evening.Shows("Leave the table?"));
        evening.UntilAt(SceneNames.Result, 4);
    }

    [Fact]
    public void Leaving_does_not_take_long()
    {
        evening.Test.PressKey(Key.Escape);
        evening.UntilShown("Leave the table?").Press("Leave").Until(() => !evening.IsAtTable, 6);
        Assert.Equal(["back"], wishes);
    }
}
