using System.Numerics;

namespace GinRummy.Engine;

/// <summary>
/// Remembers for a moment what could be tapped where. A finger takes a while to come down, so a tap is meant for what was there when it set
/// out. The objects themselves aren't remembered, or closed screens would be kept alive.
/// </summary>
sealed class RecentTargets(Stage stage)
{
    /// <summary>How long targets are remembered.</summary>
    const double Memory = 2;

    /// <param name="Meaning">See <see cref="SceneObject.Meaning"/>; null for something that is only in the way.</param>
    /// <param name="Height">At the same height, later targets lie above earlier ones.</param>
    /// <param name="Window">The part of the stage in which it can be seen, if something clips it.</param>
    readonly record struct Target(object? Meaning, (int Scene, int Lift) Height, Rect Area, Matrix3x2 FromStage, Rect? Window)
    {
        public bool Contains(Vector2 point) =>
            Window?.Contains(point) != false && Area.Contains(Vector2.Transform(point, FromStage));
    }

    /// <summary>All targets from a time on, until the next moment.</summary>
    readonly List<(double Since, List<Target> Targets)> moments = [];
    readonly Stack<List<Target>> spare = [];

    /// <summary>Whether a tap here would have meant something else at any time in the last seconds, or perhaps nothing.</summary>
    public bool HadOther(object meaning, Vector2 point, double seconds, bool orNothing = false)
    {
        var (start, end) = (stage.Now - seconds, stage.Now);
        for (var i = moments.Count - 1; i >= 0 && end >= start; end = moments[i--].Since)
            if (MeaningAt(point, moments[i].Targets) is { } old ? !old.Equals(meaning) : orNothing) return true;
        return false;
    }

    static object? MeaningAt(Vector2 point, List<Target> targets)
    {
        var found = (Meaning: default(object), Height: (-1, 0));
        for (var i = targets.Count - 1; i >= 0; i--)
            if (targets[i] is var target && target.Height.CompareTo(found.Height) > 0 && target.Contains(point))
                found = (target.Meaning, target.Height);
        return found.Meaning;
    }

    /// <summary>Looks at the stage again after it has changed.</summary>
    public void Update()
    {
        while (moments.Count > 1 && moments[1].Since < stage.Now - Memory) Forget(1);
        var targets = spare.TryPop(out var used) ? used : [];
        moments.Add((stage.Now, targets));
        for (var i = stage.Scenes.Covered; i < stage.Scenes.Loaded.Count; i++) AddAll(stage.Scenes.Loaded[i], i);
        AddAll(stage.Overlay, stage.Scenes.Loaded.Count);

        void AddAll(Scene scene, int index)
        {
            foreach (var root in scene.roots) Add(root, null, (index, 0), null);
        }

        void Add(SceneObject node, SceneObject? target, (int Scene, int Lift) height, Rect? window)
        {
            if (!node.IsActive || !node.Touchable) return;
            if (node.Lift > height.Lift) (height.Lift, window) = (node.Lift, null);
            if (node.Clips) window = window?.Shared(node.WorldBounds) ?? node.WorldBounds;
            var (takesTouches, isVisible) = (false, false);
            for (var i = 0; i < node.Components.Count; i++)
            {
                if (!node.Components[i].IsRunning) continue;
                isVisible |= node.Components[i] is Graphic;
                takesTouches |= node.Components[i] is IPointerTarget or Graphic { TakesTouches: true };
                if (node.Components[i] is IPointerTarget one && Pointer.WantsTaps(one)) target = node;
            }
            // While something invisible keeps touches off, players still see what is below it, and may mean that.
            if (takesTouches && (isVisible || target?.Meaning != null) && Matrix3x2.Invert(node.ToWorld, out var fromStage))
                targets.Add(new(target?.Meaning, height, node.Rect, fromStage, window));
            for (var i = 0; i < node.Children.Count; i++) Add(node.Children[i], target, height, window);
        }
    }

    /// <inheritdoc cref="Pointer.Forget"/>
    public void Forget() => Forget(moments.Count);

    void Forget(int count)
    {
        foreach (var (_, targets) in moments.Take(count))
        {
            targets.Clear();
            spare.Push(targets);
        }
        moments.RemoveRange(0, count);
    }
}
