using System.Collections.Concurrent;
using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>Another server leaves out a field of its answers, or says in it what ours never does. Players still get everywhere.</summary>
public sealed class OtherServerTests
{
    const int Sample = 10;

    static readonly string? Chosen = Environment.GetEnvironmentVariable("OTHER");

    static readonly string[] Scenes =
    [
        SceneNames.Missions, SceneNames.Leagues, SceneNames.Clubs, SceneNames.Social, SceneNames.Inventory, SceneNames.Shop,
        SceneNames.TableSelection, SceneNames.AppInbox, SceneNames.PlayerProfile, SceneNames.Settings, SceneNames.CollectionsAlbums,
        SceneNames.Challenges, SceneNames.DailyBonus, SceneNames.Home,
    ];

    /// <summary>
    /// No game can start without a sign-in, the player, and the places where texts and pictures are. The last five are what some screens
    /// are about.
    /// </summary>
    static readonly string[] Needed =
    [
        ".status", ".token", "token.tokenType", "token.accessToken", "token.expiresIn", ".data", "data.me", "me.userId", "data.urls",
        "urls.media", "data.configuration", "configuration.locale_config", "configuration.asset_manager_config", "asset_manager_config.url",
        "data.user", "me.filteredBuddies", "me.clubs", "me.leagues", "leagues.divisionId",
    ];

    /// <summary>OTHER=. tries everything, OTHER=missions all about missions, OTHER=missions.endTsInSec:zero repeats one fault.</summary>
    [Fact]
    public void No_single_field_keeps_players_from_a_screen()
    {
        var answers = new ConcurrentQueue<JsonNode?>();
        Crowd.Play(..1, (evening, _) => Walk(evening, answers.Enqueue), opened: "collections");
        string[] changes =
        [
            .. (from answer in answers
                from field in Fields(answer)
                where !Needed.Contains(field.Path)
                from way in Others(field.Owner[field.Name]).Keys
                select $"{field.Path}:{way}").Distinct().Order(StringComparer.Ordinal),
        ];
        new Random(1).Shuffle(changes);
        changes = Chosen == null ? changes[..Sample] : [.. changes.Where(change => change.Contains(Chosen))];
        Assert.NotEmpty(changes);
        Crowd.Play(..changes.Length, (evening, _) =>
        {
            var change = changes[evening.Seed!.Value];
            try { Walk(evening, answer => Change(answer, change)); }
            catch (Exception error) { throw new InvalidOperationException($"OTHER={change} at {evening.State.currentScene}", error); }
        }, opened: "collections");
    }

    static void Walk(Evening evening, Action<JsonNode?> reword)
    {
        OldHand.Become(evening, 5);
        evening.Wire.Reword = reword;
        evening.Until(() => evening.State.currentScene is SceneNames.Home or SceneNames.DailyBonus).Pass(2);
        foreach (var scene in Scenes)
        {
            evening.Test.Stage.Post(() =>
            {
                evening.Game!.Resolve<IPopupService>().CloseAll();
                evening.Game!.Resolve<SceneService>().Open(scene);
            });
            evening.UntilAt(scene).Pass(1);
            // Where a text is missing, its name is shown, such as "shop.title".
            Assert.DoesNotContain(evening.Texts, text => Regex.IsMatch(text, @"didn’t load|(^|\s)[a-z]\w*(\.\w+)+(\s|$)"));
        }
    }

    static void Change(JsonNode? answer, string change)
    {
        var (path, way) = (change.Split(':')[0], change.Split(':')[1]);
        foreach (var (owner, name, _) in Fields(answer).Where(field => field.Path == path).ToArray())
            if (Others(owner[name]).TryGetValue(way, out var other)) owner[name] = other;
    }

    /// <summary>All fields of an answer. What occurs in many places, such as a reward's amount, has the same path everywhere.</summary>
    static IEnumerable<(JsonObject Owner, string Name, string Path)> Fields(JsonNode? node, string name = "") => node switch
    {
        JsonObject all => all.SelectMany(field => Fields(field.Value, field.Key).Prepend((all, field.Key, $"{name}.{field.Key}"))),
        JsonArray all => all.SelectMany(item => Fields(item, name)),
        _ => [],
    };

    /// <summary>What else may stand in a field. For the game, null is the same as a missing field.</summary>
    static Dictionary<string, JsonNode?> Others(JsonNode? value) => value?.GetValueKind() switch
    {
        null => [],
        JsonValueKind.Number => new() { ["null"] = null, ["zero"] = 0 },
        JsonValueKind.String => new() { ["null"] = null, ["empty"] = "", ["unknown"] = "somethingNew" },
        JsonValueKind.True or JsonValueKind.False => new() { ["null"] = null, ["other"] = !value.GetValue<bool>() },
        JsonValueKind.Array when value.AsArray() is var all => new()
        {
            ["null"] = null,
            ["empty"] = Copy([]),
            ["reversed"] = Copy(all.Reverse()),
            ["thrice"] = Copy([.. all, .. all, .. all]),
        },
        _ => new() { ["null"] = null },
    };

    static JsonArray Copy(IEnumerable<JsonNode?> items) => [.. items.Select(item => item?.DeepClone())];
}
