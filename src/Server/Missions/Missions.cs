using System.Text.Json;
using System.Text.Json.Serialization;

namespace GinRummy.Server;

partial record Settings
{
    /// <summary>See assets/server/missions.json.</summary>
    public required MissionSettings Missions { get; init; }
}

/// <param name="Days">The difficulties of a day's missions, by the level from which they apply.</param>
/// <param name="Subscribers">The difficulties of the additional missions for subscribers.</param>
/// <param name="Delay">How many seconds pass before the client shows progress: the match should be over by then.</param>
/// <param name="Worth">For each difficulty.</param>
/// <param name="Goals">How much each mission asks for, by difficulty. 0: the mission doesn't exist at this difficulty.</param>
/// <param name="Every">How many finished missions it takes to get an extra reward, again and again.</param>
sealed record MissionSettings(
    Dictionary<int, int[]> Days, int[] Subscribers, int Skips, int Delay, MissionWorth[] Worth, Dictionary<string, int[]> Goals, int Every,
    Dictionary<string, long> Extra) : IJsonOnDeserialized
{
    void IJsonOnDeserialized.OnDeserialized()
    {
        Settings.CheckLength("missions.every", Every);
        if (Goals.Keys.FirstOrDefault(mission => !Missions.Rules.ContainsKey(mission)) is { } uncounted)
            throw new JsonException($"Missions.cs has no rule for counting the mission '{uncounted}'.");
    }
}

/// <param name="Points">For the weekly quest.</param>
sealed record MissionWorth(Dictionary<string, long> Rewards, int Points);

/// <param name="Id">What the player has to do. The client has a text for it.</param>
sealed record Mission(string Id, int Difficulty, int Goal)
{
    public int Progress { get; set; }
    public bool IsClaimed { get; set; }
    [JsonIgnore] public bool IsFinished => Progress >= Goal;
}

/// <summary>A player's missions of the day.</summary>
sealed class MissionList
{
    public List<Mission> All { get; set; } = [];
    public long EndTs { get; set; }
    public int Skips { get; set; }

    /// <summary>The missions that the player has swapped for others today. They don't come back.</summary>
    public List<string> Skipped { get; set; } = [];

    /// <summary>The missions that the player had the day before, also those that were swapped.</summary>
    public List<string> Yesterday { get; set; } = [];

    /// <summary>Whether the additional missions for subscribers are among them.</summary>
    public bool HasMore { get; set; }

    /// <summary>How many missions the player has ever finished, and how many extra rewards they have received for them.</summary>
    public int Finished { get; set; }
    public int Rewarded { get; set; }
}

partial class Player
{
    public MissionList Missions { get; set; } = new();
}

partial class World
{
    public Missions Missions => field ??= new(this);
}

/// <summary>Small tasks that are new every day. What players do in matches is counted automatically.</summary>
sealed class Missions(World world) : Feature
{
    const string News = "mission:new:dailyreset", Subscription = "ADDITIONAL_MISSIONS", Told = "missions";

    /// <summary>How far each mission is after a match, if it was that far before.</summary>
    public static readonly Dictionary<string, Func<int, FinishedMatch, int>> Rules = new()
    {
        ["play"] = (before, _) => before + 1,
        ["win"] = (before, match) => before + (match.IsWon ? 1 : 0),
        ["round"] = (before, match) => before + match.WonRounds.Count(),
        ["points"] = (before, match) => before + match.WonRounds.Sum(round => round.Points),
        ["bestRound"] = (before, match) => match.WonRounds.Select(round => round.Points).Append(before).Max(),
        ["knock"] = (before, match) => before + match.WonRounds.Count(round => round.Result == RoundResult.Knock),
        ["gin"] = (before, match) => before + match.WonRounds.Count(round => round.Result is RoundResult.Gin or RoundResult.BigGin),
        ["undercut"] = (before, match) => before + match.WonRounds.Count(round => round.Result == RoundResult.Undercut),
        ["quick"] = WinAt("quick"),
        ["target"] = WinAt("target"),
        ["oklahoma"] = WinAt("oklahoma"),
    };

    readonly MissionSettings settings = world.Settings.Missions;

