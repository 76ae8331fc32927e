namespace GinRummy.Engine.Tests;

public class ContainerTests
{
    readonly TestStage test = new();
    static readonly List<string> Log = [];

    [Fact]
    public void Services_start_in_the_order_of_their_bindings_and_end_with_their_container()
    {
        Log.Clear();
        var game = Container.Build(test.Stage, bindings =>
        {
            bindings.Single<First>();
            bindings.Single<Second>();
            bindings.Single<Lazily>();
            bindings.Transient<Each>();
        }).Start();
        Assert.Equal(["first starts", "second starts"], Log);
        Assert.Same(game.Resolve<INamed>(), game.Resolve<First>());
        Assert.NotSame(game.Resolve<Each>(), game.Resolve<Each>());
        Assert.Same(game.Resolve<First>(), game.Resolve<PlainCommand>().First);
        Assert.ThrowsAny<Exception>(() => game.Resolve<Unknown>());

        Log.Clear();
        var content = test.Canvas.Add("Screen");
        var context = content.Attach<Context>().Use(game, InstallScreen);
        Assert.Equal(["screen starts"], Log);
        Assert.Same(game.Resolve<First>(), context.Container!.Resolve<First>());
        test.Frame();
        Log.Clear();
        content.Destroy();
        test.Frame();
        game.Dispose();
        Assert.Equal(["screen ends", "first ends", "second ends"], Log);
    }

    [Fact]
    public void A_lazy_service_starts_when_it_is_first_used()
    {
        Log.Clear();
        var game = Container.Build(test.Stage, bindings =>
        {
            bindings.Single<Late>().Lazy();
            bindings.Single<LateFriend>();
        }).Start();
        Assert.Empty(Log);
        Assert.Same(game.Resolve<Late>(), game.Resolve<LateFriend>().Late);
        game.Dispose();
        Assert.Equal(["late starts", "late ends"], Log);
    }

    /// <summary>Uses a service that uses it.</summary>
    sealed class Late(Lazy<LateFriend> friend) : IInitializable, IDisposable
    {
        public void Initialize() => Log.Add(friend.Value.Late == this ? "late starts" : "");
        public void Dispose() => Log.Add("late ends");
    }

    sealed class LateFriend(Late late) { public Late Late => late; }

    interface INamed { string Name { get; } }

    sealed class First(Second second) : INamed, IInitializable, IDisposable
    {
        public string Name => second != null ? "first" : "";
        public void Initialize() => Log.Add("first starts");
        public void Dispose() => Log.Add("first ends");
    }

    sealed class Second : IInitializable, IDisposable
    {
        public void Initialize() => Log.Add("second starts");
        public void Dispose() => Log.Add("second ends");
    }

    sealed class Lazily { public Lazily() => Log.Add("never made"); }
    sealed class Each;
    sealed class Unknown;
    sealed class PlainCommand(First first) : ITransient { public First First => first; }

    static void InstallScreen(Bindings bindings)
    {
        bindings.Single<Screen>();
    }

    sealed class Screen : IInitializable, IDisposable
    {
        public void Initialize() => Log.Add("screen starts");
        public void Dispose() => Log.Add("screen ends");
    }
}
