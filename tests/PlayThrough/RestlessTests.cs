using System.Numerics;
using System.Text.Json.Nodes;
using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>
/// Somebody taps on whatever there is, and never reads a word. Meanwhile the connection breaks, the server fails, matches are won, links
/// lead to offers, the machine sleeps, and days go by.
/// </summary>
public sealed class RestlessTests
{
    const int Taps = 400, Patience = 150;

    static readonly Range Players = Crowd.Read(Environment.GetEnvironmentVariable("RESTLESS") ?? "2");

    const string settings = """
        "accounts": { "features": ["FacebookLogin", "INVITE_FRIENDS_POPUP_ENABLED"] }, "adverts": { "areOn": true, "pause": 1 }, "dailyBonus": { "fromFirstDay": true }
        """;

    static readonly string[] Links =
    [
        "goto=shop", "goto=Social", "open=multioffercrm", "open=offer&name=starter&section=SHOP_OFFER",
        "open=offer&name=chest&section=SHOP_CHIPS", "goto=clubs", "goto=collections", "goto=special", "goto=table_selection",
    ];

    /// <summary>RESTLESS=100 looks for rare faults, and RESTLESS=44..45 repeats what happened to player 44.</summary>
    [Fact]
    public void Nothing_that_can_be_tapped_breaks_the_game_or_traps_the_player() => Crowd.Play(Players, (evening, random) =>
    {
        var deeds = new List<string>();
        try
        {
            Wander(evening, random, deeds);
            Calm(evening);
            GoHome(evening, random);
            Compare(evening);
        }
        catch (Exception error)
        {
            throw new InvalidOperationException($"{Describe(evening)}\nAfter {string.Join(", ", deeds.TakeLast(200))}", error);
        }
    }, settings, "booster", "missions", "leagues", "collections", "clubs");

    /// <summary>The storm is over, and what has failed in it is read again.</summary>
    static void Calm(Evening evening)
    {
        evening.Wire.Storm = null;
        evening.Backstage.Heal();
        if (evening.Test.Window.IsClosed) evening.Start();
        // What was being read when the connection broke fails after 15 seconds, and is read again 10 seconds later.
        evening.Pass(30).Until(() =>
        {
            // The player has deleted their account. Behind the farewell, the game still knows what they had.
            if (evening.Shows("Start over")) evening.Press("Start over").Pass(1);
            // The start has failed.
            else if (!Holdings.AreKnown(evening) && evening.Shows("Try again")) evening.Press("Try again").Pass(1);
            return Holdings.AreKnown(evening);
        });
        // Somebody who has just started over is still being given their first things.
        evening.Pass(3);
    }

    /// <summary>Wherever the storm has left them, players find the way home, where they can play. Nobody has to know the back key.</summary>
    static void GoHome(Evening evening, Random random)
    {
        for (var tries = 0; evening.Test.Stage.Scenes.Loaded[^1].Name != SceneNames.Home || !evening.Shows("Play"); tries++)
        {
            if (tries == 250) throw new TimeoutException($"Nothing leads home. On the screen: {string.Join(" | ", evening.Texts)}");
            if (evening.Test.Window.IsClosed) evening.Start();
            if (evening.IsAtTable) evening.OpponentLeaves();
            switch (random.Next(5))
            {
                case 0: evening.Test.TapAt(evening.Test.Stage.Canvas.Center); break;
                case 1: WriteName(evening); break;
                case var _ when Buttons(evening) is { Length: > 0 } buttons:
                    var next = buttons.FirstOrDefault(button => button.Object.Name == "home", buttons[random.Next(buttons.Length)]);
                    evening.Test.TapAt(next.Object.WorldBounds.Center);
                    break;
            }
            evening.Pass(2);
        }
    }

    /// <summary>The game knows what the server has.</summary>
    static void Compare(Evening evening)
    {
        // A newcomer's first match would begin by itself then, and cost its entry.
        evening.Backstage.Configuration["onboarding_config"]!["status"] =
            new JsonArray(new JsonObject { ["name"] = "ftue", ["enabled"] = false });
        var wrong = Holdings.FindFalse(evening);
        if (wrong.Length > 0) throw new InvalidOperationException(string.Join('\n', wrong));
    }

