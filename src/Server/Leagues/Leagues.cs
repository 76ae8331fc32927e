using System.Globalization;
using System.Text.Json.Serialization;

namespace GinRummy.Server;

/// <summary>How a player stands in the leagues.</summary>
sealed class LeagueCard
{
    /// <summary>Null while the player isn't taking part: they enter with their next match.</summary>
    public string? Group { get; set; }

    /// <summary>The season in which the player has won their trophies, also before they take part.</summary>
    public int Season { get; set; }

    /// <summary>The player's latest division, counted from 1. 0: they have never played for trophies.</summary>
    public int Division { get; set; }

    /// <summary>The division in which a player who has left the league starts again.</summary>
    [JsonIgnore] public int Comeback => Math.Max(1, Division - 1);

    /// <summary>How many divisions the player has moved up since the previous season.</summary>
    public int Climbed { get; set; }

    /// <summary>Whether the player has won or lost a match for trophies in this season, and not just given up at once.</summary>
    public bool HasPlayed { get; set; }

    /// <summary>The results of past seasons that the player hasn't seen yet, oldest first.</summary>
    public List<SeasonResult> Results { get; set; } = [];

    public SeasonResult? Previous { get; set; }

    /// <summary>The season whose result was booked last, and what it brought.</summary>
    public ConfirmedSeason? Confirmed { get; set; }

    /// <summary>How many seasons in a row the player has been in the highest division.</summary>
    public int SeasonsAtTop { get; set; }
}

sealed record SeasonResult(string SeasonId, string DivisionId, int Position, long Points, Goods[] Rewards);

sealed record ConfirmedSeason(string SeasonId, GoodsUpdate[] Goods);

partial class Player
{
    public LeagueCard League { get; set; } = new();
}

partial class GameOutcomes
{
    public LeaguesOutcome? LeaguesOutcome { get; set; }
}

/// <param name="PreviousPosition">Before the match.</param>
sealed record LeaguesOutcome(int CurrentPosition, int PreviousPosition, string DivisionId, long Points);

partial class World
{
    public Leagues Leagues => field ??= new(this);
}

/// <summary>
/// Seasons in which players compete for trophies. The best of a group move up a division, the last move down, and many get a box.
/// </summary>
sealed class Leagues(World world) : Feature
{
    static readonly TimeSpan Minute = TimeSpan.FromMinutes(1);

    /// <summary>The latest season whose beginning was announced to the players.</summary>
    int running = -1;

    LeagueSettings Settings => world.Settings.Leagues;

    public override void MatchFinished(FinishedMatch match)
    {
        var (player, change) = (match.Player, match.Outcomes.TrophyOutcome?.TrophiesDiff ?? 0);
        if (match.Table == null || !world.Settings.IsOpen("leagues", player)) return;
        CatchUp(player);
        var isNew = GroupOf(player) == null;
        if (isNew && !match.IsPlayed) return;
        var group = GroupOf(player) ?? Place(player, player.League.Group == null ? player.League.Comeback : player.League.Division);
        var own = group.Members.Find(member => member.Player == player.Id)!;
        // They bring what they have won this season before this match.
        if (isNew) own.Points = Math.Max(0, player.Trophies.Values.Sum() - change);
        var before = RowOf(player, group).Place;
        own.Points = Math.Max(0, own.Points + change);
        player.League.HasPlayed |= match.IsPlayed;
        if (group.Members.Find(member => member.Player == match.Opponent.Id) is { IsComputer: true } rival)
            rival.Points += match.IsWon ? -match.Table.Trophies / 2 : match.Table.Trophies;
        world.Rivals.KeepUp(group);
        match.Outcomes.LeaguesOutcome = new(RowOf(player, group).Rank, before, $"{group.Division}", own.Points);
        world.Clubs.CountTrophies();
    }

    /// <summary>Null also if the group doesn't know the player: when a record is damaged, an older copy takes its place.</summary>
    public LeagueGroup? GroupOf(Player player) =>
        world.Records.Find<LeagueGroup>(player.League.Group) is { } group && group.Members.Exists(member => member.Player == player.Id)
            ? group : null;

    LeagueRow RowOf(Player player, LeagueGroup group) =>
        world.LeagueGroups.Rank(group, group.Members).First(row => row.Member.Player == player.Id);

    /// <summary>
    /// A season ends for each player while they are connected, or when they come back. That way nobody waits while everybody else's results
    /// are worked out.
    /// </summary>
    public override void CatchUp(Player player)
    {
        var season = Settings.SeasonAt(world.Now);
        // If the clock was wrong, another player's visit may have set their group back to a season that is over by now.
        if (player.League.Season < season || GroupOf(player)?.Season < season) End(player);
        else if (world.IsFarAhead(Settings.BeginOf(player.League.Season))) SetBack(player.League, season);
    }

