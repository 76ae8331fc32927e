namespace GinRummy.Server;

partial record Settings
{
    public required ComputerPlayer[] Computers { get; init; }
}

/// <param name="Avatar">An item of the type "avatarImg".</param>
/// <param name="Cardback">Null: the server picks one.</param>
/// <param name="Skill">How many of their discards they think over, and how many runs on the pile they notice, from 0 to 1.</param>
/// <param name="Pace">How long they think, as a factor of the usual time.</param>
/// <param name="Patience">From 0, for a player who knocks as soon as they may, to 1, for one who always hopes for gin.</param>
/// <param name="Temper">One of the settings' <see cref="Settings.Tempers"/>.</param>
sealed record ComputerPlayer(string Name, string Avatar, string Frame, int Level, double Skill, string? Cardback = null, double Pace = 1,
    double Patience = 0.5, string Temper = Manners.Friendly);

partial class Player
{
    /// <summary>Which of the settings' computer players this is, counted from 0. Null for people.</summary>
    public int? Computer { get; set; }

    /// <summary>How well the player plays: the skill of computer players against whom they win about half of their matches.</summary>
    public double Strength { get; set; } = Computers.Newcomer;
}

partial class World
{
    public Computers Computers => field ??= new(this);
}

/// <summary>Players like all others, except that the server plays for them.</summary>
sealed class Computers(World world)
{
    /// <summary>Guests are numbered from 1.</summary>
    public const long First = 1_000_000;

    /// <summary>The <see cref="Player.Strength"/> that everybody begins with.</summary>
    public const double Newcomer = 0.05;

    /// <summary>Computer players who are no longer in the settings are still somebody's friends, and still in clubs.</summary>
    static readonly ComputerPlayer Retired = new("", "", "", Level: 1, Skill: Newcomer);

    /// <summary>In the order of the settings.</summary>
    public Player[] All => [.. world.Settings.Computers.Select(Computer)];

    /// <summary>
    /// Refuses faces, tempers and things for guests that don't exist. With a single one of them, nobody would find an opponent, or new
    /// players couldn't begin, such as without chips.
    /// </summary>
    public static void Check(Settings settings, Catalogue catalogue)
    {
        foreach (var face in settings.Computers.Select(computer => computer.Avatar).Concat(settings.Guest.Avatars))
            if (catalogue.Find(face)?.ClientConfig.ContainsKey("legacyAvatarUrl") != true)
                throw SettingsFiles.Mistake($"There is no face {face} with a legacyAvatarUrl.");
        foreach (var item in settings.Guest.Items.Keys.Concat(settings.Guest.InUse))
            if (catalogue.Find(item) == null) throw SettingsFiles.Mistake($"settings.guest: There is no item '{item}'.");
        foreach (var computer in settings.Computers)
            if (!settings.Tempers.ContainsKey(computer.Temper))
                throw SettingsFiles.Mistake($"There is no temper {computer.Temper} for {computer.Name}.");
    }

    /// <summary>
    /// A computer player whom the player beats about half the time, and whose level isn't far from theirs. Whoever looks like the player or
    /// one of the last few opponents comes last, and the latest opponent after all others: a new match is one with somebody else.
    /// </summary>
    public Player ChooseFor(Player player)
    {
        const int Choice = 5, Recent = 4;
        // How much a difference of one level weighs, compared with a difference in skill.
        const double Level = 0.01;
        string?[] faces = [player.AvatarUrl, .. player.LastOpponents.Take(Recent).Select(id => world.Players.Find(id)?.AvatarUrl)];
        var there = All.Where(computer => world.Friends.StatusOf(computer) == OnlineStatus.Online).ToArray();
        var near = (there.Length <= Choice ? All : there)
            .OrderBy(computer => computer.Id == player.LastOpponents.FirstOrDefault())
            .ThenBy(computer => faces.Contains(computer.AvatarUrl))
            .ThenBy(computer => Math.Abs(SettingsOf(computer).Skill - player.Strength) + Level * Math.Abs(computer.Level - player.Level))
                .Take(Choice).ToArray();
        return near[world.Random.Next(near.Length)];
    }

    /// <summary>
    /// Players who win more than they lose meet better opponents from now on. The more they have played, the less a single match counts.
    /// </summary>
    public static void Judge(Player player, bool isWon)
    {
        // Strength drifts back to that of a newcomer, so good players win a little more than half of their matches.
        const double Least = 0.016, Most = 0.08, Weight = 1.2, Fading = 0.002;
        var step = Math.Clamp(Weight / player.MatchesPlayed, Least, Most) * Experience(player);
        player.Strength = Math.Clamp(player.Strength + (isWon ? step : -step) - Fading * (player.Strength - Newcomer), 0, 1);
    }

    /// <summary>The opponent that plays for a computer player at a table.</summary>
    public Opponent Seat(Player computer, Player other, Match match, int seat, ITable table)
    {
        var (settings, thinking, seed) = (SettingsOf(computer), world.Settings.Waits.Thinking, world.Random.Next());
        return new CardSharp(match, seat, new(seed), table, [.. thinking.Select(time => time * settings.Pace)],
            settings.Skill * Experience(other), settings.Patience)
        {
            Manners = new(match, seat, new(~seed), table, world.Settings, settings, other, other.Friends.Contains(computer.Id)),
        };
    }

    /// <summary>From 0 to 1. Opponents of a beginner play below their skill, and get better with each match that they win.</summary>
    static double Experience(Player player)
    {
        const double Learnt = 12;
        return Math.Min(1, player.MatchesWon / Learnt);
    }

    public ComputerPlayer SettingsOf(Player computer) =>
        world.Settings.Computers.ElementAtOrDefault(computer.Computer!.Value) ?? Retired;

    /// <summary>How long a computer player takes to make up their mind.</summary>
    /// <param name="time">The least and the most.</param>
    public double Think(double[] time) => time[0] + (time[1] - time[0]) * world.Random.NextDouble();

    Player Computer(ComputerPlayer settings, int index)
    {
        var player = world.Players.Find(First + index) ?? world.Players.Add(First + index, world.Players.NewGuest());
        if (player.Name == settings.Name) return player;
        player.Computer = index;
        player.Name = settings.Name;
        player.Level = settings.Level;
        player.Experience = world.Settings.StepOf(settings.Level) * (2 + index % 7) / 10;
        player.AvatarUrl = world.Catalogue.Find(settings.Avatar)!.ClientConfig["legacyAvatarUrl"];
        string[] things = [settings.Avatar, settings.Frame, settings.Cardback ?? OneOf("cardBack"), OneOf("ingameBg")];
        foreach (var thing in things) player.Items[thing] = 1;
        player.InUse = [.. things];
        return player;

        string OneOf(string type) => world.Catalogue.Of(type).ElementAt((index * 5 + 1) % world.Catalogue.Of(type).Count()).Name;
    }
}
