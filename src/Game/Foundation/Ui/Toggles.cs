namespace GinRummy.Game;

/// <summary>A button that is on or off. An animator on its object gets the state as "IsOn".</summary>
sealed class Toggle : Button, IPointerTarget
{
    /// <summary>Raised by every change, including those made by code.</summary>
    public Signal<bool> Changed { get; } = new();

    /// <summary>Whether a tap turns it on but not off again, as with tabs.</summary>
    public bool StaysOn { get; set; }

    bool IPointerTarget.Answers => Answers && !(StaysOn && IsOn);

    /// <summary>Called before a tap changes it. If it returns false, the toggle stays as it is.</summary>
    public Func<bool>? MayTurn { get; set; }

    public bool IsOn
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            Object.Get<Animator>()?.SetBool("IsOn", value);
            Changed.Invoke(value);
        }
    }

    protected override void Created() => Clicked.AddListener(() =>
    {
        if (MayTurn?.Invoke() != false) IsOn = StaysOn || !IsOn;
    });

    /// <summary>Tells the animator again, since it forgets its parameters while its object is hidden.</summary>
    protected override void OnEnabled()
    {
        if (IsOn) Object.Get<Animator>()?.SetBool("IsOn", true);
    }
}

/// <summary>A group of toggles, of which one is on. Each stands for a value.</summary>
sealed class Toggles<T>
{
    readonly Dictionary<Toggle, (T Value, Action<T>? Callback, Action<bool> Changed, System.Action Clicked)> toggles = [];

    /// <summary>Raised by every tap, even on the toggle that is already on, unless the toggle may not turn on now.</summary>
    public Signal<T> onToggleClick { get; } = new();

    /// <param name="callback">For each time the toggle turns on, whether the player does it or the game.</param>
    public void AddToggle(Toggle toggle, Action<T>? callback, T value)
    {
        if (toggles.ContainsKey(toggle)) Log.Warn("Overwriting existing Toggle : " + toggle.Object);
        RemoveToggle(toggle);
        toggles[toggle] = (value, callback, Change, Click);
        toggle.StaysOn = true;
        toggle.Changed.AddListener(Change);
        toggle.Clicked.AddListener(Click);

        void Change(bool isOn) { if (isOn) TurnOn(toggle); }
        void Click() { if (toggle.IsOn) onToggleClick.Invoke(value); }
    }

    public void RemoveToggle(Toggle toggle)
    {
        if (!toggles.Remove(toggle, out var entry)) return;
        toggle.Changed.RemoveListener(entry.Changed);
        toggle.Clicked.RemoveListener(entry.Clicked);
    }

    public Toggle? GetToggle(T value) => toggles.FirstOrDefault(entry => Equals(entry.Value.Value, value)).Key;

    /// <summary>From now on, only this one is on.</summary>
    public void UpdateToggleStates(Toggle? activeToggle)
    {
        foreach (var toggle in toggles.Keys.ToArray()) toggle.IsOn = toggle == activeToggle;
    }

    public void UpdateToggleStates(T value) => UpdateToggleStates(GetToggle(value));

    public void Enable() => SetInteractable(true);
    public void Disable() => SetInteractable(false);

    /// <summary>Takes all toggles out of the group.</summary>
    public void Destroy()
    {
        foreach (var toggle in toggles.Keys.ToArray()) RemoveToggle(toggle);
    }

    void SetInteractable(bool value)
    {
        foreach (var toggle in toggles.Keys) toggle.Interactable = value;
    }

    void TurnOn(Toggle toggle)
    {
        foreach (var other in toggles.Keys.ToArray())
            if (other != toggle) other.IsOn = false;
        var (value, callback, _, _) = toggles[toggle];
        callback?.Invoke(value);
    }
}
