using System.Text.RegularExpressions;

namespace GinRummy.Server;

partial class World
{
    public ClubRegister ClubRegister => field ??= new(this);
}

/// <summary>Checks what players write about their clubs. No two clubs have the same name.</summary>
sealed class ClubRegister(World world)
{
    /// <summary>How long a name is reserved for a player who plans a club.</summary>
    static readonly TimeSpan PlanTime = TimeSpan.FromMinutes(15);

    Dictionary<long, PlannedName> Planned => world.Records.The<PlannedNames>().All;

    public void Plan(Player player, ClubCard card)
    {
        foreach (var (other, name) in Planned)
            if (!world.IsAhead(name.Until, PlanTime)) Planned.Remove(other);
        Planned[player.Id] = new(card.Name, world.In(PlanTime));
        player.PlannedClub = card;
    }

    /// <summary>Called when the club is founded, or the player deletes their account.</summary>
    public void EndPlan(Player player)
    {
        Planned.Remove(player.Id);
        player.PlannedClub = null;
    }

    /// <summary>Checks what a player has written about a club, and accepts it if there is nothing wrong with it.</summary>
    /// <param name="club">The club that is being edited; null for a new one.</param>
    public ClubVerdict Judge(Player player, ClubCard card, Club? club, Action accept)
    {
        var settings = world.Settings.Clubs;
        var isSound = card.Name.Length >= settings.NameLength[0] && card.Name.Length <= settings.NameLength[1]
            && card.Description.Length <= settings.MaxDescription
            && Names.IsSound(card.Name) && !Names.TurnsWriting(card.Description)
            && settings.Languages.Contains(card.Language) && card.Type is ClubCard.Public or ClubCard.Private
            && world.Membership.IsOpenTo(player)
            && Knows("colors", card.Emblem.Color) && Knows("backgrounds", card.Emblem.Shape) && Knows("icons", card.Emblem.Symbol);
        if (!isSound) return new(ClubAnswer.Error);
        ClubFault[] faults =
        [
            new("NAME_CONTAINS_BAD_WORD", FindBlocked(card.Name)),
            new("DESCRIPTION_CONTAINS_BAD_WORD", FindBlocked(card.Description)),
            new("NAME_NOT_UNIQUE", IsNameTaken(card.Name, player, club) ? [card.Name] : []),
        ];
        faults = Array.FindAll(faults, fault => fault.BlockedWords.Length > 0);
        if (faults.Length > 0) return new(ClubAnswer.BlockedWord, "", faults);
        accept();
        return new(ClubAnswer.Success, club?.Id ?? "");

        bool Knows(string kind, string name) =>
            world.Configuration["clubs_client_config"]?["logo"]?[kind]?.AsArray().Any(entry => (string?)entry?["name"] == name) == true;
    }

    string[] FindBlocked(string text) =>
        [.. world.Settings.Clubs.Blocked.SelectMany(word => Regex.Matches(
                Names.WithOneI(text), $@"\b{Regex.Escape(Names.WithOneI(word))}\b", RegexOptions.IgnoreCase | RegexOptions.CultureInvariant))
            .Select(match => text.Substring(match.Index, match.Length)).Distinct()];

    /// <summary>Names that are reserved for a planned club count as taken, too.</summary>
    /// <param name="by">The player whose own plan doesn't count.</param>
    /// <param name="except">The club that has the name already.</param>
    public bool IsNameTaken(string name, Player by, Club? except = null)
    {
        return world.Records.All<Club>().Any(club => club != except && IsSame(club.Card.Name))
            || Planned.Any(planned => planned.Key != by.Id && world.IsAhead(planned.Value.Until, PlanTime) && IsSame(planned.Value.Name));

        bool IsSame(string other) => Names.WithOneI(other).Equals(Names.WithOneI(name), StringComparison.OrdinalIgnoreCase);
    }
}
