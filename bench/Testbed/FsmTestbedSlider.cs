using System.Globalization;

namespace GinRummy.Testbed;

/// <summary>A slider from 0 to 100 that represents a value of any kind: a number, yes or no, or one of a few names.</summary>
sealed class FsmTestbedSlider : Component
{
    const float FrameTime = 16;

    Func<int, object> valueMap = AsNumber;
    Slider slider = null!;
    Label label = null!, value = null!;

    public Signal OnValueChanged { get; } = new();

    public int Position { get => (int)Math.Round(slider.Value * 100); set => slider.Value = value / 100f; }

    public object GetValue() => valueMap(Position);

    /// <summary>Moves to the first position that represents the value, if there is one.</summary>
    public void SetValue(object wanted)
    {
        for (var position = 0; position <= 100; position++)
        {
            if (!wanted.Equals(valueMap(position))) continue;
            Position = position;
            return;
        }
    }

    public void SetValueMap(Func<int, object> map)
    {
        valueMap = map;
        Refresh();
    }

    /// <summary>Divides the slider evenly between yes and no, or between the names of an enumeration. Other types are numbers.</summary>
    public void SetValueMap<T>()
    {
        SetValueMap(AsNumber);
        if (typeof(T) == typeof(bool)) SetValueMap(position => position >= 50);
        if (!typeof(T).IsEnum) return;
        var values = Enum.GetValues(typeof(T)).Cast<object>().ToArray();
        var share = Math.Max(1, 100 / values.Length);
        SetValueMap(position => values[Math.Min(position / share, values.Length - 1)]);
    }

    static object AsNumber(int position) => position.ToString(CultureInfo.InvariantCulture);

    public void SetLabel(string text) => label.Text = text;

    /// <summary>Slides to a position within the given number of milliseconds. In less than a frame it doesn't move.</summary>
    public async Task Animate(int to, int duration)
    {
        var (from, frames) = (Position, duration / FrameTime);
        if (frames < 1) return;
        for (var frame = 1; frame < frames; frame++)
        {
            Position = (int)Math.Round(from + (to - from) * frame / frames);
            await Stage.NextFrame();
        }
        Position = to;
    }

    protected override void Created()
    {
        label = Object.Add<Label>("Label").Write("", Look.Note, Corner.Left).Size(120, 24).At(Corner.Left);
        slider = Object.AddSlider().Size(258, 28);
        value = Object.Add<Label>("Value").Write("", Look.Note, Corner.Right).Size(100, 24).At(Corner.Right);
        Refresh();
        slider.Changed.AddListener(_ =>
        {
            Refresh();
            OnValueChanged.Invoke();
        });
    }

    void Refresh() => value.Text = $"{GetValue()}";
}
