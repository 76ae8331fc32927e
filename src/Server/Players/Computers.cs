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
    /// <summary>Guests are numbered from 1.</summary>
    const long FirstComputer = 1_000_000;

    /// <summary>Players like all others, only that the server plays for them. Their order is that of the settings.</summary>
    public Player[] Computers => [.. Settings.Computers.Select(Computer)];

    /// <summary>How well a computer player plays against somebody. Who has yet to learn the game meets opponents who do too: they get better with each match that is won.</summary>
    public double SkillAgainst(Player player, Player computer)
    {
        const double Learnt = 8;
        return Settings.Computers[computer.Computer!.Value].Skill * Math.Min(1, player.MatchesWon / Learnt);
    }

    Player Computer(ComputerPlayer settings, int index)
    {
        var player = Players.Find(FirstComputer + index) ?? Players.Add(FirstComputer + index, NewGuest());
        if (player.Name == settings.Name) return player;
        player.Computer = index;
        player.Name = settings.Name;
        player.Level = settings.Level;
        player.AvatarUrl = Catalogue.Find(settings.Avatar)!.ClientConfig["legacyAvatarUrl"];
        string[] things = [settings.Avatar, settings.Frame, settings.Cardback ?? OneOf("cardBack"), OneOf("ingameBg")];
        foreach (var thing in things) player.Items[thing] = 1;
        player.InUse = [.. things];
        return player;

        string OneOf(string type) => Catalogue.Of(type).ElementAt((index * 5 + 1) % Catalogue.Of(type).Count()).Name;
    }
}
