using GinRummy.Framework;

namespace GinRummy.Gallery;

/// <summary>The services that the game's widgets need: texts, pictures and a clock.</summary>
static class Services
{
    static Container? container;

    /// <summary>Gives the widgets below an object the same texts as in the game.</summary>
    public static SceneObject WithServices(this SceneObject page)
    {
        container ??= Container.Build(page.Stage, bindings =>
        {
            var texts = new LocalizationService();
            texts.LoadAppLocale("en-US");
            bindings.Instance(texts);
            bindings.Instance<IServerTimeService>(new Clock());
            bindings.Instance<IAssetManager>(new Pictures(page.Stage));
        });
        page.Attach<Context>().Use(container);
        return page;
    }

    sealed class Pictures(Stage stage) : IAssetManager
    {
        public async Task<T> Get<T>(string identifier, float? timeout = null) => (T)(object)await stage.Pictures.Load(identifier);
    }

    /// <summary>Without a server, this machine's clock will do.</summary>
    sealed class Clock : IServerTimeService, IServerTime
    {
        public IObservableProperty<IServerTime> Time => new ObservableProperty<IServerTime>(this);
        public Task<IServerTime> Update() => Task.FromResult<IServerTime>(this);
        public double GetInterpolatedTime() => GetTime().ToTimestamp().TotalSeconds;
        public DateTime GetTime() => DateTime.Now;
    }
}
