namespace GinRummy.Server;

partial class Me
{
    /// <summary>For matches that are cut short, everybody gets their fee back.</summary>
    public bool AutoRefundsForGamesEnabled => true;

    /// <summary>Our customer service doesn't sort players into categories.</summary>
    public string[] CustomerServiceUserCategories => [];
}
