using SkiaSharp;

namespace GinRummy.Game;

/// <summary>The bar that shrinks while a player thinks.</summary>
sealed class TimerBarView
{
    static readonly Picture Track = Shapes.Pill(new(0, 0, 0, 90)), Calm = Shapes.Pill(SKColor.Parse("#5BD08D")), Late = Shapes.Pill(Look.Gold);

    const int Steps = 50;

    readonly SceneObject progressBar;
    readonly Animator barAnimation;
    readonly SoundSource timeLow;
    readonly float originalWidth;

    public TimerBarView(SceneObject bar)
    {
        originalWidth = bar.Width;
        bar.Add<Image>("Track").Show(Track).Fill();
        progressBar = bar.Add("Progress").Size(bar.Width, bar.Height).At(Corner.Left);
        progressBar.Add<Image>("Calm").Show(Calm).Fill();
        progressBar.Add<Image>("Late").Show(Late).Fill().Object.Opacity = 0;
        timeLow = bar.Attach<SoundSource>().With("time-low");
        timeLow.Loops = true;
        barAnimation = bar.Attach(new Animator(BarMachine));
    }

    public void StartTimer()
    {
        SetProgress(1);
        barAnimation.SetBool("IsRunning", true);
        barAnimation.SetBool("IsLate", false);
    }

    /// <summary>Moves the bar in steps that can hardly be seen, since each one draws the whole picture anew.</summary>
    /// <param name="progress">The part of the time that is left.</param>
    public void SetProgress(float progress) => progressBar.Width = originalWidth * MathF.Ceiling(progress * Steps) / Steps;

    public void StartWarning() => barAnimation.SetBool("IsLate", true);

    public void HideTimer()
    {
        barAnimation.SetBool("IsRunning", false);
        timeLow.Stop();
    }

    /// <summary>Ticks until the timer is hidden.</summary>
    public void PlayTimeLowSound() => timeLow.Play();
    public void PlayTimeoutSound() => progressBar.Stage.Sounds.Play("time-out");

    static readonly Machine BarMachine = new Machine()
        .State("Hidden", new Clip(0.15f).Fade(0)).Go("Running", "IsRunning")
        .State("Running", new Clip(0.15f).Fade(1).Fade("Late", 0)).Go("Hidden", "!IsRunning").Go("Warning", "IsLate")
        .State("Warning", new Clip(0.4f).Fade("Late", 1)).Go("Hidden", "!IsRunning").Go("Running", "!IsLate");
}
