namespace GinRummy.Server;

partial record Settings
{
    /// <summary>See assets/server/marketing.json.</summary>
    public required CustomerServiceSettings CustomerService { get; init; }
}

/// <param name="PaysEntriesBack">Everybody gets their fee back for a match that is cut short. If not, players are told to write to us.</param>
sealed record CustomerServiceSettings(bool PaysEntriesBack);

partial class Me
{
    public bool AutoRefundsForGamesEnabled => Settings.CustomerService.PaysEntriesBack;

    /// <summary>What customer service should know about players who write.</summary>
    public string[] CustomerServiceUserCategories => visit.Player.SubscribedUntil > visit.World.Now ? ["vip"] : [];
}
