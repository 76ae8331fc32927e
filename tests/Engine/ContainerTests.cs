namespace GinRummy.Engine.Tests;

public class ContainerTests
{
    readonly TestStage test = new();
    static readonly List<string> log = [];

    [Fact]
    public void Services_start_in_the_order_of_their_bindings_and_end_with_their_container()
    {
        log.Clear();
        var game = Container.Build(test.Stage, bindings =>
        {
            bindings.Single<Second>();
            bindings.Single<First>();
            bindings.Single<Lazily>();
            bindings.Transient<Each>();
        }).Start();
        Assert.Equal(["second starts", "first starts"], log);
        Assert.Same(game.Resolve<INamed>(), game.Resolve<First>());
        Assert.NotSame(game.Resolve<Each>(), game.Resolve<Each>());
        Assert.Same(game.Resolve<First>(), game.Resolve<PlainCommand>().First);
        Assert.ThrowsAny<Exception>(() => game.Resolve<Unknown>());

        log.Clear();
        var content = test.Canvas.Add("Screen");
        var context = content.Attach<Context>().Use(game, InstallScreen);
        Assert.Equal(["screen starts"], log);
        Assert.Same(game.Resolve<First>(), context.Container!.Resolve<First>());
        test.Frame();
        log.Clear();
        content.Destroy();
        test.Frame();
        game.Dispose();
        Assert.Equal(["screen ends", "first ends", "second ends"], log);
    }

    [Fact]
    public void A_lazy_service_starts_when_it_is_first_used()
    {
        log.Clear();
        var game = Container.Build(test.Stage, bindings =>
        {
            bindings.Single<Late>().Lazy();
            bindings.Single<LateFriend>();
        }).Start();
        Assert.Empty(log);
        Assert.Same(game.Resolve<Late>(), game.Resolve<LateFriend>().Late);
        game.Dispose();
        Assert.Equal(["late starts", "late ends"], log);
    }

    /// <summary>Uses a service that uses it.</summary>
    sealed class Late(Lazy<LateFriend> friend) : IInitializable, IDisposable
    {
        public void Initialize() => log.Add(friend.Value.Late == this ? "late starts" : "");
        public void Dispose() => log.Add("late ends");
    }

    sealed class LateFriend(Late late) { public Late Late => late; }

    interface INamed { string Name { get; } }

    sealed class First(Second second) : INamed, IInitializable, IDisposable
    {
        public string Name => second != null ? "first" : "";
        public void Initialize() => log.Add("first starts");
        public void Dispose() => log.Add("first ends");
    }

    sealed class Second : IInitializable, IDisposable
    {
        public void Initialize() => log.Add("second starts");
        public void Dispose() => log.Add("second ends");
    }

    sealed class Lazily { public Lazily() => log.Add("never made"); }
    sealed class Each;
    sealed class Unknown;
    sealed class PlainCommand(First first) : IMadeAnew { public First First => first; }

    static void InstallScreen(Bindings bindings)
    {
        bindings.Single<Screen>();
    }

    sealed class Screen : IInitializable, IDisposable
    {
        public void Initialize() => log.Add("screen starts");
        public void Dispose() => log.Add("screen ends");
    }
}
