using System.Numerics;
using System.Text.Json.Nodes;
using GinRummy.Game;
using GinRummy.Server;
using Card = GinRummy.Server.Card;

namespace GinRummy.PlayThrough.Tests;

/// <summary>From the greeting through the first game, a box of presents and a first real match to the home screen.</summary>
public sealed class FirstEveningTests
{
    static readonly string[] Steps =
    [
        "MeldIntro", "FirstMeld", "Passing", "TakingFive", "DeadwoodIntro", "DeadwoodCalculation", "DiscardingFirstCard",
        "DrawingFromStock",
        "DiscardingSecondCard", "TakingFour", "SayingGin", "GinIntro", "ScoreExplanation",
    ];

    /// <summary>
    /// What the teacher points at: the cards in the hand and on the discard pile that aren't dark, and the label above the hand. Where there
    /// is only something to read, a tap continues, and players are told so.
    /// </summary>
    static readonly (string Step, string Hand, string Discarded, string Label, bool IsRead)[] Hints =
    [
        ("MeldIntro", "all", "", "", true), ("FirstMeld", "all", "", "Meld banner", true), ("Passing", "all", "all", "", false),
        ("DeadwoodIntro", "Two Three Six Queen King", "", "Deadwood banner", true), ("DiscardingFirstCard", "King", "", "", false),
    ];

    [Fact]
    public async Task A_new_player_is_led_to_a_first_match_and_home_and_carries_on_there_after_each_start()
    {
        await using var evening = await new Evening { Seed = 5, GreetsPlayers = true }.OpenServer();
        evening.Start().UntilShown("Hello!").Start().UntilShown("Hello!").Pass(1);
        // The bars only show what there will be to do.
        evening.Press("Shop").Pass(1).Test.Tap("Settings");
        evening.Pass(1).Press("Play with Leo").UntilShown(Words(evening, "MeldIntro")).Start()
            .UntilShown("Hello!").Pass(1).Press("Play with Leo");
        PlayFirstGame(evening, cards =>
        {
            if (Array.Find(Hints, hint => evening.Shows(Words(evening, hint.Step))) is { Step: { } step } hint)
            {
                evening.Pass(1);
                Assert.Equal(hint,
                    (step, Bright(cards.playerHand), Bright(cards.discardPile), Banners(evening), evening.Shows("Go on")));
                AssertLabelled(evening, cards.playerHand);
            }
            if (!evening.Shows(Words(evening, "DeadwoodCalculation"))) return;
            // Nobody misses the count by tapping on.
            evening.Pass(1).Test.TapAt(evening.Test.Stage.Canvas.Center);
            AssertCount(evening);
        });
        AssertOnlyTheWinnerIsShown(evening);
        evening.UntilShown("This is for you").Pass(1).Start().UntilShown("This is for you").Pass(0.5).Press("Open it")
            .UntilShown("To my first match").Pass(1).Start().UntilShown("Play").Pass(10);
        // What the host says can be read in peace.
        Assert.Contains("Your first match: just one round! Entry is 100 chips. If you lose, you get them back.", evening.Texts);
        var player = new TablePlayer(evening, new(5)).Join();
        Assert.Equal(ResultFlowMatchType.FTUEFirstGame, evening.State.match.startedFrom);
        player.PlayToTheEnd();
        evening.Until(() =>
        {
            // Players who lose get the chips back.
            if (evening.Shows("Collect")) evening.Pass(0.5).Press("Collect").Pass(1);
            return evening.Shows("Home");
        }).Pass(20).Press("Home").Until(() => IsHome(evening)).Pass(1);
        Assert.Equal(GameVariant.Quick, evening.State.selectedGameMode);
        evening.Start().Until(() => IsHome(evening));
        Assert.Equal(GameVariant.Quick, evening.State.selectedGameMode);
    }

    static string Bright(SceneObject place)
    {
        var cards = place.All<CardView>().ToArray();
        var bright = Array.FindAll(cards, card => !card.Object.All<Image>().Any(
            image => image is { Enabled: true, Object: { Name: "Shade", Opacity: > 0 } }));
        return bright.Length > 0 && bright.Length == cards.Length ? "all" : string.Join(' ', bright.Select(card => card.face?.rank));
    }

    static string Banners(Evening evening) => string.Concat(Labels(evening).Select(label => label.Object.Name));

    static IEnumerable<HandBanner> Labels(Evening evening) => evening.Test.Stage.Scenes[SceneNames.FirstGame]!.Roots
        .SelectMany(root => root.All<HandBanner>(inactiveToo: false));

