using System.Runtime.CompilerServices;

namespace GinRummy.Engine;

/// <summary>A named group of root objects that comes and goes as one: a screen, a popup, or the backdrop below them all.</summary>
public sealed class Scene
{
    internal readonly List<SceneObject> roots = [];

    internal Scene(Stage stage, string name) => (Stage, Name) = (stage, name);

    public Stage Stage { get; }
    public string Name { get; }

    /// <summary>In drawing order.</summary>
    public IReadOnlyList<SceneObject> Roots => roots;

    /// <summary>Still on the stage, but leaving it at the end of this frame.</summary>
    public bool IsLeaving { get; internal set; }

    /// <summary>The player is on the way to another scene, or already there. This one may still be seen for a moment.</summary>
    public bool IsLeft { get => field || IsLeaving; set; }

    /// <summary>Shows a blurred picture instead of this scene and all below it. They keep running, but can't be seen or touched.</summary>
    public bool IsFrozen
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            Stage.Scenes.Cover();
            Stage.Invalidate();
        }
    }

    /// <summary>Whether a still picture is shown instead of the scene.</summary>
    public bool IsCovered { get; internal set; }

    internal bool IsShown { get; private set; }

    public SceneObject Add(string name) => new(this, name);

    /// <summary>The root that nearly every scene has: it covers the canvas, and everything on the screen is below it.</summary>
    public SceneObject Canvas => Root("Canvas") ?? Add("Canvas").Fill();

    public SceneObject? Root(string name) => roots.Find(root => root.Name == name);

    public SceneObject? Named(string name) =>
        Root(name) ?? roots.Select(root => root.Named(name)).FirstOrDefault(found => found != null);

    public T? Find<T>(bool inactiveToo = true) where T : class =>
        roots.Select(root => root.Find<T>(inactiveToo)).FirstOrDefault(found => found != null);

    internal void Show()
    {
        IsShown = true;
        foreach (var root in roots.ToArray())
        {
            // The window's size may have changed since the scene was built.
            root.Reshaped();
            root.RefreshActive();
        }
    }

    internal void Clear()
    {
        IsShown = false;
        foreach (var root in roots.ToArray()) root.DetachAll();
        roots.Clear();
        Stage.Invalidate();
    }

    public override string ToString() => Name;
}

/// <summary>All scenes: how each one is built, which are loaded, and how they are loaded and unloaded.</summary>
public sealed class Scenes(Stage stage)
{
    readonly Dictionary<string, Action<Scene>> contents = [];
    readonly List<Scene> loaded = [];

    /// <summary>In the order of loading, which is also the drawing order.</summary>
    public IReadOnlyList<Scene> Loaded => loaded;

    public Scene Last => loaded[^1];

    /// <summary>How many scenes are out of sight: the highest frozen one, and all below it.</summary>
    internal int Covered { get; private set; }

    internal void Cover()
    {
        Covered = loaded.FindLastIndex(static scene => scene.IsFrozen) + 1;
        for (var i = 0; i < loaded.Count; i++) loaded[i].IsCovered = i < Covered;
    }

    /// <summary>Says what a scene is made of.</summary>
    public void Register(string name, Action<Scene> build) => contents[name] = build;

    internal bool IsAbove(Scene scene, Scene other) =>
        scene != other && (scene == stage.Overlay || other != stage.Overlay && loaded.IndexOf(scene) > loaded.IndexOf(other));

    public bool Knows(string name) => contents.ContainsKey(name);

    public Scene? this[string name] => loaded.Find(scene => scene.Name == name);

    /// <summary>
    /// Builds a scene beside the loaded ones. It appears when it is complete, unless it is held back. A scene that is just leaving can be
    /// loaded again at once.
    /// </summary>
    public SceneLoad Load(string name, bool held = false)
    {
        if (!contents.TryGetValue(name, out var build)) throw new ArgumentException($"There is no scene '{name}'");
        var scene = new Scene(stage, name);
        var load = new SceneLoad(scene);
        if (!held) load.Release();
        stage.Routines.Start(Run(load, build));
        return load;
    }

    IEnumerator<object?> Run(SceneLoad load, Action<Scene> build)
    {
        do yield return null;
        while (this[load.Scene.Name] is { IsLeaving: true });
        if (!Take(load, build)) yield break;
        load.Progress = 0.9f;
        yield return load.Released;
        if (Take(load, Add)) load.Finish();
    }

    /// <summary>Takes a step of a load. If it fails, nothing is left of the scene.</summary>
    bool Take(SceneLoad load, Action<Scene> step)
    {
        try
        {
            step(load.Scene);
            return true;
        }
        catch (Exception error)
        {
            loaded.Remove(load.Scene);
            Cover();
            load.Scene.Clear();
            load.Fail(error);
            return false;
        }
    }

    internal void Add(Scene scene)
    {
        loaded.Add(scene);
        Cover();
        scene.Show();
    }

    /// <summary>Takes a scene off the stage at the end of the frame.</summary>
    public Task Unload(Scene scene)
    {
        if (!loaded.Contains(scene)) return Task.CompletedTask;
        scene.IsLeaving = true;
        var done = new TaskCompletionSource();
        stage.AtEndOfFrame(() =>
        {
            loaded.Remove(scene);
            scene.Clear();
            Cover();
            done.TrySetResult();
        });
        return done.Task;
    }

    /// <summary>The first active component of a kind in any loaded scene.</summary>
    public T? Find<T>() where T : class =>
        loaded.Select(scene => scene.Find<T>(inactiveToo: false)).FirstOrDefault(found => found != null);

    public SceneObject? Named(string name) =>
        loaded.Append(stage.Overlay).Select(scene => scene.Named(name)).FirstOrDefault(found => found != null);
}

/// <summary>A scene on its way to the stage. Await it to continue once the scene is there.</summary>
public sealed class SceneLoad
{
    readonly TaskCompletionSource<Scene> done = new();
    readonly TaskCompletionSource released = new();

    internal SceneLoad(Scene scene) => Scene = scene;

    public Scene Scene { get; }

    /// <summary>0 to 1; a held load waits at 0.9.</summary>
    public float Progress { get; internal set; }

    internal Task Released => released.Task;

    /// <summary>Lets a held scene onto the stage as soon as it is complete.</summary>
    public void Release() => released.TrySetResult();

    public bool IsDone => done.Task.IsCompleted;
    public Task<Scene> Task => done.Task;
    public TaskAwaiter<Scene> GetAwaiter() => done.Task.GetAwaiter();

    internal void Finish()
    {
        Progress = 1;
        done.TrySetResult(Scene);
    }

    internal void Fail(Exception error) => done.TrySetException(error);
}
