using SkiaSharp;

namespace GinRummy.Game;

/// <summary>The bar that shrinks while a player thinks.</summary>
sealed class TimerBarView
{
    static readonly Picture Track = Shapes.Pill(new(0, 0, 0, 90)), Calm = Shapes.Pill(SKColor.Parse("#5BD08D")),
        Late = Shapes.Pill(Look.Gold), Last = Shapes.Pill(SKColor.Parse("#FF8A8D"));

    const int Steps = 50;

    /// <summary>How much thicker the bar is in the last seconds.</summary>
    const float Extra = 3;

    readonly SceneObject bar, progressBar;
    readonly Animator barAnimation;
    readonly SoundSource timeLow;
    readonly float originalWidth, originalHeight;
    Tween next;

    public TimerBarView(SceneObject bar)
    {
        (this.bar, originalWidth, originalHeight) = (bar, bar.Width, bar.Height);
        // With clipping, only the bar itself has to be redrawn when it shrinks.
        bar.Clips = true;
        bar.Add<Image>("Track").Show(Track).Fill();
        progressBar = bar.Add("Progress").Size(bar.Width, bar.Height).At(Corner.Left);
        progressBar.Add<Image>("Calm").Show(Calm).Fill();
        progressBar.Add<Image>("Late").Show(Late).Fill().Object.Opacity = 0;
        progressBar.Add<Image>("Last").Show(Last).Fill().Object.Opacity = 0;
        timeLow = bar.Attach<SoundSource>().With("time-low");
        timeLow.Loops = true;
        barAnimation = bar.Attach(new Animator(BarMachine));
    }

    /// <summary>Shrinks in steps too small to notice. Between them the stage can sleep.</summary>
    public void StartTimer(float seconds)
    {
        barAnimation.SetBool("IsRunning", true);
        barAnimation.SetBool("IsLate", false);
        barAnimation.SetBool("IsLast", false);
        Thicken(0);
        var (stage, start) = (progressBar.Stage, progressBar.Stage.RealTime);
        Show(0);

        void Show(int step)
        {
            progressBar.Width = originalWidth * (Steps - step) / Steps;
            next.Cancel();
            if (step < Steps)
                next = stage.Tweens.Call((float)(start + seconds * (step + 1) / Steps - stage.RealTime), () => Show(step + 1), progressBar);
        }
    }

    /// <summary>Makes the bar grow downwards, away from the score.</summary>
    void Thicken(float extra)
    {
        bar.Height = progressBar.Height = originalHeight + extra;
        bar.Shift = new(0, -extra);
    }

    public void StartWarning() => barAnimation.SetBool("IsLate", true);

    /// <summary>Turns red, and ticks until the timer is hidden.</summary>
    public void StartAlarm()
    {
        barAnimation.SetBool("IsLast", true);
        Thicken(Extra);
        timeLow.Play();
    }

    public void HideTimer()
    {
        next.Cancel();
        barAnimation.SetBool("IsRunning", false);
        timeLow.Stop();
    }

    public void PlayTimeoutSound() => progressBar.PlaySound("time-out");

    static readonly Machine BarMachine = new Machine()
        .State("Hidden", new Clip(0.15f).Fade(0)).Go("Running", "IsRunning")
        .State("Running", new Clip(0.15f).Fade(1).Fade("Late", 0).Fade("Last", 0)).Go("Hidden", "!IsRunning").Go("Warning", "IsLate")
        .State("Warning", new Clip(0.4f).Fade("Late", 1)).Go("Hidden", "!IsRunning").Go("Running", "!IsLate").Go("Alarm", "IsLast")
        .State("Alarm", new Clip(0.3f).Fade("Last", 1)).Go("Hidden", "!IsRunning").Go("Running", "!IsLast");
}
