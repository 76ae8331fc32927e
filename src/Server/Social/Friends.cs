namespace GinRummy.Server;

static class OnlineStatus
{
    public const string Online = "ONLINE", Playing = "IN_GAME", Offline = "OFFLINE";
}

partial class Player
{
    /// <summary>When the latest match ended, in Unix seconds.</summary>
    public long LastMatch { get; set; }
}

partial class World
{
    public Friends Friends => field ??= new(this);
}

/// <summary>Keeps friends informed about each other, and makes computer players behave like friends.</summary>
sealed class Friends(World world) : Feature
{
    static readonly TimeSpan Pause = TimeSpan.FromSeconds(2);

    /// <summary>The players who want to know when friends come and go, and what they were last told.</summary>
    readonly Dictionary<long, Dictionary<string, string>> watching = [];

    bool isLooking;

    SocialSettings Settings => world.Settings.Social;

    /// <param name="known">How many of the friends the player is being told about. Soon they hear of the others, too.</param>
    public void Watch(Player player, int known)
    {
        watching[player.Id] = StatusesOf(player.Friends.Take(known));
        LookLater();
    }

    public void StopWatching(Player player) => watching.Remove(player.Id);

    void LookLater() => world.AfterSave(() =>
    {
        if (!isLooking) world.Timers.Set(Pause, Look);
        isLooking = true;
    });

    void Look()
    {
        isLooking = false;
        foreach (var (id, known) in watching.ToArray())
        {
            if (world.Players.Find(id) is not { } player || !world.Pushes.Reaches(player))
            {
                watching.Remove(id);
                continue;
            }
            var now = StatusesOf(player.Friends);
            // Whoever has ended the friendship seems to have left.
            foreach (var friend in known.Keys) now.TryAdd(friend, OnlineStatus.Offline);
            var news = now.Where(friend => known.GetValueOrDefault(friend.Key) != friend.Value).ToDictionary();
            if (news.Count > 0) world.Pushes.Send(player, "status", news);
            watching[id] = now;
        }
        if (watching.Count > 0) LookLater();
    }

    Dictionary<string, string> StatusesOf(IEnumerable<long> friends) =>
        friends.Select(world.Players.Find).OfType<Player>().ToDictionary(friend => friend.UserId, StatusOf);

    public override void MatchFinished(FinishedMatch match)
    {
        var (player, opponent) = (match.Player, match.Opponent);
        player.LastMatch = opponent.LastMatch = world.Now;
        player.LastOpponents.Remove(opponent.Id);
        player.LastOpponents.Insert(0, opponent.Id);
        if (player.LastOpponents.Count > Settings.LastOpponents) player.LastOpponents.RemoveAt(Settings.LastOpponents);

        // Now and then a computer player wants to be friends after a match, but not with somebody who has just learnt the game, gave up at
        // once, or has said no before.
        if (opponent.Computer == null || !match.IsPlayed || player.MatchesPlayed < 3 || player.Declined.ContainsKey(opponent.Id)
            || IsFull(player) && WhoGivesWay(player) == null || world.Random.NextDouble() >= Settings.Invites) return;
        var (from, to) = (opponent.Id, player.Id);
        world.Timers.Set(TimeSpan.FromSeconds(world.Computers.Think(Settings.Answer)), () =>
        {
            if (world.Players.Find(to) is not { } friend) return;
            if (IsFull(friend) && WhoGivesWay(friend) is { } other) world.Relations.Revoke(other, friend);
            if (!IsFull(friend)) world.Relations.Invite(world.Players.Find(from)!, friend);
        });
    }

    /// <summary>Computer players don't invite somebody who has yet to answer three others.</summary>
    static bool IsFull(Player player) => player.Invitations.Count > 2;

    /// <summary>
    /// The computer player who takes an invitation back for a new one: whoever has waited longest, and for a day at least. People never do.
    /// </summary>
    Player? WhoGivesWay(Player player) => player.Invitations
        .Where(invitation => invitation.ValidUntil - (Settings.InvitationDays - 1) * World.Day <= world.Now)
        .Select(invitation => world.Players.Find(invitation.From)).FirstOrDefault(other => other is { Computer: not null });

    public override void Forget(Player player)
    {
        watching.Remove(player.Id);
        world.Relations.End(player);
    }

    public override void CatchUp(Player player) => world.Relations.ForgetOld(player);

    public override void CatchUp()
    {
        foreach (var computer in world.Computers.All) world.Relations.Answer(computer);
        foreach (var player in world.Pushes.Listeners.Select(world.Players.Find).OfType<Player>())
            if (world.Random.NextDouble() < Settings.Challenges) Challenge(player);
    }

    /// <summary>Makes a computer player challenge the player to a match, if they are friends.</summary>
    void Challenge(Player player)
    {
        var friends = player.Friends.Select(world.Players.Find).OfType<Player>()
            .Where(friend => friend.Computer != null && friend.MayChallenge(player) && StatusOf(friend) == OnlineStatus.Online).ToArray();
        if (friends.Length == 0 || StatusOf(player) != OnlineStatus.Online) return;
        world.Lobby.Challenge(friends[world.Random.Next(friends.Length)], player,
            world.Settings.Variants[world.Random.Next(world.Settings.Variants.Length)]);
    }

    public string StatusOf(Player player) =>
        world.Records.All<RunningMatch>().Any(match => match.Entrants.Any(entrant => entrant.Player == player.Id)) ? OnlineStatus.Playing
        : player.Computer is { } computer ? RhythmOf(computer, player)
        : world.Pushes.Reaches(player) ? OnlineStatus.Online
        : OnlineStatus.Offline;

    /// <summary>
    /// Computer players come, play and go, each at their own times. None of it has to be stored: it follows from the clock. A player who
    /// has just played stays for a while.
    /// </summary>
    string RhythmOf(int computer, Player player)
    {
        var stay = Settings.Stay;
        if (player.LastMatch <= world.Now && world.Now - player.LastMatch < stay) return OnlineStatus.Online;
        var period = (uint)((world.Now + computer * stay / 5) / (stay + computer % 4 * stay / 3));
        var mood = ((period * 2654435761u ^ (uint)computer * 40503u) >> 7) % 100;
        return mood switch
        {
            < 55 => OnlineStatus.Online,
            < 70 => OnlineStatus.Playing,
            _ => OnlineStatus.Offline,
        };
    }
}
