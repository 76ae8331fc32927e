using System.Numerics;

namespace GinRummy.Engine;

/// <summary>Plays clips on an object and its children, one at a time.</summary>
/// <param name="rest">Remembers how things were before a clip first moved them.</param>
sealed class ClipPlayer(SceneObject root, Dictionary<(SceneObject, Channel), Vector2>? rest = null)
{
    Clip? clip;
    Line[] lines = [];
    int calls;

    /// <summary>Counts the clips, since a call may start another one in the middle of this one.</summary>
    int starts;

    /// <summary>Seconds since the start; in a loop they stay below twice its length.</summary>
    public float Time { get; private set; }

    public void Start(Clip? next)
    {
        starts++;
        (clip, Time, calls) = (next, 0, 0);
        if (clip == null) return;
        if (lines.Length < clip.tracks.Count) lines = new Line[clip.tracks.Count];
        for (var i = clip.tracks.Count - 1; i >= 0; i--)
        {
            var track = clip.tracks[i];
            lines[i] = new() { Node = Find(track) };
            if (track.From is { } from && lines[i].Node is { } node) track.Channel.Set(node, from);
        }
    }

    /// <summary>Shows the clip's last moment, without the calls on the way there.</summary>
    public void Jump(float length)
    {
        Time = length;
        calls = clip?.calls.Count ?? 0;
        Show(length);
    }

    public void Advance(float seconds)
    {
        var before = Time;
        Time += seconds;
        if (clip is { IsLoop: true } && (int)(Time / clip.Length) > (int)(before / clip.Length)) Wrap(clip);
        var at = clip is { IsLoop: true } ? Time % clip.Length : Time;
        Show(at);
        Call(at);
    }

    /// <summary>Makes the calls that are left.</summary>
    public void Settle() => Call(float.PositiveInfinity);

    void Wrap(Clip loop)
    {
        Settle();
        if (clip != loop) return;
        // Otherwise, after some days, adding a frame would no longer change such a large number, and the loop would stand still.
        Time = loop.Length + Time % loop.Length;
        calls = 0;
        for (var i = 0; i < loop.tracks.Count; i++) lines[i].IsDone = false;
    }

    void Show(float at)
    {
        var start = starts;
        for (var i = 0; i < clip?.tracks.Count && start == starts; i++)
        {
            ref var line = ref lines[i];
            var track = clip.tracks[i];
            if (line.IsDone || at < track.Start || line.Node is not { IsDestroyed: false } node) continue;
            if (!line.HasBegun) (line.HasBegun, line.From) = (true, track.From ?? track.Channel.Get(node));
            line.IsDone = at >= track.Start + track.Seconds;
            track.Channel.Set(node, track.At(at, line.From));
        }
    }

    void Call(float until)
    {
        var start = starts;
        while (start == starts && calls < clip?.calls.Count && clip.calls[calls].Time <= until)
            try { clip.calls[calls++].Action(root); }
            catch (Exception error) { root.Stage.Report(error); }
    }

    SceneObject? Find(Clip.Track track)
    {
        var node = track.Child == "" ? root : root.Child(track.Child) ?? root.Named(track.Child);
        if (node == null) root.Stage.Complain($"A clip finds no '{track.Child}' below {root}");
        else rest?.TryAdd((node, track.Channel), track.Channel.Get(node));
        return node;
    }

    /// <summary>What one line of the clip moves, and from where.</summary>
    struct Line
    {
        public SceneObject? Node;
        public Vector2 From;
        public bool HasBegun, IsDone;
    }
}
