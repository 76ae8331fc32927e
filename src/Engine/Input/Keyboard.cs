namespace GinRummy.Engine;

public enum KeyEventKind { Pressed, Released, Text, Composition }

/// <param name="Text">Typed text, or the text that an input method is composing.</param>
public readonly record struct KeyEvent(
    KeyEventKind Kind, Key Key = Key.Unknown, KeyModifiers Modifiers = KeyModifiers.None, string Text = "");

/// <summary>Keys go to the widget that has the focus. Those it doesn't use go to <see cref="Unhandled"/>.</summary>
public sealed class Keyboard(Stage stage)
{
    readonly Queue<KeyEvent> events = new();

    /// <summary>The widget that takes typed text.</summary>
    public IKeyTarget? Focus { get; private set; }

    /// <summary>Raised for every key that the focused widget didn't use.</summary>
    public event Action<KeyEvent>? Unhandled;

    public void SetFocus(IKeyTarget? target)
    {
        if (Focus == target) return;
        var before = Focus;
        Focus = target;
        before?.FocusChanged(false);
        target?.FocusChanged(true);
    }

    internal void Add(KeyEvent key) => events.Enqueue(key);

    internal void Advance()
    {
        while (events.TryDequeue(out var key))
            stage.Guard(() =>
            {
                if (Listener?.On(key) != true) Unhandled?.Invoke(key);
            });
    }

    /// <summary>A widget behind a popup gets no keys until the popup closes.</summary>
    IKeyTarget? Listener => Focus is Component { IsRunning: false } or Component { Object.Scene.IsCovered: true } ? null : Focus;
}

public interface IKeyTarget
{
    /// <summary>True if the key was used.</summary>
    bool On(KeyEvent key);
    void FocusChanged(bool focused);
}
