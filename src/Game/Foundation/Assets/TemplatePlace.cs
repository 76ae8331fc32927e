namespace GinRummy.Game;

/// <summary>Shows a view that the server names. If this version of the game doesn't have it, there is nothing.</summary>
/// <param name="find">Null: it isn't there.</param>
sealed class TemplatePlace(Func<string, Task<ViewTemplate?>> find) : Component
{
    string? shown;

    public TemplatePlace(IAssetManager assets) : this(assets.Find<ViewTemplate>) { }

    public void Show(string? name)
    {
        Object.Active = !string.IsNullOrEmpty(name);
        if (shown == name) return;
        shown = name;
        Object.DestroyChildren();
        if (Object.Active) Load(name!).Forget();
    }

    async Task Load(string name)
    {
        if (await find(name) is not { } template || Object.IsDestroyed) return;
        // By now it may be about something else, or about the same again.
        if (shown != name) return;
        Object.DestroyChildren();
        template(Object);
    }
}
