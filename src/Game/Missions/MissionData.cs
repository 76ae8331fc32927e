using System.Text.Json.Serialization;

namespace GinRummy.Game;

/// <summary>The missions of the day.</summary>
sealed record MissionData
{
    public const string Fields = $$"""
        status missions {{{Mission.Fields}} delayNotificationInSec} endTsInSec skipRemaining
        missionsFinishedAmountInfo {collectable missionsFinishedAmount missionsFinishedGoals {rewardGoal rewards {amount name} } }
        """;

    public string? status;
    public List<Mission> missions = [];

    /// <summary>When there will be new ones; 0 if these stay.</summary>
    public long endTsInSec;

    public int skipRemaining;
    public MissionsFinishedAmountInfoDTO? missionsFinishedAmountInfo;

    /// <summary>How many missions are finished but haven't paid their rewards yet.</summary>
    public int ToClaim => missions.Count(mission => mission.IsClaimable);

    public Mission? Find(string? id) => missions.Find(mission => mission.id == id);
}

sealed record Mission
{
    public const string Fields = "id claimed difficulty goal progress rewards {name amount} rewardQuestPoints";

    public string id = "";
    public bool claimed;
    public int difficulty, goal, progress;

    /// <summary>Seconds before the player is told about progress.</summary>
    public int delayNotificationInSec;

    public List<Reward> rewards = [];
    public int rewardQuestPoints;

    public bool IsFinished => progress >= goal;
    public bool IsClaimable => IsFinished && !claimed;
    public float Part => goal > 0 ? (float)progress / goal : 1;
}

/// <summary>The extra reward for a number of finished missions.</summary>
sealed record MissionsFinishedAmountInfoDTO
{
    public bool collectable;
    public long missionsFinishedAmount;
    public MissionsFinishedGoalsDTO[] missionsFinishedGoals = [];

    /// <summary>The very mission that reaches a goal brings the extra reward, so that nobody has to finish another one first.</summary>
    public void CountFinished()
    {
        missionsFinishedAmount++;
        collectable |= missionsFinishedGoals.Any(goal => goal.rewardGoal == missionsFinishedAmount);
    }
}

sealed record MissionsFinishedGoalsDTO
{
    public int rewardGoal;
    public List<Reward> rewards = [];
}

/// <summary>A ladder of steps that the player climbs with the points of finished missions.</summary>
sealed record WeeklyQuestData
{
    public const string Available = "AVAILABLE";

    public string? status;
    public WeeklyQuestInfo? info;

    /// <summary>Taking the last reward ended the old quest and started this one.</summary>
    [JsonIgnore]
    public bool isNewQuest;

    public bool IsAvailable => status == Available;

    /// <summary>The quest's steps; none if there is nothing to climb.</summary>
    public WeeklyQuestInfo? Ladder => IsAvailable && info is { stepInfoList.Count: > 0 } ? info : null;
}

sealed record WeeklyQuestInfo
{
    public const string Fields = """
        endTs stepPoints totalPoints step allRewardsCollected
        stepInfoList {goal step totalPoints rewardCollected rewards {amount name}}
        """;

    /// <summary>Null: it has no end.</summary>
    public long? endTs;

    /// <summary>The current step's place in the list; past its end when all are done.</summary>
    public int step;

    public int stepPoints, totalPoints;
    public bool allRewardsCollected;
    public List<WeeklyQuestStepInfo> stepInfoList = [];

    /// <summary>The step that the player is on, or the last one.</summary>
    public WeeklyQuestStepInfo Current => stepInfoList[Math.Clamp(step, 0, stepInfoList.Count - 1)];
}

sealed record WeeklyQuestStepInfo
{
    public int step, goal, totalPoints;
    public bool rewardCollected;
    public List<Reward> rewards = [];
}

partial record VelloranUserData
{
    [Asks(MissionData.Fields)]
    public MissionData? missions;

    [Asks($$"""status info { {{WeeklyQuestInfo.Fields}} }""")]
    public WeeklyQuestData? quest;
}

partial record AppError
{
    public static readonly AppError MissionSkipError = Technical(), MissionCollectError = Technical(), WeeklyQuestTimeEnded = Technical();
}
