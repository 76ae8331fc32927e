using System.Numerics;

namespace GinRummy.SelfPlay;

/// <summary>The first game, played as the teacher says, and the way home from there.</summary>
sealed class FTUETest(Guest guest)
{
    CardsViewInterface cards = null!;

    public async Task FirstGameplayTest()
    {
        await guest.UntilOpen(SceneNames.HomeOnboarding, 100);
        await guest.Click("onboarding.play");
        await guest.UntilOpen(SceneNames.FirstGame);
        cards = guest.Find<GameViewInterface>().cardsViewInterface;
        await Read("MeldIntro");
        await Read("FirstMeld");
        await Do("Passing", () => guest.Stage.Scenes.Named("Player buttons")!.WorldBounds.Center);
        await Do("TakingFive", () => cards.discardPile.WorldPosition);
        await Read("DeadwoodIntro");
        await Read("DeadwoodCalculation");
        await Discard("DiscardingFirstCard", CardRank.King);
        await Do("DrawingFromStock", () => cards.stock.Object.WorldPosition);
        await Discard("DiscardingSecondCard", CardRank.Queen);
        await Do("TakingFour", () => cards.discardPile.WorldPosition);
        await Do("SayingGin", () => guest.Stage.Scenes.Named("Player buttons")!.WorldBounds.Center);
        await Read("GinIntro");
        await Read("ScoreExplanation");
        await guest.UntilOpen(SceneNames.HomeOnboarding);
        await guest.TakePresent();
    }

    Task Read(string step) => Do(step, () => guest.Stage.Canvas.Center);

    /// <summary>Taps a card at its left edge, which no other card covers.</summary>
    Task Discard(string step, CardRank rank) => Do(step, () =>
        cards.playerHand.Children.Select(child => child.Get<CardView>()).FirstOrDefault(card => card?.face?.rank == rank) is { } card
            ? Vector2.Transform(new(-36, 0), card.Object.ToWorld) : null);

    /// <summary>Taps until the teacher goes on; they don't listen while cards are moving.</summary>
    /// <param name="place">Null while the card is still moving.</param>
    async Task Do(string step, Func<Vector2?> place)
    {
        var words = guest.Game!.Resolve<LocalizationService>().LocalizeString($"tutorial.step.{step}")!;
        await guest.Until(() => guest.Read().Contains(words), $"waiting for tutorial step {step} to appear.", 20);
        for (var tries = 0; guest.Read().Contains(words); await guest.Stage.Delay(0.7f))
        {
            Guest.Assert(++tries < 15, $"The tutorial step {step} doesn't end");
            if (place() is { } point) await guest.Tap(point);
        }
    }
}
