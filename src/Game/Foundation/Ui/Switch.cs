namespace GinRummy.Game;

/// <summary>A switch: on or off. A tap flips it; dragged, it comes to rest at the nearer end.</summary>
sealed class Switch : Slider
{
    const float MoveTime = 0.12f;

    /// <summary>Raised when the player has flipped the switch.</summary>
    public Signal<bool> onStateChange { get; } = new();

    public bool IsOn { get; private set; }

    protected override float Inset => 0;

    /// <summary>Where the knob is: on its way, it is between 0 and 1.</summary>
    public float GetValue() => Value;

    /// <summary>Shows a state at once. Doesn't raise <see cref="onStateChange"/>.</summary>
    public Switch SetActive(bool active)
    {
        this.StopTweens();
        IsOn = active;
        Value = active ? 1 : 0;
        return this;
    }

    /// <summary>Lets a tap anywhere on its row flip it, too.</summary>
    public Switch WithRow()
    {
        Object.Parent!.Attach<Button>().OnClick(() => Turn(!IsOn)).Object.Attach<GroundLight>();
        return this;
    }

    protected override void Tap(float at) => Turn(!IsOn);

    protected override void LetGo() => Turn(Value > 0.5f);

    void Turn(bool on)
    {
        this.StopTweens();
        Stage.Tweens.Value(Value, on ? 1 : 0, MoveTime, value => Value = value, this);
        if (IsOn == on) return;
        IsOn = on;
        this.PlaySound("toggle");
        onStateChange.Invoke(on);
    }
}
