namespace GinRummy.Server;

partial record Settings
{
    public required ComputerPlayer[] Computers { get; init; }
}

/// <param name="Avatar">An item of the type "avatarImg".</param>
/// <param name="Cardback">None: one of all that there are.</param>
/// <param name="Skill">From 0, who plays what comes, to 1, who misses nothing.</param>
sealed record ComputerPlayer(string Name, string Avatar, string Frame, int Level, double Skill, string? Cardback = null);

partial class Player
{
    /// <summary>Which of the settings' computer players this is, counted from 0. None for people.</summary>
    public int? Computer { get; set; }
}

partial class World
{
    public Computers Computers => field ??= new(this);
}

/// <summary>Players like all others, only that the server plays for them.</summary>
sealed class Computers(World world)
{
    /// <summary>Guests are numbered from 1.</summary>
    const long FirstComputer = 1_000_000;

    /// <summary>In the order of the settings.</summary>
    public Player[] All => [.. world.Settings.Computers.Select(Computer)];

    /// <summary>
    /// How well a computer player plays against somebody. Who has yet to learn the game meets opponents who do too: they get better with each
    /// match that is won.
    /// </summary>
    public double SkillAgainst(Player player, Player computer)
    {
        const double Learnt = 8;
        return world.Settings.Computers[computer.Computer!.Value].Skill * Math.Min(1, player.MatchesWon / Learnt);
    }

    /// <summary>How long one of them needs to make up his mind.</summary>
    /// <param name="time">From the first number to the second.</param>
    public double Think(double[] time) => time[0] + (time[1] - time[0]) * world.Random.NextDouble();

    Player Computer(ComputerPlayer settings, int index)
    {
        var player = world.Players.Find(FirstComputer + index) ?? world.Players.Add(FirstComputer + index, world.Players.NewGuest());
        if (player.Name == settings.Name) return player;
        player.Computer = index;
        player.Name = settings.Name;
        player.Level = settings.Level;
        player.AvatarUrl = world.Catalogue.Find(settings.Avatar)!.ClientConfig["legacyAvatarUrl"];
        string[] things = [settings.Avatar, settings.Frame, settings.Cardback ?? OneOf("cardBack"), OneOf("ingameBg")];
        foreach (var thing in things) player.Items[thing] = 1;
        player.InUse = [.. things];
        return player;

        string OneOf(string type) => world.Catalogue.Of(type).ElementAt((index * 5 + 1) % world.Catalogue.Of(type).Count()).Name;
    }
}
