namespace GinRummy.Game;

/// <summary>Builds a view below an object. The server refers to it by name where it leaves the look of something to the game.</summary>
delegate SceneObject ViewTemplate(SceneObject parent);

sealed record TemplateEntry(string Name, ViewTemplate Template);

static class TemplateBindings
{
    /// <summary>Adds a template that the asset manager finds by its name.</summary>
    public static void Template(this Bindings bindings, string name, ViewTemplate template) =>
        bindings.Instance(new TemplateEntry(name, template));
}

/// <summary>What comes with the game: the pictures and texts in its assets folder, and the templates of its features.</summary>
sealed class OwnAssets(Stage stage, IEnumerable<TemplateEntry> templates)
{
    static readonly AssetFolder Texts = new(".json", ".xml", ".txt");

    readonly Dictionary<string, ViewTemplate> templates = templates.ToDictionary(entry => entry.Name, entry => entry.Template);

    public bool Has(string name) => stage.Pictures.Has(name) || templates.ContainsKey(name) || Texts.Find(name) != null;

    public async Task<T> Load<T>(string name)
    {
        object? asset = null;
        if (typeof(T) == typeof(Picture) && stage.Pictures.Has(name)) asset = await stage.Pictures.Load(name);
        if (typeof(T) == typeof(ViewTemplate)) asset = templates.GetValueOrDefault(name);
        if (typeof(T) == typeof(string) && Texts.Find(name) is { } file) asset = await File.ReadAllTextAsync(file);
        return asset is T found ? found : throw new FileNotFoundException($"no resource of type {typeof(T).Name} found at {name}", name);
    }
}
