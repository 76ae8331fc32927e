namespace GinRummy.Game;

/// <summary>Blocks all touches until an answer arrives.</summary>
sealed class ClubsWait : Component
{
    /// <summary>Seconds until the spinner appears: fast answers need none.</summary>
    const float Delay = 0.3f;

    Spinner spinner = null!;

    protected override void Created()
    {
        Object.Attach<WholeWindow>();
        Object.Attach<TouchBlocker>();
        Object.Lift = 300;
        spinner = Object.AddSpinner();
    }

    protected override void OnEnabled()
    {
        spinner.StopTweens();
        spinner.Object.Opacity = 0;
        spinner.FadeTo(1, 0.2f).After(Delay);
    }
}
