namespace GinRummy.Gallery;

/// <summary>What the game's widgets ask for when they stand on a screen: texts and pictures.</summary>
static class Services
{
    static Container? container;

    /// <summary>Lets the widgets below an object speak as they do in the game.</summary>
    public static SceneObject WithServices(this SceneObject page)
    {
        container ??= Container.Build(page.Stage, bindings =>
        {
            var texts = new LocalizationService();
            texts.LoadAppLocale("en-US");
            bindings.Instance(texts);
            bindings.Instance(new GinRummy.Framework.DateTimeProvider());
            bindings.Instance<IAssetManager>(new Pictures(page.Stage));
        });
        page.Attach<Context>().Use(container, _ => { });
        return page;
    }

    sealed class Pictures(Stage stage) : IAssetManager
    {
        public async Task<T> Get<T>(string identifier, float? timeout = null) => (T)(object)await stage.Pictures.Load(identifier);
    }
}
