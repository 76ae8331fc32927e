namespace GinRummy.Server;

partial class Mutation
{
    const int MaxNameLength = 40, MaxAddressLength = 500, MaxFlags = 100, MaxFlagLength = 50;

    [Asked]
    public object UpdateUserProfile(string? name, string? avatarURL, bool isFacebookConnectData)
    {
        if (name is { Length: <= MaxNameLength } && Names.IsSound(name)) visit.Player.Name = name.Trim();
        var linked = visit.World.OuterAccounts.PicturesOf(visit.Player).FirstOrDefault(picture => avatarURL == visit.AddressOf(picture));
        if (linked != null) visit.Player.AvatarUrl = linked;
        else if (avatarURL is { Length: <= MaxAddressLength } && IsOwnFace(avatarURL)) visit.Player.AvatarUrl = avatarURL;
        ShowInClub();
        return new { visit.Player.Name, AvatarURL = visit.AddressOf(visit.Player.AvatarUrl) };
    }

    /// <summary>The player looks different now, also among the members of their club.</summary>
    void ShowInClub()
    {
        if (visit.World.Membership.ClubOf(visit.Player) is { } club) visit.World.Membership.Refresh(club);
    }

    /// <summary>One of the game's pictures that the player has, or one from somewhere else.</summary>
    bool IsOwnFace(string address) =>
        visit.World.Catalogue.Of("avatarImg")
            .Any(item => item.ClientConfig.GetValueOrDefault("legacyAvatarUrl") == address && visit.Player.Has(item.Name) > 0)
        || Uri.TryCreate(address, UriKind.Absolute, out var page) && page.Scheme == Uri.UriSchemeHttps;

    /// <returns>All the flags that the player has now.</returns>
    [Asked] public IEnumerable<string> AddOnboardingFlags(string[]? names) => Add(visit.Player.OnboardingFlags, names ?? []);

    [Asked] public IEnumerable<string> AddTemporaryUserFlag(string? name) => Add(visit.Player.TemporaryFlags, name == null ? [] : [name]);

    static HashSet<string> Add(HashSet<string> flags, string[] names)
    {
        flags.UnionWith(names.Where(name => name is { Length: > 0 and <= MaxFlagLength }).Take(MaxFlags - flags.Count));
        return flags;
    }
}
