namespace GinRummy.Server;

partial class Me
{
    /// <summary>For matches that are cut short, everybody gets their fee back.</summary>
    public bool AutoRefundsForGamesEnabled => true;

    /// <summary>Our customer service puts no player into a category.</summary>
    public string[] CustomerServiceUserCategories => [];
}
