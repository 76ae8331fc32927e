using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>Somebody who goes to the Night Tower, and plays there.</summary>
sealed class TowerVisitor(Evening evening)
{
    const string Tower = "The Night Tower";

    public bool IsInTower => evening.State.currentScene == SceneNames.SpecialEvent;

    /// <summary>How far they have come in its first tower.</summary>
    public SpecialEventUserEntry Climb =>
        evening.Game!.Resolve<SpecialEventsService>().GetSpecialEvent("night_tower")!.streakModes[0].Climb!;

    /// <summary>Starts the game again on the next day, when the tower opens.</summary>
    public TowerVisitor WaitForOpening()
    {
        evening.Start().Quit();
        evening.Sleep(TimeSpan.FromDays(1));
        evening.Start();
        return this;
    }

    /// <summary>Goes in from home. On the first visit a lesson explains the tower.</summary>
    public TowerVisitor Enter()
    {
        evening.UntilShown("Quick · closes in").Pass(2).Press(Tower).Until(() => IsInTower).Pass(1).Learn().Pass(3);
        return this;
    }

    /// <summary>Goes back to where they came from, and in once more.</summary>
    public TowerVisitor EnterAgain()
    {
        evening.Test.Tap("Back");
        return Enter();
    }

    /// <summary>Taps the text that begins like this, such as a button with its price.</summary>
    public TowerVisitor Press(string start)
    {
        evening.Until(() => Shows(start), awaited: $"\"{start}…\"").Pass(2)
            .Press(evening.Texts.First(text => text.StartsWith(start, StringComparison.Ordinal)));
        return this;
    }

    public bool Shows(string start) => evening.Texts.Any(text => text.StartsWith(start, StringComparison.Ordinal));

    public TowerVisitor SitDown()
    {
        evening.Until(() => Shows("Play") || Shows("Again"));
        Press(Shows("Play") ? "Play" : "Again");
        evening.Until(() => evening.IsAtTable).Pass(5);
        return this;
    }

    /// <summary>The opponent leaves the table.</summary>
    /// <param name="leadsBack">Whether the visitor then goes back to the tower, and doesn't stay at the result.</param>
    public TowerVisitor Win(bool leadsBack = true)
    {
        evening.OpponentLeaves();
        Press("Continue");
        return leadsBack ? Press("Back to the tower") : this;
    }

    /// <summary>The player leaves the table.</summary>
    public TowerVisitor Lose()
    {
        evening.Happen(new BackButtonAction()).UntilShown("Leave").Pass(1).Press("Leave");
        return this;
    }

    /// <summary>Waits until the tower has shown everything that has happened.</summary>
    public TowerVisitor Return()
    {
        evening.Until(() => IsInTower).Pass(6);
        return this;
    }
}
