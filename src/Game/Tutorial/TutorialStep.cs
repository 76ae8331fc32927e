namespace GinRummy.Game;

/// <summary>The first game has something to say, or to show.</summary>
sealed record SetTutorialStepAction(TutorialStep value) : Action;

sealed record TutorialStep
{
    /// <summary>The end of the key of what is said, "tutorial.step.MeldIntro". Nothing is said at <see cref="Exit"/>.</summary>
    public string stepId = Exit;

    /// <summary>Shown at once, also while the table still moves.</summary>
    public bool async;

    /// <summary>There is only something to read, and a tap leads on.</summary>
    public bool confirm;

    /// <summary>These can't be played, and only the disabled ones look so. All others can.</summary>
    public Card[] disabledPlayerCards = [], inactivePlayerCards = [];

    /// <summary>Lets those shine that can be played.</summary>
    public bool activatePlayerHandReminder;

    /// <summary>Counts the deadwood before the player's eyes, over and over, until a later step stops it.</summary>
    public bool countDeadwoodAnimation, stopDeadwoodAnimation;

    /// <summary>Names the cards of the hand before this one, or from this one on.</summary>
    public Card? activateDeadwoodBannerTo, activateMeldBannerFrom;

    public const string Exit = "Exit";
}
