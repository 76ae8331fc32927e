namespace GinRummy.Server;

partial class Me
{
    /// <summary>Matches that break off are paid back to everybody.</summary>
    public bool AutoRefundsForGamesEnabled => true;

    /// <summary>Nobody is known there for anything.</summary>
    public string[] CustomerServiceUserCategories => [];
}