    /// <summary>The labels end where cards do, once these lie still.</summary>
    static void AssertLabelled(Evening evening, SceneObject hand)
    {
        evening.Pass(1);
        foreach (var label in Labels(evening))
        {
            var (left, right) = (label.Object.WorldBounds.Left - 5, label.Object.WorldBounds.Right + 5);
            Assert.Contains(hand.Children, card => Math.Abs(card.WorldBounds.Left - left) < 0.5f);
            Assert.Contains(hand.Children, card => Math.Abs(card.WorldBounds.Right - right) < 0.5f);
        }
    }

    static void AssertOnlyTheWinnerIsShown(Evening evening)
    {
        evening.UntilShown("You win!").UntilShown("48");
        var result = evening.Test.Stage.Scenes[SceneNames.Result]!.Canvas;
        Assert.Equal(["0", "48", ":", "Leo", "You", "You win!"],
            result.All<Label>().Where(label => label.IsRunning && label.Text != "").Select(label => label.Text)
                .Order(StringComparer.Ordinal));
        Assert.DoesNotContain(result.All<Button>(), button => button.IsRunning);
    }

    static bool IsHome(Evening evening) =>
        evening.State.currentScene == SceneNames.Home && !evening.Game!.Resolve<OnboardingService>().IsFtueActive();

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public async Task The_first_game_can_be_finished_whatever_is_tried_at_the_table(int seed)
    {
        await using var evening = await new Evening { GreetsPlayers = true }.OpenServer();
        evening.Start().UntilShown("Hello!").Press("Play with Leo");
        var random = new Random(seed);
        PlayFirstGame(evening, cards =>
        {
            if (evening.Shows(Words(evening, "Passing")))
            {
                evening.Test.Tap("Chat");
                evening.Pass(0.7).Press("Thanks!");
            }
            var places = new[] { cards.stock.Object, cards.discardPile }.Concat(cards.playerHand.Children)
                .Select(place => Vector2.Transform(new(-30, 0), place.ToWorld)).ToArray();
            random.Shuffle(places);
            foreach (var place in places)
                switch (random.Next(6))
                {
                    case 0: evening.Test.TapAt(place); break;
                    case 1: evening.Test.TapAt(place).Play(0.2).TapAt(place); break;
                    case 2: evening.Test.Drag(place, cards.discardPile.WorldPosition); break;
                    case 3: evening.Test.Drag(place, places[0]); break;
                    case 4: evening.Test.Press(place).Play(0.5).Minimise().Restore().Release(place).Frame(); break;
                    default: evening.Test.Stage.Resized(random.Next(540, 1200), random.Next(700, 1000), 1); break;
                }
        });
        evening.UntilShown("This is for you");
    }

    [Fact]
    public async Task Newcomers_who_go_on_and_on_with_clicks_on_the_king_discard_it_when_they_are_asked_to()
    {
        await using var evening = await new Evening { GreetsPlayers = true }.OpenServer();
        evening.Start().UntilShown("Hello!").Press("Play with Leo");
        var isDiscarded = false;
        PlayFirstGame(evening, cards =>
        {
            if (!evening.Shows(Words(evening, "DeadwoodCalculation"))) return;
            var king = cards.playerHand.All<CardView>().Single(card => card.face?.rank == CardRank.King);
            var place = Vector2.Transform(new(-36, 0), king.Object.ToWorld);
            evening.Until(() =>
            {
                evening.Pass(0.3).Test.TapAt(place);
                return isDiscarded = king.Object.Parent == cards.discardPile;
            }, 15);
        });
        Assert.True(isDiscarded);
    }

