namespace GinRummy.Server;

/// <summary>The letters that players get about clubs. Whoever leaves or enters a club loses those that are no longer true.</summary>
sealed class ClubNews(World world)
{
    public const string
        Invited = "club:invite:received", Asked = "club:joinrequest:received", Accepted = "club:joinrequest:accepted",
        Refused = "club:joinrequest:rejected", Removed = "club:kicked", Leads = "club:newfounder", Replaced = "club:founder:replaced";

    /// <summary>What the player is in their club. Only the latest of these letters counts.</summary>
    static readonly string[] Roles = [Accepted, Leads, Replaced];

    static readonly string[] ForMembers = [Asked, .. Roles];

    /// <summary>Invitations aren't among them: members may change to another club.</summary>
    static readonly string[] ForOthers = [Refused, Removed];

    /// <param name="about">The player or club that there can be one such letter about; null: there is only one.</param>
    /// <param name="club">The name of the club, if the letter needs it.</param>
    public void Tell(long player, string kind, string? about = null, string? club = null)
    {
        if (world.Players.Find(player) is not { } person) return;
        if (Roles.Contains(kind)) Forget(player, Roles);
        world.Messages.Add(person, kind, IdOf(kind, about), club == null ? [] : [new("clubName", club)]);
    }

    public void Forget(long player, string kind, string about) => Forget(player, letter => letter.MessageId == IdOf(kind, about));

    public void Forget(long player, string[] kinds) => Forget(player, letter => kinds.Contains(letter.Type));

    public void Enter(long player) => Forget(player, ForOthers);

    public void Leave(long player) => Forget(player, ForMembers);

    public static void ForgetOld(Player player, long before) => player.Inbox.RemoveAll(
        letter => letter.Type.StartsWith("club:", StringComparison.Ordinal) && letter.CreationDate < before);

    void Forget(long player, Predicate<Message> isOver)
    {
        if (world.Players.Find(player) is { } person && person.Inbox.RemoveAll(isOver) > 0) world.Messages.RefreshInbox(person);
    }

    static string IdOf(string kind, string? about) => about == null ? kind : $"{kind}:{about}";
}
