using System.Numerics;

namespace GinRummy.Engine;

/// <summary>
/// What moves while an animator is in a state: each line brings one property of the object, or of a child, to its new value. A line starts
/// from the current value and takes the whole clip, unless <see cref="From(float)"/> and <see cref="During"/> say otherwise.
/// </summary>
/// <remarks>A clip without length is a pose. Clips hold no state; all animators of a kind share theirs.</remarks>
/// <example><code>
/// new Clip(0.3f)
///     .Fade("Panel", 1)
///     .Move("Panel", 0, 0).From(0, -40)
///     .Scale("Coin", 1).From(0).During(0.1f, 0.2f).Ease(Easing.OutBack)
/// </code></example>
public sealed class Clip(float length = 0)
{
    internal readonly List<Track> tracks = [];
    internal readonly List<(float Time, Action<SceneObject> Action)> calls = [];

    public float Length => length;
    public bool IsLoop { get; private set; }

    public Clip Fade(float to) => Fade("", to);
    public Clip Fade(string child, float to) => Add(child, Channel.Opacity, new(to, 0));

    /// <summary>Moves something away from its place; (0, 0) brings it back.</summary>
    public Clip Move(float x, float y) => Move("", x, y);
    public Clip Move(string child, float x, float y) => Add(child, Channel.Shift, new(x, y));

    public Clip Scale(float to) => Scale("", to);
    public Clip Scale(string child, float to) => Add(child, Channel.Scale, new(to));

    public Clip Turn(string child, float degrees) => Add(child, Channel.Rotation, new(degrees, 0));

    /// <summary>
    /// Calls a component of the object at a given time. If the state is left before that, the call is still made, since something may
    /// depend on it.
    /// </summary>
    public Clip Call<T>(float time, Action<T> action) where T : class => Call(time, node => action(Needed<T>(node)));

    public Clip Call(float time, Action<SceneObject> action)
    {
        var index = calls.FindIndex(call => call.Time > time);
        calls.Insert(index < 0 ? calls.Count : index, (time, action));
        return this;
    }

    /// <summary>Plays over and over until the state is left.</summary>
    public Clip Loop()
    {
        IsLoop = length > 0;
        return this;
    }

    /// <summary>Where the line above starts from. The value is set from the clip's first moment on.</summary>
    public Clip From(float value) => From(value, tracks[^1].Channel == Channel.Scale ? value : 0);

    public Clip From(float x, float y) => Change(tracks[^1] with { From = new(x, y) });

    /// <summary>When the line above starts, and how long it takes.</summary>
    public Clip During(float start, float seconds) => Change(tracks[^1] with { Start = start, Seconds = seconds });

    public Clip Ease(Func<float, float> easing) => Change(tracks[^1] with { Easing = easing });

    Clip Add(string child, Channel channel, Vector2 to)
    {
        tracks.Add(new(child, channel, to, Seconds: length));
        return this;
    }

    Clip Change(Track last)
    {
        tracks[^1] = last;
        return this;
    }

    static T Needed<T>(SceneObject node) where T : class =>
        node.Get<T>() ?? throw new InvalidOperationException($"A clip needs a {typeof(T).Name} on {node}");

    internal sealed record Track(string Child, Channel Channel, Vector2 To, float Seconds, float Start = 0, Vector2? From = null)
    {
        public Func<float, float> Easing { get; init; } = Engine.Easing.Default;

        public Vector2 At(float time, Vector2 from) =>
            Vector2.Lerp(from, To, Seconds > 0 ? Easing(Math.Clamp((time - Start) / Seconds, 0, 1)) : 1);
    }
}