    public override void CatchUp(Player player)
    {
        var missions = player.Missions;
        if (world.IsFarAhead(missions.EndTs - World.Day)) missions.EndTs = world.BeginOf(world.Today + 1);
        if (world.IsFarAhead(player.Quest.EndTs - WeeklyQuest.Week * World.Day)) player.Quest.EndTs = world.WeeklyQuest.NextMonday;
        if (world.Now >= missions.EndTs) Renew(player, missions);
        // The last points of the week have been added. Whoever has travelled may come to its end during a day.
        if (world.Now >= player.Quest.EndTs) player.Quest = new() { EndTs = world.WeeklyQuest.NextMonday };
        // Players who subscribe during the day get the additional missions at once.
        if (missions.HasMore || !world.Subscriptions.Has(player, Subscription)) return;
        missions.HasMore = true;
        Add(player, settings.Subscribers);
    }

    void Renew(Player player, MissionList missions)
    {
        // Rewards that the player forgot to collect are given now.
        foreach (var mission in missions.All.Where(mission => mission is { IsFinished: true, IsClaimed: false })) Claim(player, mission);
        missions.Yesterday = [.. missions.All.Select(mission => mission.Id), .. missions.Skipped];
        missions.All.Clear();
        missions.Skipped.Clear();
        // The client would take news of old missions for progress in new ones with the same name.
        player.Unseen.RemoveAll(push => push.Type == Told);
        (missions.Skips, missions.HasMore) = (settings.Skips, false);
        missions.EndTs = world.BeginOf(world.Today + 1);
        Add(player, settings.Days.Last(day => day.Key <= player.Level).Value);
        if (!IsOpen(player)) return;
        world.Messages.Add(player, "mission:new", News);
    }

    void Add(Player player, int[] difficulties)
    {
        foreach (var difficulty in difficulties)
            if (Draw(player, difficulty) is { } mission) player.Missions.All.Add(mission);
    }

    public override void MatchFinished(FinishedMatch match)
    {
        var player = match.Player;
        if (!match.IsPlayed || !IsOpen(player)) return;
        CatchUp(player);
        foreach (var mission in player.Missions.All)
        {
            // Until midnight, players may have one that was taken out of the game.
            if (!Rules.TryGetValue(mission.Id, out var rule)) continue;
            var progress = Math.Min(mission.Goal, rule(mission.Progress, match));
            if (mission.IsFinished || progress == mission.Progress) continue;
            mission.Progress = progress;
            if (mission.IsFinished) player.Missions.Finished++;
            world.Pushes.Send(player, "progress", new { status = new { missionId = mission.Id, progress = $"{progress}" } }, type: Told);
        }
    }

    bool IsOpen(Player player) => world.Settings.IsOpen("missions", player);

    static Func<int, FinishedMatch, int> WinAt(string variant) =>
        (before, match) => before + (match.IsWon && match.Variant == variant ? 1 : 0);

    /// <summary>
    /// Draws a random mission that the player doesn't have yet. If there are others, it is neither one that they have swapped away today, nor
    /// one of yesterday's.
    /// </summary>
    /// <returns>Null if the settings have no other mission of this difficulty.</returns>
    public Mission? Draw(Player player, int difficulty)
    {
        var free =
            settings.Goals.Where(mission => mission.Value[difficulty] > 0 && !player.Missions.All.Exists(other => other.Id == mission.Key))
                .ToArray();
        foreach (var old in new[] { player.Missions.Skipped, player.Missions.Yesterday })
            if (free.Where(mission => !old.Contains(mission.Key)).ToArray() is { Length: > 0 } others) free = others;
        if (free.Length == 0) return null;
        var (id, goals) = free[world.Random.Next(free.Length)];
        return new(id, difficulty, goals[difficulty]);
    }

    /// <summary>Pays for a finished mission, and for the steps of the quest that its points reach.</summary>
    public (GoodsUpdate[] Goods, StepGoods[] Steps) Claim(Player player, Mission mission)
    {
        mission.IsClaimed = true;
        var worth = settings.Worth[mission.Difficulty];
        return (world.Inventory.Grant(player, Goods.Of(worth.Rewards)), world.WeeklyQuest.Add(player, worth.Points));
    }