    static void Wander(Evening evening, Random random, List<string> deeds)
    {
        var (seen, same) = ("", 0);
        switch (evening.Seed % 3)
        {
            case 0:
                // This player is new, and is shown around.
                evening.Backstage.Configuration["onboarding_config"]!["status"] = new JsonArray();
                evening.Start();
                break;
            case 1:
                OldHand.Become(evening, random.Next());
                break;
        }
        for (var tap = 0; tap < Taps; tap++)
        {
            evening.Pass(random.Next(5) switch { 0 => 0.05, 1 => 0.3, 2 => 3, _ => 1 });
            if (evening.Test.Window.IsClosed) evening.Start().Pass(3);
            // Numbers change by themselves, so texts with one don't count. If a popup has no others, its buttons show that it has opened.
            var shown = string.Join(" | ",
                [.. evening.Texts.Where(text => !text.Any(char.IsDigit)), .. Buttons(evening).Select(button => button.Object.Name)]);
            same = shown == seen ? same + 1 : 0;
            if (same > Patience) throw new TimeoutException($"Nothing changes any more: {shown}");
            seen = shown;
            var (name, deed) = Choose();
            deeds.Add($"{evening.State.currentScene}: {name}");
            deed();
        }

        (string, System.Action) Choose() => random.Next(52) switch
        {
            0 => ("back", () => evening.Test.PressKey(Key.Escape)),
            1 => ("drag", () => evening.Test.Drag(Somewhere(), Somewhere())),
            2 => ("scroll", () => evening.Test.Scroll(Somewhere(), random.Next(-5, 6))),
            3 => ("minimise", () => evening.Test.Minimise().Frame(random.Next(40)).Restore()),
            4 => ("resize", () => evening.Test.Stage.Resized(random.Next(360, 1600), random.Next(640, 1200), 1)),
            5 => ("break the line", evening.Backstage.DropSockets),
            6 => ("storm", () => evening.Wire.Storm = random),
            7 or 8 or 9 => ("calm", () => evening.Wire.Storm = null),
            10 => ("refuse a call", () => evening.Backstage.Fail(new("/social") { Status = random.Next(2) * 500 })),
            11 => ("answer nonsense", () =>
                evening.Backstage.Fail(new("/social") { Body = random.Next(2) == 0 ? "{}" : """{"data": {"me": null}}""" })),
            12 => ("wait for hours", () => evening.Test.Frame(3600 * random.Next(9))),
            13 => ("win the match", evening.Backstage.SendComputersAway),
            14 => ("be rich or poor", () =>
                evening.Backstage.SetBalance(random.Next(2) == 0 ? "gems" : "chips", random.Next(random.Next(2) == 0 ? 100 : 100_000))),
            15 or 16 => ("tap anywhere", () => evening.Test.TapAt(Somewhere())),
            17 => ("follow a link", () => Follow(Links[random.Next(Links.Length)])),
            18 => ("sleep", () => evening.Sleep(TimeSpan.FromHours(random.Next(1, 20)))),
            19 or 20 => ("be invited by a friend", () => Invite(evening, random)),
            21 => ("write a name", () => WriteName(evening)),
            _ when Buttons(evening) is { Length: > 0 } buttons && buttons[random.Next(buttons.Length)] is var button =>
                ($"{button.Object.Name} {button.Object.Find<Label>()?.Text}", () => evening.Test.TapAt(button.Object.WorldBounds.Center)),
            _ => ("tap anywhere for want of a button", () => evening.Test.TapAt(Somewhere())),
        };

        void Follow(string link) => evening.Test.Stage.Post(() =>
            evening.Game?.Resolve<DeeplinkDispatcher>().DispatchDeeplink("com.velloran.cardgame://?" + link));

        Vector2 Somewhere() => new(random.Next(540), random.Next(960));
    }

    /// <summary>Somebody has become a friend, and wants to play.</summary>
    static void Invite(Evening evening, Random random)
    {
        if (evening.State.userProfile == null) return;
        evening.Change((world, player) =>
        {
            // The player may have deleted their account.
            if (player == null) return;
            var friend = world.Computers.All[random.Next(world.Computers.All.Length)];
            if (!player.Friends.Contains(friend.Id))
            {
                player.Friends.Add(friend.Id);
                friend.Friends.Add(player.Id);
            }
            friend.LastMatch = world.Now;
            world.Lobby.Challenge(friend, player, "quick");
        });
    }

    /// <summary>After some matches, players can't go on without a name.</summary>
    static void WriteName(Evening evening)
    {
        if (evening.Test.Stage.Scenes.Find<TextField>() is { } field) evening.Test.TapAt(field.Object.WorldBounds.Center).Type("Otis");
    }

    /// <summary>Where the player is, and what lies under each button there.</summary>
    static string Describe(Evening evening)
    {
        var stage = evening.Test.Stage;
        var scenes = stage.Scenes.Loaded.Select(scene => $"{scene}{(scene.IsLeft ? " (left)" : "")}{(scene.IsFrozen ? " (frozen)" : "")}");
        var buttons =
            from scene in stage.Scenes.Loaded
            from root in scene.Roots
            from button in root.All<Button>()
            where button.IsRunning
            select $"{button.Object.Name}: {stage.Pointer.Hit(button.Object.WorldBounds.Center)}";
        return $"""
            Scenes: {string.Join(", ", scenes)}. Is one loading? {evening.Game?.Resolve<SceneService>().IsInProgress()}
            Buttons, and what a tap there reaches: {string.Join(", ", buttons)}
            """;
    }

    /// <summary>All buttons that a tap would reach.</summary>
    static Button[] Buttons(Evening evening)
    {
        var stage = evening.Test.Stage;
        return
        [
            .. from scene in stage.Scenes.Loaded.Append(stage.Overlay)
               from root in scene.Roots
               from button in root.All<Button>()
               let center = button.Object.WorldBounds.Center
               where button.IsRunning && button.Answers && stage.Canvas.Contains(center)
                   && stage.Pointer.Hit(center)?.IsBelow(button.Object) == true
               select button,
        ];
    }
}
