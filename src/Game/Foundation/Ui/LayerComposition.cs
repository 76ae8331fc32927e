namespace GinRummy.Game;

/// <summary>Several looks for one thing, by name, of which at most one is shown.</summary>
/// <example><code>
/// look = tile.Attach&lt;LayerComposition&gt;().Layer("Vip", crown, ribbon).Layer("Normal", frame);
/// look.SetActiveLayer("Vip");
/// </code></example>
sealed class LayerComposition : Component
{
    readonly Dictionary<string, SceneObject[]> layers = [];

    public string? ActiveLayer { get; private set; }

    /// <summary>Adds a look, hidden for now. If two have the same name, the first one counts.</summary>
    public LayerComposition Layer(string name, params IPlaced[] parts)
    {
        var objects = Array.ConvertAll(parts, part => part.Object);
        layers.TryAdd(name, objects);
        Show(objects, false);
        return this;
    }

    /// <summary>Shows one look instead of the others, or none if there is none of that name.</summary>
    public LayerComposition SetActiveLayer(string? name)
    {
        if (ActiveLayer != null) Show(layers[ActiveLayer], false);
        ActiveLayer = name != null && layers.ContainsKey(name) ? name : null;
        if (ActiveLayer != null) Show(layers[ActiveLayer], true);
        return this;
    }

    static void Show(SceneObject[] objects, bool shown)
    {
        foreach (var part in objects) part.Active = shown;
    }
}
