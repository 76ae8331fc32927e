namespace GinRummy.Game;

// The table of the first game.
sealed partial class GameView
{
    /// <summary>From now on the lesson decides which cards can be played.</summary>
    public PlayerCardHand StartTutorial()
    {
        cardAnimationService.IsTutorial = true;
        playerHand.SetTutorial();
        return playerHand;
    }

    public void LightenDiscardPile() => discardPile.LightenPile();
}
