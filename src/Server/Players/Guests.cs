namespace GinRummy.Server;

partial class World
{
    /// <summary>Guests start alike, but with different faces.</summary>
    public Player NewGuest()
    {
        var avatar = Settings.Guest.Avatars[Random.Next(Settings.Guest.Avatars.Length)];
        return new()
        {
            AvatarUrl = Catalogue.Find(avatar)!.ClientConfig["legacyAvatarUrl"],
            Items = new(Settings.Guest.Items),
            InUse = [.. Settings.Guest.InUse, avatar],
            OnboardingFlags = [.. Settings.Guest.OnboardingFlags],
        };
    }
}
