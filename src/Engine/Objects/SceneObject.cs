using System.Collections.ObjectModel;

namespace GinRummy.Engine;

/// <summary>
/// A node on the stage: a rectangle with a name, children in drawing order, and components that give it its looks and behaviour.
/// </summary>
public sealed partial class SceneObject : IPlaced
{
    readonly List<SceneObject> children = [];
    readonly List<Component> components = [];
    bool active = true, detached;

    public SceneObject(Scene scene, string name, SceneObject? parent = null)
    {
        if (parent is { IsDestroyed: true }) throw new InvalidOperationException($"{parent.Path} is destroyed and can't get new children");
        Scene = scene;
        Stage = scene.Stage;
        Name = name;
        Parent = parent;
        Children = children.AsReadOnly();
        Siblings.Add(this);
        IsActive = parent?.IsActive ?? scene.IsShown;
    }

    SceneObject IPlaced.Object => this;

    public string Name { get; set; }
    public Stage Stage { get; }
    public Scene Scene { get; private set; }
    public SceneObject? Parent { get; private set; }

    /// <summary>In drawing order: the last one is on top.</summary>
    public ReadOnlyCollection<SceneObject> Children { get; }
    public IReadOnlyList<Component> Components => components;

    /// <summary>Set by <see cref="Destroy"/> at once, although the object leaves the stage at the end of the frame.</summary>
    public bool IsDestroyed { get; private set; }

    /// <summary>Gone, or in a scene that the player is leaving. Whoever has waited asks this before showing anything or leading on.</summary>
    public bool IsLeft => IsDestroyed || Scene.IsLeft;

    /// <summary>Whether it and all its ancestors are <see cref="Active"/>.</summary>
    public bool IsActive { get; private set; }

    /// <summary>The object's own switch.</summary>
    public bool Active
    {
        get => active;
        set
        {
            if (active == value) return;
            active = value;
            RefreshActive();
            Stage.Layouts.Changed(this);
            Stage.Invalidate();
        }
    }

    /// <summary>From the root down: "/Canvas/Panel/Label".</summary>
    public string Path => $"{Parent?.Path}/{Name}";

    /// <summary>Asks for the picture to be drawn again, if the object can be seen.</summary>
    public void Invalidate()
    {
        if (!IsActive || Scene.IsCovered) return;
        var window = Parent;
        while (window is { Clips: false }) window = window.Parent;
        if (window == null) Stage.Invalidate();
        else Stage.Invalidate(window);
    }

    List<SceneObject> Siblings => Parent?.children ?? Scene.roots;

    public int SiblingIndex
    {
        get => Siblings.IndexOf(this);
        set
        {
            if (IsDestroyed) return;
            var siblings = Siblings;
            siblings.Remove(this);
            siblings.Insert(Math.Clamp(value, 0, siblings.Count), this);
            Stage.Layouts.Changed(this);
            Invalidate();
        }
    }

    public SceneObject ToFront() { SiblingIndex = int.MaxValue; return this; }
    public SceneObject ToBack() { SiblingIndex = 0; return this; }

    /// <summary>A new child on top of the others.</summary>
    public SceneObject Add(string name) => new(Scene, name, this);

    /// <summary>A new child with this component.</summary>
    public T Add<T>(string name) where T : Component, new() => Add(name).Attach<T>();

    /// <summary>Gives this object one more component.</summary>
    public T Attach<T>() where T : Component, new() => Attach(new T());

    public T Attach<T>(T component) where T : Component
    {
        components.Add(component);
        component.Attach(this);
        Stage.Layouts.Changed(this);
        Invalidate();
        return component;
    }

    public T? Get<T>() where T : class
    {
        foreach (var component in components)
            if (component is T found) return found;
        return null;
    }

    /// <summary>The first component of this kind on the object or below it, depth first.</summary>
    public T? Find<T>(bool inactiveToo = true) where T : class
    {
        if (!inactiveToo && !IsActive) return null;
        if (Get<T>() is { } own) return own;
        foreach (var child in children)
            if (child.Find<T>(inactiveToo) is { } found) return found;
        return null;
    }

