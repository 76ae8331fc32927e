namespace GinRummy.Game;

/// <summary>The first game has something to say, or to show.</summary>
sealed record SetTutorialStepAction(TutorialStep value) : Action;

sealed record TutorialStep
{
    /// <summary>The last part of the text's key, as in "tutorial.step.MeldIntro". At <see cref="Exit"/> there is no text.</summary>
    public string stepId = Exit;

    /// <summary>The step is shown at once, even while the table is still moving.</summary>
    public bool async;

    /// <summary>
    /// Seconds: before the step begins, until the table goes on after it, and in which the last words fade out. Steps without a
    /// <see cref="fadeOutDuration"/> keep the one before.
    /// </summary>
    public float waitBefore, duration, fadeOutDuration;

    /// <summary>The sticker that the teacher sends.</summary>
    public string? chatMessageId;

    /// <summary>Shows which pile the player doesn't need now, or needs again.</summary>
    public bool deactivateDealerPile, deactivateDiscardPile, activateDiscardPile;

    /// <summary>Offers the button that ends the round with a gin.</summary>
    public bool showKnockButton;

    /// <summary>There is only something to read, and a tap continues.</summary>
    public bool confirm;

    /// <summary>Cards that can't be played; only the disabled ones are shown as such. All others can be played.</summary>
    public Card[] disabledPlayerCards = [], inactivePlayerCards = [];

    /// <summary>Makes the cards that can be played glow.</summary>
    public bool activatePlayerHandReminder;

    /// <summary>From the one step to the other, the deadwood is counted over and over.</summary>
    public bool countDeadwoodAnimation, stopDeadwoodAnimation;

    /// <summary>Labels the cards before this one as deadwood, or the cards from this one on as melds.</summary>
    public Card? activateDeadwoodBannerTo, activateMeldBannerFrom;

    public const string Exit = "Exit";
}