    public override void CatchUp()
    {
        TellOfEnd();
        var rest = TimeSpan.FromSeconds(Settings.EndOf(Settings.SeasonAt(world.Now)) - world.Now);
        // This is called every minute, but players who are watching the last seconds should see the end at once.
        if (rest < Minute) world.Timers.Set(rest, TellOfEnd);
    }

    void TellOfEnd()
    {
        var season = Settings.SeasonAt(world.Now);
        if (running == season) return;
        world.AfterSave(() => running = season);
        foreach (var id in world.Pushes.Listeners) world.Timers.Set(TimeSpan.Zero, () => CatchUp(world.Players.Find(id)!));
    }

    /// <summary>The player's season is still to come, so the clock was wrong when it began: it is treated as the current one.</summary>
    void SetBack(LeagueCard card, int season)
    {
        card.Season = season;
        if (world.Records.Find<LeagueGroup>(card.Group) is { } group)
            (group.Season, group.Begin) = (season, Math.Min(group.Begin, world.Now));
    }

    void End(Player player)
    {
        // The clubs' season ends with the trophies that their members have in these groups.
        world.Clubs.CatchUp();
        var card = player.League;
        // In each season a table gives a player only a limited number of trophies. The count starts again. New players have had no season.
        if (card.Season > 0)
        {
            player.Trophies.Clear();
            // The client's flag for having warned of a table without trophies. There are new ones now.
            player.TemporaryFlags.Remove("MaxTrophyPopUp");
            world.Pushes.Send(player, "seasonEnded", null);
        }
        card.Season = Settings.SeasonAt(world.Now);
        if (GroupOf(player) is not { } group)
        {
            card.Group = null;
            return;
        }
        var row = RowOf(player, group);
        card.SeasonsAtTop = CountAtTop(card, group);
        if (!card.HasPlayed && card.Results.Count == 0)
        {
            // Players who didn't play leave the league.
            card.Results.Add(new(NameOf(group.Season), $"{group.Division}", row.Place, row.Points, []));
            (card.Group, card.Climbed) = (null, 0);
        }
        else
        {
            if (card.HasPlayed)
                card.Results.Add(card.Previous = new(NameOf(group.Season), $"{group.Division}", row.Place, row.Points, row.Rewards));
            // Players who didn't play, but haven't yet seen how an earlier season ended, keep their division until they come back.
            card.Climbed = card.HasPlayed ? world.LeagueGroups.ClimbOf(row, group) : 0;
            Place(player, group.Division + card.Climbed);
        }
        world.Champions.Honour(group);
        world.LeagueGroups.Leave(group);
        world.Clubs.CountTrophies();
    }

    /// <summary>
    /// Counts the season that has ended. Players who have earned the reward for several in a row keep it until they collect it, however
    /// long they stay away.
    /// </summary>
    int CountAtTop(LeagueCard card, LeagueGroup group)
    {
        var count = card.HasPlayed && group.Division >= Settings.Divisions.Length ? card.SeasonsAtTop + 1 : 0;
        if (Math.Max(count, card.SeasonsAtTop) >= Settings.Loyalty.Seasons) return Settings.Loyalty.Seasons;
        var hasMissedOne = group.Season < Settings.SeasonAt(world.Now) - 1;
        return hasMissedOne ? 0 : count;
    }

    public override void Forget(Player player)
    {
        if (world.Records.Find<LeagueGroup>(player.League.Group) is { } group) world.LeagueGroups.Leave(group);
    }

    LeagueGroup Place(Player player, int division)
    {
        // The player's last division may no longer be there.
        division = Math.Min(division, Settings.Divisions.Length);
        var group = world.LeagueGroups.Enter(player, division);
        player.League.Group = group.Id;
        player.League.Season = group.Season;
        player.League.Division = division;
        player.League.HasPlayed = false;
        return group;
    }

    static string NameOf(int season) => season.ToString(CultureInfo.InvariantCulture);

    /// <summary>How many percent more chips a player's boxes hold.</summary>
    public int BonusOf(Player player) => player.League.Group == null ? 0 : Settings[player.League.Division].Bonus;

    /// <summary>
    /// Gives what a season has brought. Boxes are opened at once. What else there is comes first, because clients may not have room for
    /// everything.
    /// </summary>
    public GoodsUpdate[] Reward(Player player, SeasonResult result) =>
    [
        .. result.Rewards.OrderBy(reward => world.Boxes.IsBox(reward.Name)).SelectMany(reward =>
        {
            if (world.Inventory.HasForGood(player, reward.Name)) return world.Boxes.GrantCard(player, reward.Name, result.Rewards);
            if (!world.Boxes.IsBox(reward.Name)) return world.Inventory.Grant(player, reward);
            world.Inventory.GrantSilently(player, reward);
            return world.Boxes.Open(player, reward.Name);
        }),
        .. world.Champions.Reward(player, result),
    ];
}
