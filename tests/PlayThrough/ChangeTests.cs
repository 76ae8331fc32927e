using System.Reflection;
using GinRummy.Framework;
using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>
/// A player does everything that changes what they have, and for each call something is wrong with the answer. In the end the game knows
/// what the server has, without being restarted, and everything was paid for once.
/// </summary>
public sealed class ChangeTests
{
    /// <summary>What the player has when all goes well.</summary>
    static readonly Lazy<Task<Dictionary<string, string>>> Usual = new(() => Play("come at once"));

    [Theory]
    [InlineData("get lost")]
    [InlineData("are late by a minute")]
    [InlineData("never come")]
    public async Task The_player_has_and_pays_the_same_if_answers(string how) => Assert.Equal(await Usual.Value, await Play(how));

    [Fact]
    public async Task What_the_server_refuses_changes_nothing() => Assert.Equal(await Play(null), await Play("are refusals"));

    [Fact]
    public async Task A_change_that_could_not_be_read_at_first_is_soon_known()
    {
        await using var evening = await new Evening { Step = 1 / 20.0, IsHasty = true, Opened = ["collections"] }.OpenServer();
        evening.Start().UntilShown("Play").Pass(1);
        evening.Backstage.Fail(new("collections") { Status = 500 });
        evening.Backstage.SetBalance("pack_grand", 5);
        evening.Pass(10);
        Assert.Empty(Holdings.FindFalse(evening));
    }

    [Fact]
    public void Each_call_that_changes_something_is_tried()
    {
        var calls = typeof(Server.Mutation).GetMethods(BindingFlags.Public | BindingFlags.Instance | BindingFlags.DeclaredOnly)
            .Where(method => !method.IsSpecialName).Select(method => char.ToLowerInvariant(method.Name[0]) + method.Name[1..]);
        var tried = Deed.All.Select(deed => deed.Call).Concat(Deed.Elsewhere).ToArray();
        var missing = calls.Except(tried).ToArray();
        Assert.True(missing.Length == 0, $"Say in {nameof(Deed)}.{nameof(Deed.All)} how a player does this: {string.Join(", ", missing)}");
        Assert.Empty(tried.Where(call => call[0] != '/').Except(calls));
    }

    /// <param name="how">How answers come. Null: the player does nothing.</param>
    static async Task<Dictionary<string, string>> Play(string? how)
    {
        await using var evening = await new Evening
        {
            Seed = 3,
            Step = 1 / 10.0,
            IsHasty = true,
            Opened = ["collections", "missions", "clubs"],
            Settings = """
                "suitcases": [{ "name": "box_epic", "chips": [700, 700], "gems": [7, 7], "cards": [0, 0], "boosters": [0, 0] }],
                "albums": { "duplicates": { "goal": 0 } }, "dailyBonus": { "fromFirstDay": true }
                """,
        }.OpenServer();
        evening.Start().UntilAt(SceneNames.DailyBonus).Happen(new LeaveDailyBonusAction(aborted: true)).UntilAt(SceneNames.Home).Pass(2);
        foreach (var item in new[] { "box_epic", "cardback_koi", "xp_hour", "joker_gold", ClubTicket.Name })
            evening.Backstage.SetBalance(item, 1);
        evening.Backstage.SetBalance("gems", 1000);
        evening.Backstage.SetStreak(3);
        evening.Test.Stage.Post(() => evening.Game!.Resolve<WinStreakService>().Update().Forget());
        evening.Pass(2);
        foreach (var deed in Deed.All)
        {
            evening.Change(deed.Prepare);
            evening.Pass(2);
            if (how == null || how == "are refusals" && deed.Call == Deed.Payment) continue;
            if (how == "are refusals") evening.Backstage.Fail(new(deed.Call) { Status = 500 });
            else if (how != "come at once") evening.Wire.Trouble =
                (deed.Call, how == "get lost" ? null : how == "never come" ? Timeout.InfiniteTimeSpan : TimeSpan.FromMinutes(1));
            evening.Test.Stage.Post(() => deed.Do(evening.Game!).Forget());
            if (evening.Wire.Trouble != null)
            {
                evening.Pass(how == "are late by a minute" ? 62 : 12);
                evening.Wire.Trouble = null;
                evening.Pass(5);
            }
            evening.Pass(5);
        }
        // After so much trouble, the game makes pauses before it reads everything anew.
        evening.Pass(30);
        var wrong = Holdings.FindFalse(evening);
        Assert.True(how == null || wrong.Length == 0, string.Join("\n", wrong));
        var all = Holdings.Of(evening);
        // These can't be compared: what is in a pack and which mission follows a skipped one is random, and some things are available again
        // a while after they were taken.
        foreach (var part in new[] { "albums", "presents", "effects" }) all.Remove(part);
        all["missions"] = all["missions"][^1..];
        return all;
    }
}
