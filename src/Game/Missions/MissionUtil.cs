namespace GinRummy.Game;

static class MissionUtil
{
    /// <summary>Missions whose reward waits.</summary>
    public static int GetClaimableCount(MissionData missions) => missions.missions.Count(mission => mission.progress == mission.goal && !mission.claimed);

    public static int RemainingMissions(MissionData missions) => missions.missions.Count(mission => mission.progress != mission.goal);
    public static int TotalMissionCount(MissionData missions) => missions.missions.Count;
}