    /// <summary>The missions, as the client is told about them.</summary>
    public IEnumerable<object> Show(Player player) => player.Missions.All.Select(mission => new
    {
        mission.Id,
        Claimed = mission.IsClaimed,
        mission.Difficulty,
        mission.Goal,
        mission.Progress,
        DelayNotificationInSec = settings.Delay,
        Rewards = Goods.Of(settings.Worth[mission.Difficulty].Rewards),
        RewardQuestPoints = settings.Worth[mission.Difficulty].Points,
        IsSubscription = false,
        IsInteractable = true,
    });

    /// <summary>The number of finished missions that brings the next extra reward.</summary>
    public int NextExtra(Player player) => (player.Missions.Rewarded + 1) * settings.Every;
}

partial class Me
{
    public object Missions
    {
        get
        {
            var (missions, next) = (visit.Player.Missions, visit.World.Missions.NextExtra(visit.Player));
            return new
            {
                Status = "SUCCESS",
                Missions = visit.World.Missions.Show(visit.Player),
                EndTsInSec = missions.EndTs,
                SkipRemaining = missions.Skips,
                MissionsFinishedAmountInfo = new
                {
                    Collectable = missions.Finished >= next,
                    MissionsFinishedAmount = missions.Finished,
                    MissionsFinishedGoals = new[] { new { RewardGoal = next, Rewards = Goods.Of(Settings.Missions.Extra) } },
                },
            };
        }
    }
}

partial class Mutation
{
    MissionList Missions => visit.Player.Missions;

    /// <summary>A client that asks again because the answer was lost is told how things stand, and the player isn't paid again.</summary>
    /// <returns>Nothing if the mission isn't finished.</returns>
    [Asked]
    public object? ClaimMission(string? id)
    {
        if (Missions.All.Find(mission => mission.Id == id) is not { IsFinished: true } mission) return null;
        var completed = visit.Player.Quest.Completed;
        var (goods, steps) = mission.IsClaimed ? ([], []) : visit.World.Missions.Claim(visit.Player, mission);
        return new
        {
            mission.Id,
            Status = "SUCCESS",
            CurrentMissions = visit.World.Missions.Show(visit.Player),
            GoodsUpdates = goods,
            QuestUpdate = new
            {
                NewQuest = visit.Player.Quest.Completed > completed,
                Status = "SUCCESS",
                Info = visit.World.WeeklyQuest.Show(visit.Player),
                RewardsInfo = new { Status = steps.Length > 0 ? "REWARDS_GRANTED" : "NO_REWARDS", GrantedRewardsPerStep = steps },
            },
        };
    }

    /// <summary>Replaces the mission with another one of the same difficulty.</summary>
    /// <returns>Nothing if the player has no skips left, the mission is finished, or there is no other.</returns>
    [Asked]
    public object? SkipMission(string? id)
    {
        var index = Missions.All.FindIndex(mission => mission.Id == id && !mission.IsFinished);
        if (index < 0 || Missions.Skips == 0) return null;
        if (visit.World.Missions.Draw(visit.Player, Missions.All[index].Difficulty) is not { } other) return null;
        Missions.Skips--;
        Missions.Skipped.Add(Missions.All[index].Id);
        Missions.All[index] = other;
        return new Me(visit).Missions;
    }

    /// <summary>The extra reward for many finished missions.</summary>
    [Asked]
    public object MissionClaimRewardForReachingFinishedMissionsAmount()
    {
        var (player, world) = (visit.Player, visit.World);
        var goals = new List<object>();
        for (var goal = world.Missions.NextExtra(player); Missions.Finished >= goal; goal = world.Missions.NextExtra(player))
        {
            Missions.Rewarded++;
            goals.Add(new { Goal = goal, GoodsUpdates = world.Inventory.Grant(player, Goods.Of(world.Settings.Missions.Extra)) });
        }
        return new { Status = goals.Count > 0 ? "SUCCESS" : "NOTHING", RewardsPerGoal = goals };
    }
}
