namespace GinRummy.Game;

/// <summary>A switch: on or off. A tap flips it; dragged, it comes to rest at the nearer end.</summary>
sealed class Switch : Slider
{
    const float MoveTime = 0.12f;

    bool isOn;

    /// <summary>Raised when the player has flipped the switch.</summary>
    public Signal<bool> onStateChange { get; } = new();

    protected override float Inset => 0;

    /// <summary>1 when it is on.</summary>
    public float GetValue() => Value;

    /// <summary>Shows a state at once. Doesn't raise <see cref="onStateChange"/>.</summary>
    public Switch SetActive(bool active)
    {
        this.StopTweens();
        isOn = active;
        Value = active ? 1 : 0;
        return this;
    }

    protected override void Tap(float at) => Turn(!isOn);

    protected override void LetGo() => Turn(Value > 0.5f);

    void Turn(bool on)
    {
        this.StopTweens();
        Stage.Tweens.Value(Value, on ? 1 : 0, MoveTime, value => Value = value, this);
        if (isOn == on) return;
        isOn = on;
        this.PlaySound("toggle");
        onStateChange.Invoke(on);
    }
}