    public IEnumerable<T> All<T>(bool inactiveToo = true) where T : class
    {
        if (!inactiveToo && !IsActive) yield break;
        foreach (var component in components)
            if (component is T found) yield return found;
        foreach (var child in children)
            foreach (var found in child.All<T>(inactiveToo)) yield return found;
    }

    /// <summary>The nearest component of this kind on the object or its ancestors.</summary>
    public T? Above<T>() where T : class
    {
        for (var node = this; node != null; node = node.Parent)
            if (node.Get<T>() is { } found) return found;
        return null;
    }

    /// <summary>A child by name, or by a path of names: "Panel/Title".</summary>
    public SceneObject? Child(string path)
    {
        var (first, rest) = path.IndexOf('/') is > 0 and var slash ? (path[..slash], path[(slash + 1)..]) : (path, null);
        foreach (var child in children)
            if (child.Name == first) return rest == null ? child : child.Child(rest);
        return null;
    }

    /// <summary>The first object of that name anywhere below this one.</summary>
    public SceneObject? Named(string name)
    {
        foreach (var child in children)
            if (child.Name == name) return child;
        foreach (var child in children)
            if (child.Named(name) is { } found) return found;
        return null;
    }

    public bool IsBelow(SceneObject ancestor)
    {
        for (var node = this; node != null; node = node.Parent)
            if (node == ancestor) return true;
        return false;
    }

    /// <summary>
    /// Moves the object below another one, on top of its children. It keeps its place on the stage, or its place within its parent.
    /// </summary>
    public void MoveTo(SceneObject parent, bool keepWorldPlace = true)
    {
        if (IsDestroyed) return;
        if (parent.IsBelow(this)) throw new InvalidOperationException($"{Path} can't become a child of {parent.Path}");
        if (parent.IsDestroyed)
        {
            // The new parent is leaving the stage, and the object would live on unseen below it.
            Destroy();
            return;
        }
        if (parent == Parent)
        {
            ToFront();
            return;
        }
        var (position, rotation, scale) = (WorldPosition, WorldRotation, WorldScale);
        Stage.Layouts.Changed(this);
        Siblings.Remove(this);
        Parent = parent;
        Scene = parent.Scene;
        Siblings.Add(this);
        foreach (var child in children) child.FollowScene();
        Reshaped();
        if (keepWorldPlace) (WorldPosition, WorldRotation, WorldScale) = (position, rotation, scale);
        RefreshActive();
        Stage.Layouts.Changed(this);
        Stage.Invalidate();
    }

    void FollowScene()
    {
        Scene = Parent!.Scene;
        foreach (var child in children) child.FollowScene();
    }

    public void DestroyChildren()
    {
        foreach (var child in children.ToArray()) child.Destroy();
    }

    /// <summary>Takes the object and all below it off the stage at the end of the frame. Its tweens and routines end with it.</summary>
    public void Destroy()
    {
        if (IsDestroyed) return;
        MarkDestroyed();
        Stage.Bury(this);
    }

    void MarkDestroyed()
    {
        IsDestroyed = true;
        foreach (var child in children) child.MarkDestroyed();
    }

    internal void Remove()
    {
        Stage.Layouts.Changed(this);
        Siblings.Remove(this);
        DetachAll();
        Stage.Invalidate();
    }

    /// <summary>
    /// Ends the object and everything below it, only once: an object may be destroyed in the frame in which its scene leaves.
    /// </summary>
    internal void DetachAll()
    {
        if (detached) return;
        IsDestroyed = detached = true;
        Stage.Routines.StopAll(this);
        for (var i = children.Count - 1; i >= 0; i--) children[i].DetachAll();
        for (var i = 0; i < components.Count; i++) components[i].Detach();
        IsActive = false;
    }

    internal void RefreshActive()
    {
        var now = active && (Parent?.IsActive ?? Scene.IsShown);
        if (now == IsActive) return;
        IsActive = now;
        for (var i = 0; i < components.Count; i++) components[i].Refresh();
        // A copy, since a child that appears may move to the front.
        foreach (var child in children.ToArray()) child.RefreshActive();
    }

    public override string ToString() => IsDestroyed ? $"{Path} (destroyed)" : Path;
}
