using System.Text.Json.Nodes;
using GinRummy.Game;
using GinRummy.Server;

namespace GinRummy.PlayThrough.Tests;

/// <summary>
/// Somebody climbs towers, and at each step something is missing: a picture, the look of a tower, or an answer from the server.
/// </summary>
public sealed class TowerTroubleTests
{
    static readonly string[]
        Paths = ["/social/rest/gin/graphql", "/social/rest/gin/shop/v4/purchase", "/social/rest/gin/shop/v3/consume"],
        Calls = ["specialEventsWinStreak", "specialEventsWinStreakClaimReward", "specialEventsWinStreakBuyAttemptCancelled", .. Paths[1..]];
    static readonly string?[] Answers = [null, "{}", """{ "data": null }""", "[]", "Good evening!"];

    /// <summary>Whatever waits for an answer comes first. Then there are several ways to go on.</summary>
    static readonly string[]
        Questions = ["OK", "Go on", "Got it", "Take it"],
        Ways = ["Play", "Again", "Go in for", "Use your ticket", "Another heart", "Give up", "Lantern Tower", "Moon Tower"];

    readonly List<string> story = [];
    Evening evening = null!;
    TowerVisitor visitor = null!;
    Random random = null!;

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public async Task The_screen_always_takes_input_again(int seed)
    {
        random = new(seed);
        await using var played = evening = new()
        {
            Seed = seed,
            Step = 1 / 20.0,
            Settings = """ "levelSteps": [100000], "nameAfterMatches": 1000 """,
            Waits = """ "search": 0.2, "seating": 0.1 """,
        };
        await evening.OpenServer();
        visitor = new TowerVisitor(evening).WaitForOpening();
        var styles = evening.Backstage.Configuration["special_offer_styles"]!["specialEventsConfig"]!.DeepClone();
        try
        {
            for (var visit = 0; visit < 4; visit++)
            {
                evening.Backstage.Configuration["special_offer_styles"]!["specialEventsConfig"] =
                    visit == 0 ? styles.DeepClone() : WithoutSomething(styles.DeepClone());
                foreach (var (item, amount) in new[] { ("chips", 10000), ("gems", 100), ("tower_ticket", 1) })
                    evening.Backstage.SetBalance(item, random.Next(3) == 0 ? 0 : amount);
                evening.Start().UntilShown("Quick · closes in").Pass(2);
                for (var step = 0; step < 14; step++) Go();
            }
        }
        catch (TimeoutException error) { throw new TimeoutException($"{error.Message}\n{string.Join('\n', story)}"); }
    }

    JsonNode WithoutSomething(JsonNode styles)
    {
        var style = styles["modes"]![random.Next(2)]!.AsObject();
        var lost = new[] { "name", "floorNormal", "floorTop", "rewards" }[random.Next(4)];
        story.Add($"Without {lost} of {style["name"]}");
        if (random.Next(2) == 0) style.Remove(lost);
        else if (lost != "rewards") style[lost] = "Nothing.png";
        else
            foreach (var reward in style[lost]!.AsArray()) (reward!["icon"], reward["large"]) = ("Nothing.png", "Nothing.png");
        return styles;
    }

    /// <summary>Does something that a player can do now, and makes sure that there is something to do afterwards.</summary>
    void Go()
    {
        LoseAnswer();
        var way = Choose();
        story.Add($"{evening.State.currentScene}: {way}");
        if (way is "Play" or "Again")
        {
            visitor.SitDown();
            // The server answers again, since a match without a result would lead back another way.
            evening.Wire.Silent = null;
            if (random.Next(3) == 0) visitor.Lose();
            else visitor.Win();
        }
        else if (way == "back") evening.Happen(new BackButtonAction());
        else visitor.Press(way);
        evening.Pass(1).Until(() => Questions.Any(visitor.Shows) || IsFree).Pass(0.5).Backstage.Heal();
        evening.Wire.Silent = null;
    }

    /// <summary>Spoils an answer: it says something else, or breaks off, or never comes.</summary>
    void LoseAnswer()
    {
        if (random.Next(5) == 0)
        {
            evening.Wire.Silent = Paths[random.Next(Paths.Length)];
            story.Add($"  {evening.Wire.Silent} is silent");
            return;
        }
        var fault = new Fault(Calls[random.Next(Calls.Length)])
        {
            Status = new[] { 200, 500, 0 }[random.Next(3)],
            Body = Answers[random.Next(Answers.Length)]
        };
        evening.Backstage.Fail(fault);
        story.Add($"  {fault}");
    }

    string Choose()
    {
        if (!visitor.IsInTower) return visitor.Shows("OK") ? "OK" : "The Night Tower";
        if (Array.Find(Questions, visitor.Shows) is { } question) return question;
        if (evening.Game!.Resolve<IPopupService>().IsAnyVisible) return "back";
        var open = Ways.Where(visitor.Shows).ToArray();
        return open.Length == 0 || random.Next(10) == 0 ? "Home" : open[random.Next(open.Length)];
    }

    /// <summary>Nothing covers the screen, and no other screen is on its way.</summary>
    bool IsFree => !evening.Game!.Resolve<SceneService>().IsInProgress()
        && (!visitor.IsInTower || evening.Test.Stage.Scenes[SceneNames.SpecialEvent]?.Named("Blocker")?.Active == false);
}
