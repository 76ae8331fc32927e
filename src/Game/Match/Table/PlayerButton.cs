namespace GinRummy.Game;

enum GameButtonType { Knock, Gin, BigGin, Pass, Skip }

/// <summary>One of the buttons that are offered to the player when a turn allows more than drawing and discarding.</summary>
sealed class PlayerButton
{
    readonly Button button;
    readonly Animator animator;

    public PlayerButton(SceneObject parent, string text, ButtonKind kind)
    {
        button = parent.AddButton(text, kind).Fill();
        animator = button.Object.Attach(new Animator(ButtonMachine));
        (button.Object.Touchable, button.Object.ComesByItself) = (false, true);
    }

    /// <inheritdoc cref="SceneObject.Meaning"/>
    public object Meaning { init => button.Object.Meaning = value; }

    public Signal onClick => button.Clicked;

    public void Show()
    {
        button.Object.ToFront().Touchable = true;
        animator.SetBool("IsVisible", true);
    }

    public void Hide()
    {
        button.Object.Touchable = false;
        animator.SetBool("IsVisible", false);
    }

    public void Enable() => button.Enabled = true;

    /// <summary>Keeps the button visible, but taps do nothing.</summary>
    public void Disable() => button.Enabled = false;

    static readonly Machine ButtonMachine = new Machine()
        .State("Hidden", new Clip(0.15f).Fade(0).Scale(0.8f)).Go("Shown", "IsVisible")
        .State("Shown", new Clip(0.25f).Fade(1).Scale(1).Ease(Easing.OutBack)).Go("Hidden", "!IsVisible");
}
