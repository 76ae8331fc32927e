namespace GinRummy.Server;

partial class Mutation
{
    const int MaxNameLength = 40, MaxAddressLength = 500, MaxFlags = 100, MaxFlagLength = 50;

    [Asked]
    public object UpdateUserProfile(string? name, string? avatarURL, bool isFacebookConnectData)
    {
        if (!string.IsNullOrWhiteSpace(name) && name.Length <= MaxNameLength) visit.Player.Name = name.Trim();
        if (!string.IsNullOrEmpty(avatarURL) && avatarURL.Length <= MaxAddressLength) visit.Player.AvatarUrl = avatarURL;
        return new { visit.Player.Name, AvatarURL = visit.Player.AvatarUrl };
    }

    /// <returns>All the flags that the player has now, as with the next one.</returns>
    [Asked] public IEnumerable<string> AddOnboardingFlags(string[]? names) => Add(visit.Player.OnboardingFlags, names ?? []);

    [Asked] public IEnumerable<string> AddTemporaryUserFlag(string? name) => Add(visit.Player.TemporaryFlags, name == null ? [] : [name]);

    static HashSet<string> Add(HashSet<string> flags, string[] names)
    {
        flags.UnionWith(names.Where(name => name is { Length: > 0 and <= MaxFlagLength }).Take(MaxFlags - flags.Count));
        return flags;
    }
}
