namespace GinRummy.Game;

/// <summary>Keeps everything from being touched until an answer is there.</summary>
sealed class ClubsWait : Component
{
    /// <summary>What comes at once needs no spinner.</summary>
    const float Patience = 0.3f;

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
        spinner.FadeTo(1, 0.2f).After(Patience);
    }
}
