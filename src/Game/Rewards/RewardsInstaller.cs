namespace GinRummy.Game;

/// <summary>How rewards look, wherever they are won.</summary>
static class RewardsInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<RewardPictures>();
    }
}