    [Fact]
    public async Task Slow_and_trembling_hands_can_play_the_first_game_and_a_match()
    {
        await using var evening = await new Evening { Seed = 5, GreetsPlayers = true }.OpenServer();
        evening.Start().Test.HasSlowHands = true;
        evening.UntilShown("Hello!").Press("Play with Leo");
        PlayFirstGame(evening, _ => { });
        evening.UntilShown("This is for you").Pass(0.5).Press("Open it").UntilShown("To my first match").Pass(1).Press("To my first match");
        new TablePlayer(evening, new(5)).Join().PlayToTheEnd();
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public async Task Whoever_has_just_learned_the_game_can_read_what_an_opponents_first_knock_means(bool hasLearned)
    {
        await using var evening = await new Evening { Seed = 2, GreetsPlayers = true }.OpenServer();
        evening.Start().UntilShown("Hello!").Press(hasLearned ? "Play with Leo" : "I know the game");
        if (hasLearned) PlayFirstGame(evening, _ => { });
        evening.UntilShown("This is for you").Pass(0.5).Press("Open it").UntilShown("To my first match").Pass(1).Press("To my first match");
        var player = new TablePlayer(evening, new(5)) { WantsToLose = true }.Join();
        evening.Until(() =>
        {
            player.Play();
            return evening.Texts.Any(text => text.EndsWith(" knocks!", StringComparison.Ordinal));
        }, 1000);
        var opponent = evening.State.gameState.opponentProfile!.name;
        evening.Pass(4);
        Assert.Equal(hasLearned,
            evening.Shows($"{opponent} knocked! You can do that with 10 deadwood or less. It ends the round, and whoever has less wins."));
        if (hasLearned)
        {
            evening.Pass(60).Test.PressKey(Key.Escape);
            // The back key reads on, and doesn't leave the table.
            Assert.True(evening.Pass(1).IsAtTable);
        }
        player.PlayToTheEnd();
        Assert.Contains("Not this time", evening.Pass(2).Texts);
    }

    [Fact]
    public async Task Players_who_have_reached_gin_need_no_more_lessons_even_if_the_game_ends_there()
    {
        await using var evening = await new Evening { GreetsPlayers = true }.OpenServer();
        evening.Start().UntilShown("Hello!").Press("Play with Leo");
        PlayFirstGame(evening, _ =>
        {
            if (evening.Shows(Words(evening, "GinIntro"))) evening.Start();
        });
        evening.UntilShown("This is for you");
    }

    [Fact]
    public async Task Players_may_leave_the_first_game_early()
    {
        await using var evening = await new Evening { GreetsPlayers = true }.OpenServer();
        evening.Start().UntilShown("Hello!").Press("Play with Leo")
            .UntilShown(Words(evening, "MeldIntro")).Pass(1).Test.Tap("Menu");
        evening.Pass(1).Press("Skip the lesson").UntilShown("This is for you");
    }

    [Fact]
    public async Task The_parts_of_the_game_can_be_put_together_in_any_order()
    {
        await using var evening = await new Evening { GreetsPlayers = true, IsBackwards = true }.OpenServer();
        evening.Start().UntilShown("Hello!").Press("I know the game").UntilShown("This is for you").Pass(0.5).Press("Open it")
            .UntilShown("To my first match").Pass(1).Press("To my first match").UntilAt(SceneNames.Matchmaking);
    }

    [Theory]
    [InlineData("Got it, play", SceneNames.Matchmaking)]
    [InlineData("Close", SceneNames.Home)]
    public async Task The_very_first_match_may_have_rules_to_explain(string answer, string scene)
    {
        await using var evening = await new Evening { GreetsPlayers = true }.OpenServer();
        evening.Backstage.Configuration["onboarding_config"]!["tableStakeOnboarding"]!["gameMode"] = "oklahoma";
        evening.Start().UntilShown("Hello!").Press("I know the game").UntilShown("This is for you").Pass(0.5).Press("Open it")
            .UntilShown("To my first match").Pass(1).Press("To my first match").UntilShown("Got it, play").Pass(1);
        if (answer == "Close") evening.Test.PressKey(Key.Escape);
        else evening.Press(answer);
        evening.UntilAt(scene).Pass(2);
        var isFirst = evening.Texts.Any(text => text.StartsWith("Your first match!", StringComparison.Ordinal));
        Assert.Equal(scene == SceneNames.Matchmaking, isFirst);
    }

    [Fact]
    public async Task Newcomers_who_change_their_mind_about_signing_in_can_still_begin()
    {
        await using var evening =
            await new Evening { GreetsPlayers = true, Settings = """ "accounts": { "features": ["FacebookLogin"] } """ }.OpenServer();
        evening.Start().UntilShown("Hello!").Pass(1).Press("Sign in").UntilShown("Your account").Pass(1).Test.PressKey(Key.Escape);
        evening.Pass(1).Press("I know the game").UntilShown("This is for you");
    }

    [Fact]
    public async Task If_the_very_first_opponent_never_comes_the_search_for_another_one_begins_by_itself()
    {
        await using var evening = await new Evening { GreetsPlayers = true }.OpenServer();
        evening.Start().UntilShown("Hello!").Press("I know the game").UntilShown("This is for you").Pass(0.5).Press("Open it")
            .UntilShown("To my first match").Pass(1).Press("To my first match").UntilShown("Play").Pass(1).Press("Play")
            .Until(() => evening.IsAtTable).Pass(1).Happen(new ShowGenericErrorAction(AppError.OpponentNotConnected))
            .UntilShown("Your opponent didn’t come to the table. We’ll find you another one.").Pass(1).Press("OK")
            .UntilAt(SceneNames.Matchmaking).Until(() => evening.IsAtTable);
    }

    [Fact]
    public async Task Calling_off_the_very_first_match_leads_home()
    {
        await using var evening = await new Evening { GreetsPlayers = true }.OpenServer();
        evening.Start().UntilShown("Hello!").Press("I know the game").UntilShown("This is for you").Pass(0.5)
            // Many players tap the box itself.
            .Test.Tap("RewardTier00_Medium");
        evening.UntilShown("To my first match").Pass(1).Happen(new BackButtonAction()).UntilShown("Play").Pass(1);
        var scenes = new List<string>();
        evening.Game!.Resolve<SceneService>().onSceneLoadIntermediateStep.AddListener((_, next) => scenes.Add(next));
        evening.Test.Tap("Back");
        evening.Until(() => IsHome(evening)).Pass(2);
        Assert.Equal([SceneNames.Home], scenes);
    }

    [Fact]
    public async Task Newcomers_go_on_if_their_present_has_already_been_opened()
    {
        await using var evening = await new Evening { GreetsPlayers = true }.OpenServer();
        evening.Start().UntilShown("Hello!").Press("I know the game").UntilShown("This is for you").Pass(0.5);
        evening.Backstage.SetBalance("box_init", 0);
        evening.Pass(2).Press("Open it").UntilShown("Play");
    }

    [Fact]
    public async Task Newcomers_go_on_even_if_their_present_opens_after_they_have_stopped_waiting()
    {
        await using var evening = await new Evening { GreetsPlayers = true }.OpenServer();
        evening.Start().UntilShown("Hello!").Press("I know the game").UntilShown("This is for you").Pass(0.5).Wire.Silent = "/graphql";
        evening.Press("Open it").UntilShown("No answer yet. Carry on, and we’ll keep trying.").Wire.Silent = null;
        evening.UntilShown("7,000").Pass(3).Press("Open it").UntilShown("Play");
    }

    [Fact]
    public async Task Newcomers_are_offered_their_present_once_even_if_everything_is_reloaded_while_it_opens()
    {
        await using var evening = await new Evening { GreetsPlayers = true }.OpenServer();
        evening.Start().UntilShown("Hello!").Press("I know the game").UntilShown("This is for you").Pass(0.5)
            .Wire.Trouble = ("openSuitcase", TimeSpan.FromSeconds(2));
        evening.Press("Open it").Happen(new OutOfStepAction()).UntilShown("To my first match").Pass(1).Press("To my first match")
            .UntilShown("Play");
    }

    [Fact]
    public async Task Whoever_has_played_while_nobody_was_greeted_is_no_newcomer_later()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().Until(() => evening.IsHome).Change((_, player) => player.Experience = 10);
        evening.Backstage.Configuration["onboarding_config"]!["status"] = new JsonArray();
        evening.Start().Until(() => IsHome(evening) || evening.Shows("Hello!"));
        Assert.False(evening.Shows("Hello!"));
    }

