using System.Runtime.CompilerServices;
using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>Whole matches, played with the mouse against the computer.</summary>
public sealed class MatchTests
{
    static readonly int Matches = int.Parse(Environment.GetEnvironmentVariable("MATCHES") ?? "3");

    /// <summary>The scenes that can follow a match.</summary>
    static readonly string[] AfterMatch = [SceneNames.Result, SceneNames.Home];

    /// <summary>MATCHES=300 looks for rare faults.</summary>
    [Fact]
    public void Matches_are_played_to_the_end_whatever_the_connection_does() => Crowd.Play(..Matches, (evening, random) =>
    {
        evening.UntilShown("Play");
        var table = Play(evening, random);
        // The stage remembers what was last touched, and the last message to the table may take a while.
        evening.Test.TapAt(new(5, 700));
        evening.Pass(60);
        GC.Collect();
        Assert.False(table.IsAlive, "Something still holds the table");
    });

    [Fact]
    public async Task Whoever_wonders_whether_to_leave_is_told_when_it_begins_to_cost_something()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("Play").Change((_, player) => player.Trophies["1"] = 20);
        evening.Start().UntilShown("Play");
        evening.Wire.Trouble = ("gameserver", TimeSpan.FromSeconds(4));
        new TablePlayer(evening, new(1)).SitDown(GameVariant.Quick);
        evening.Pass(1).Test.PressKey(Key.Escape);
        var opponent = evening.UntilShown("Leave the table?").State.gameState.opponentProfile!.name;
        Assert.Contains($"{opponent} isn’t here yet. If you leave now, it costs you nothing.", evening.Texts);
        evening.UntilShown($"If you leave now, {opponent} wins, and you lose a trophy. You don’t get your entry back. You get nothing for a match before its first round is over.", 8);
    }

    [Fact]
    public async Task Whoever_touches_what_cannot_be_played_is_told_why()
    {
        await using var evening = await new Evening { Seed = 1 }.OpenServer();
        evening.Start().UntilShown("Play");
        var player = new TablePlayer(evening, new(3)).SitDown(GameVariant.Quick);
        evening.Until(() => player.IsAsked).Test.TapAt(player.Stock);
        evening.UntilShown("Take the open card, or pass", 1).Press("Pass").Pass(1).Until(() => player.IsAsked).Test.TapAt(player.DiscardPile);
        evening.UntilShown("Now draw from the stock", 1).Test.TapAt(player.Hand);
        evening.UntilShown("First take a card", 1).Test.TapAt(player.Stock);
        evening.Until(() => player.Card(isMelded: false) != null).Test.TapAt(player.Stock);
        evening.UntilShown("Now discard a card", 1);
        player.Play();
        evening.Pass(1).Until(() => player.IsAsked).Test.TapAt(player.DiscardPile);
        evening.Until(() => player.Card(isMelded: false) != null).Test.TapAt(player.TakenCard);
        evening.UntilShown("Just taken: discard another card", 1).Pass(3).Test.TapAt(player.Stock);
        evening.UntilShown("Now discard a card", 1);
    }

    [Fact]
    public async Task Beginners_read_what_is_new_at_the_end_of_a_round_once_and_whoever_has_knocked()
    {
        await using var evening = await new Evening { Seed = 3 }.OpenServer();
        evening.Start().UntilShown("Play");
        foreach (var isDue in ExplainRoundEndCommand.FirstTimes) evening.Game!.Resolve<ILocalStorage>().Set(isDue, true);
        var player = new TablePlayer(evening, new(3)).SitDown(GameVariant.Quick);
        evening.Until(() => player.IsAsked);
        var own = evening.State.gameState.ownPlayerIndex;
        Assert.Equal("table.knock.laidOff", ReadAtEnd(own, RoundResult.Knock));
        Assert.Equal("table.knock.undercut", ReadAtEnd(1 - own, RoundResult.Undercut));
        Assert.Null(ReadAtEnd(own, RoundResult.Knock));

        string? ReadAtEnd(int knocker, RoundResult result)
        {
            Card[] twos = [.. Enumerable.Range(0, 4).Select(suit => new Card(CardRank.Two, (CardSuit)suit))];
            evening.Happen(new DiscardResponseAction(new()
            {
                responder = knocker, response = DiscardResponseType.Knock, result = result,
                meldsKnocker = [new() { type = MeldType.Set, cards = twos[1..] }],
                meldsOpponent = [new() { type = MeldType.Deadwood, cards = twos[..1] }],
                meldsTable = [new() { type = MeldType.Set, cards = twos }],
            })).Pass(5);
            var texts = evening.Game!.Resolve<LocalizationService>();
            string[] explained = ["table.knock.opponents", "table.knock.laidOff", "table.knock.undercut"];
            var read = explained.SingleOrDefault(text => evening.Shows(texts.Say(text)));
            evening.Until(() => player.View.IsIdle);
            return read;
        }
    }

    [Fact]
    public async Task Whoever_has_read_what_a_knock_means_still_has_all_the_time_that_the_clock_shows()
    {
        await using var evening = await new Evening { Seed = 3 }.OpenServer();
        evening.Start().UntilShown("Play");
        foreach (var isDue in ExplainRoundEndCommand.FirstTimes) evening.Game!.Resolve<ILocalStorage>().Set(isDue, true);
        var player = new TablePlayer(evening, new(3)) { WantsToLose = true, IsRestless = false }.SitDown(GameVariant.Oklahoma);
        evening.Until(() =>
        {
            player.Play();
            return evening.State.gameState.roundSetupCounter > 1;
        }, 1000);
        var (shown, real) = (player.Scene.Next<PlayerTimerExceededAction>(), player.Scene.Next<TurnTimeoutAction>());
        evening.Until(() => real.IsCompleted, 120);
        Assert.True(shown.IsCompleted);
    }

    [Fact]
    public async Task Whoever_has_seen_enough_of_how_a_round_ended_clicks_on_the_table_and_gets_the_next_cards()
    {
        await using var evening = await new Evening { Seed = 3 }.OpenServer();
        evening.Start().UntilShown("Play");
        var player = new TablePlayer(evening, new(3)).SitDown(GameVariant.Classic);
        var counting = player.Scene.Next<DeadwoodCountingStartedAction>();
        evening.Until(() =>
        {
            player.Play();
            return counting.IsCompleted;
        }, 1000);
        // Nobody waits between two clicks to see whether the first one counts.
        for (var clicks = 0; clicks < 4; clicks++) evening.Pass(0.2).Test.TapAt(player.DiscardPile);
        evening.Until(() => evening.State.gameState.roundSetupCounter > 1, 0.5).Until(() => player.View.IsIdle, 7);
        Assert.Equal(1, evening.Test.Stage.TimeScale);
    }

    [Fact]
    public async Task How_players_hold_their_cards_and_what_they_hear_can_be_changed_at_the_table_and_stays_so()
    {
        await using var evening = await new Evening { Seed = 3 }.OpenServer();
        evening.Start().UntilShown("Play");
        var player = PlayUntilMeld();
        Assert.Equal(["Music", "Sound"], SwitchedOn());
        // The first touch on a meld locks all melds, and says so.
        TouchMeld();
        evening.Until(() => player.View.IsExplainingLock, 1).Pass(5);
        TouchMeld();
        evening.UntilShown("Melds are locked: open the lock", 1);
        Assert.Equal(["Music", "Sound", "Lock"], SwitchedOn());
        evening.Test.Tap("Meld protection");
        Assert.Equal(["Music", "Sound"], SwitchedOn());
        Assert.Equal(["Fan", "Lock"], SwitchedOn("Music", "Sound", "Fan", "Lock"));
        player.AssertTurn();
        Assert.True(IsFan());

        evening.OpponentLeaves().UntilShown("Continue").Pass(1).Press("Continue").UntilAt(SceneNames.Result).Start().UntilShown("Play");
        player = PlayUntilMeld();
        Assert.True(IsFan());
        Assert.Equal(["Fan"], SwitchedOn("Lock"));
        // The player knows by now what the lock does.
        TouchMeld();
        evening.Pass(1);
        Assert.False(player.View.IsExplainingLock);

        TablePlayer PlayUntilMeld()
        {
            var player = new TablePlayer(evening, new(3)) { IsRestless = false }.SitDown(GameVariant.Classic);
            evening.Until(() =>
            {
                if (player.Card(isMelded: true) != null) return true;
                player.Play();
                return false;
            }, 300).Pass(1);
            return player;
        }

        void TouchMeld() => evening.Test.TapAt(player.Card(isMelded: true)!.Value);

        bool IsFan() => evening.Test.Find("Player's hand").Children[0].Rotation != 0;

        // Flips some switches of the menu, and opens it again to see which ones are on.
        string[] SwitchedOn(params string[] flipped)
        {
            var menu = Open();
            foreach (var row in flipped) evening.Test.TapAt(menu.Named(row)!.WorldBounds.Center);
            Close();
            string[] rows = [.. Open().All<Switch>().Where(row => row.IsOn).Select(row => row.Object.Parent!.Name)];
            Close();
            return rows;
        }

        SceneObject Open()
        {
            evening.Pass(0.5).Test.Tap("Menu");
            return evening.Pass(0.5).Test.Find("Flyout");
        }

        void Close()
        {
            evening.Test.PressKey(Key.Escape);
            evening.Pass(0.5);
        }
    }

    [MethodImpl(MethodImplOptions.NoInlining)]
    static WeakReference Play(Evening evening, Random random)
    {
        GameVariant[] variants = [GameVariant.Classic, GameVariant.Quick, GameVariant.Oklahoma];
        // Sometimes the table can't be reached at first.
        if (random.Next(3) == 0) evening.Backstage.Fail(new("/vl/atmosphere/gameserver") { Status = 0, Times = random.Next(1, 9) });
        var player = new TablePlayer(evening, random).SitDown(variants[random.Next(3)]);
        evening.Wire.Storm = random.Next(2) == 0 ? null : random;
        // Players who come to the table too late get another opponent. For that the connection has to be good again.
        player.Scene.AddListener<JoinTimeoutAction>((_, _) => evening.Wire.Storm = null);
        var (cut, look, isSearching) = (random.Next(60), 0.0, false);
        evening.Until(() =>
        {
            // The search can fail as well, if the game still takes the network for lost.
            isSearching |= evening.State.currentScene == SceneNames.Matchmaking;
            if (isSearching && evening.IsAtTable)
            {
                player.TakeSeat();
                isSearching = false;
            }
            player.Play();
            var now = evening.Test.Stage.RealTime;
            if (now > look)
            {
                // The connection was lost, the opponent never came, or the player was away for too long.
                if (evening.Shows("OK")) evening.Press("OK");
                look = now + 2;
            }
            if (now > cut)
            {
                evening.Backstage.DropSockets();
                cut = (int)now + random.Next(5, 60);
            }
            return AfterMatch.Contains(evening.State.currentScene);
        }, 3000);
        evening.Wire.Storm = null;
        return player.Table;
    }
}
