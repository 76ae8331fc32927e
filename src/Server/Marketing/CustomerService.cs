namespace GinRummy.Server;

partial class Me
{
    /// <summary>Matches that break off are paid back to everybody.</summary>
    public bool AutoRefundsForGamesEnabled => true;

    /// <summary>Our customer service puts no player into a category.</summary>
    public string[] CustomerServiceUserCategories => [];
}