    [Fact]
    public async Task Lessons_can_be_taken_again()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().OpenTables().Test.Tap("Info");
        evening.UntilShown("Learn to play").Pass(1).Press("Learn to play").UntilShown("How to play gin").Pass(1);
        Assert.False(evening.Shows("Oklahoma"));
        evening.Press("How to play gin").UntilShown(Words(evening, "MeldIntro")).Test.PressKey(Key.Escape);
        evening.UntilShown("Tables").Pass(1).Press("Tables").UntilShown("Go on");
    }

    [Fact]
    public async Task The_albums_are_explained_page_by_page()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("Play")
            .Pass(1).Test.Stage.Post(() => evening.Game!.Resolve<IPopupService>().Show(PopupNames.CollectionsOnboarding));
        for (var page = 1; page < 5; page++) evening.UntilShown("Next").Pass(1).Press("Next").Press("Next");
        Assert.True(evening.Game!.Resolve<OnboardingService>().IsDue(OnboardingFlag.Collections));
        evening.UntilShown("To my albums").Pass(1).Press("To my albums").Until(() => !evening.Shows("To my albums"));
        Assert.False(evening.Game!.Resolve<OnboardingService>().IsDue(OnboardingFlag.Collections));
    }

    /// <summary>The teacher adds up the cards to the number that is shown beside the hand before and afterwards.</summary>
    static void AssertCount(Evening evening)
    {
        var texts = evening.Game!.Resolve<LocalizationService>();
        var counted = new List<string>();
        for (var moments = 0; moments < 60; moments++)
        {
            counted.Add($"{texts.GetLocaleData(LocaleDataKeys.Deadwood)}");
            evening.Pass(0.1);
        }
        Assert.Equal(["0", "2", "5", "11", "21"], counted.Distinct().OrderBy(int.Parse));
    }

    static string Words(Evening evening, string step) =>
        evening.Game!.Resolve<LocalizationService>().LocalizeString($"tutorial.step.{step}")!;

    /// <summary>Does what the teacher says, and before that, whatever comes to mind.</summary>
    internal static void PlayFirstGame(Evening evening, Action<CardsViewInterface> meddle)
    {
        evening.UntilAt(SceneNames.FirstGame).Pass(0.5);
        var cards =
            evening.Test.Stage.Scenes[SceneNames.FirstGame]!.Find<Context>()!.Container!.Resolve<GameViewInterface>().cardsViewInterface;
        string? last = null;
        for (var tries = 0; evening.State.currentScene == SceneNames.FirstGame; evening.Pass(0.7))
        {
            if (Steps.FirstOrDefault(step => evening.Shows(Words(evening, step))) is not { } step) continue;
            tries = step == last ? tries + 1 : 0;
            Assert.True(tries < 15, $"Stuck at {step}: {string.Join(" | ", evening.Texts)}");
            if (step != last) meddle(cards);
            last = step;
            if (evening.Shows(Words(evening, step))) Follow(step);
        }

        void Follow(string step)
        {
            switch (step)
            {
                case "Passing" or "SayingGin": evening.Test.TapAt(evening.Test.Find("Player buttons").WorldBounds.Center); break;
                case "TakingFive" or "TakingFour": evening.Test.TapAt(cards.discardPile.WorldPosition); break;
                case "DrawingFromStock": evening.Test.TapAt(cards.stock.Object.WorldPosition); break;
                case "DiscardingFirstCard": Discard(CardRank.King); break;
                case "DiscardingSecondCard": Discard(CardRank.Queen); break;
                default: evening.Test.TapAt(evening.Test.Stage.Canvas.Center); break;
            }
        }

        void Discard(CardRank rank)
        {
            if (cards.playerHand.Children.Select(child => child.Get<CardView>()).FirstOrDefault(card => card?.face?.rank == rank)
                is { } card)
                evening.Test.TapAt(Vector2.Transform(new(-36, 0), card.Object.ToWorld));
        }
    }

    /// <summary>
    /// In the script no card comes twice, the deadwood that it gives for each hand is right, and gin brings what it does in other matches.
    /// </summary>
    [Fact]
    public void The_first_game_goes_by_the_rules()
    {
        var assets = Path.Combine(AppContext.BaseDirectory, "assets");
        var script = JsonNode.Parse(File.ReadAllText(Path.Combine(assets, "tutorial", "ftue.json")))!["script"]!.AsArray();
        var quick = Server.Json.Read<JsonObject>(Path.Combine(assets, "server", "matches.json"))["settings"]!["rules"]!["quick"]!;
        Assert.Equal((int)quick["ginBonus"]!,
            (int)script.Select(entry => entry!["json"]!).Single(message => (string?)message["key"] == "gameSetup")["value"]!["ginBonus"]!);
        Card? taken = null;
        foreach (var value in script.Select(entry => entry!["json"]!["value"]).Where(value => value?["sortings"] != null))
        {
            taken = (string?)value!["response"] switch
            {
                "DRAW_DISCARD_PILE" => Read(value["drawnCard"]!),
                "DISCARD" or null => null,
                _ => taken,
            };
            var groups = value["sortings"]![0]!.AsArray()
                .Select(group => group!["cards"]!.AsArray().Select(card => Read(card!)).ToArray()).ToArray();
            var hand = groups.SelectMany(group => group).ToArray();
            Assert.Equal(hand.Length, hand.Distinct().Count());
            var melds = groups.Skip(1).Sum(group => group.Sum(card => card.Points));
            if (hand.Length == 10) Assert.Equal((int)value["deadwood"]!, hand.Sum(card => card.Points) - melds);
            Assert.Equal((int)value["deadwood"]!, Arrangement.Of(hand, taken).Points);
        }

        static Card Read(JsonNode card) =>
            new(Enum.Parse<Rank>((string)card["rank"]!, true), Enum.Parse<Suit>((string)card["suit"]!, true));
    }
}
