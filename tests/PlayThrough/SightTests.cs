using System.Globalization;
using System.Runtime.CompilerServices;
using System.Text.Json.Nodes;
using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>
/// Players look at every screen, press a button of each kind, and write down what they see. WhatPlayersSee.txt has what they wrote before.
/// After a change that is meant, SEEN=new writes it anew, and its differences show what the change means for players.
/// </summary>
public sealed class SightTests
{
    /// <summary>Each row is an evening of its own, so that what is pressed on one screen changes little on the others.</summary>
    static readonly (int Player, string[] Screens)[] Visits =
    [
        (52, [SceneNames.Home, SceneNames.DailyBonus, SceneNames.Missions, SceneNames.Leagues]),
        (42, [SceneNames.ClubProfile, SceneNames.Clubs]),
        (42, [SceneNames.Social, SceneNames.Challenges, SceneNames.PlayerProfile, SceneNames.Inventory]),
        (42, [SceneNames.TableSelection, SceneNames.Shop]),
        (42, [SceneNames.CollectionsAlbums, SceneNames.AppInbox, SceneNames.Settings]),
    ];

    static readonly System.Action<Tour>[] Tours =
        [Begin, SitDown, .. Visits.Select(visit => (System.Action<Tour>)(tour => Look(tour, visit.Player, visit.Screens)))];

    const string Legend =
        "What players see, what they can [press], what they (can’t press) now, and what is [● chosen]. → leads to another screen, and ← back.";

    [Fact]
    public void Players_see_what_they_saw_before()
    {
        var seen = new string[Tours.Length][];
        Crowd.Play(..Tours.Length, (evening, _) =>
        {
            // Dates are written as the machine's owner is used to.
            CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;
            (evening.Step, evening.IsHasty) = (0.1, false);
            Sight.Prepare(evening.Test.Stage.Pictures);
            var tour = new Tour(evening, [.. Visits.SelectMany(visit => visit.Screens)]);
            Tours[evening.Seed!.Value](tour);
            seen[evening.Seed!.Value] = [.. tour.Write()];
        }, opened: "collections");
        string[] now = [Legend, .. seen.SelectMany(lines => lines)];
        if (Environment.GetEnvironmentVariable("SEEN") == "new") File.WriteAllLines(Book(), now);
        string[] changes = [.. Changes(File.ReadAllLines(Book()), now)];
        Assert.True(changes.Length == 0,
            string.Join('\n', ["Players see something else. If that is meant, SEEN=new writes it down.", .. changes]));
    }

    /// <summary>The fewest lines that have to go and come, each with its place in the old text.</summary>
    static IEnumerable<string> Changes(string[] before, string[] now)
    {
        // How many lines can stay, from these two on.
        var kept = new int[before.Length + 1, now.Length + 1];
        for (var i = before.Length - 1; i >= 0; i--)
            for (var j = now.Length - 1; j >= 0; j--)
                kept[i, j] = before[i] == now[j] ? kept[i + 1, j + 1] + 1 : Math.Max(kept[i + 1, j], kept[i, j + 1]);
        for (int i = 0, j = 0; i < before.Length || j < now.Length;)
            if (i < before.Length && j < now.Length && before[i] == now[j]) (i, j) = (i + 1, j + 1);
            else if (j == now.Length || i < before.Length && kept[i + 1, j] >= kept[i, j + 1]) yield return $"{i + 1} - {before[i++]}";
            else yield return $"{i + 1} + {now[j++]}";
    }

    static string Book([CallerFilePath] string file = "") => Path.Combine(Path.GetDirectoryName(file)!, "WhatPlayersSee.txt");

    /// <summary>A newcomer's first evening.</summary>
    static void Begin(Tour tour)
    {
        var evening = tour.Evening;
        evening.Backstage.Configuration["onboarding_config"]!["status"] = new JsonArray();
        evening.Start().UntilShown("Hello!").Pass(1);
        tour.Begin("The first evening");
        tour.Look().Press("I know the game").UntilShown("This is for you").Pass(1);
        tour.Look().Press("Open it").UntilShown("To my first match").Pass(1);
        tour.Look().Press("To my first match").UntilShown("Play").Pass(1);
        tour.Look().Press("Play").Until(() => evening.IsAtTable).Pass(5);
        tour.Look().OpponentLeaves().UntilShown("Continue").Pass(1);
        tour.Look().Press("Continue").Until(() => !evening.IsAtTable).Pass(8);
        tour.Look();
        tour.Visit(SceneNames.PlayerProfile);
        tour.Visit(SceneNames.Home);
    }

    static void SitDown(Tour tour)
    {
        var player = new TablePlayer(tour.Evening.UntilShown("Play"), new(1)).SitDown(GameVariant.Classic);
        tour.Evening.Until(() => player.IsAsked).Pass(1);
        tour.Begin("A Classic match");
        tour.Explore();
    }

    /// <summary>Somebody who has played for weeks.</summary>
    static void Look(Tour tour, int player, string[] screens)
    {
        OldHand.Become(tour.Evening, player);
        // After a minute without a touch, home's pages no longer turn by themselves.
        tour.Evening.Until(() => tour.Evening.State.currentScene is SceneNames.Home or SceneNames.DailyBonus).Pass(62);
        foreach (var screen in screens) tour.Visit(screen);
    }
}
