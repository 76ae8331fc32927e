namespace GinRummy.Game;

/// <summary>A feature's part of the table that sees every action, whatever is on the screen.</summary>
sealed record AppMap(Action<DispatcherConfig> Map);

static class AppMapBindings
{
    /// <summary>Adds reducers and commands that run whatever is on the screen.</summary>
    public static void Map(this Bindings bindings, Action<DispatcherConfig> map) => bindings.Instance(new AppMap(map));
}

/// <summary>Puts the table in place once all features have added to it.</summary>
sealed class AppMapping(IEnumerable<AppMap> features, Dispatcher dispatcher, DispatcherConfig app) : IInitializable
{
    public void Initialize()
    {
        foreach (var feature in features) feature.Map(app);
        dispatcher.SetAppConfig(app);
    }
}
