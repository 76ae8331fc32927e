using Autofac;
using Autofac.Builder;

namespace GinRummy.Engine;

/// <summary>
/// What a container holds. A class is found by its own type and by all its interfaces.
/// </summary>
public sealed class Bindings
{
    readonly ContainerBuilder builder;
    readonly List<Binding> all = [];
    readonly List<(Binding Binding, IDisposable Service)> disposables = [];

    internal Bindings(ContainerBuilder builder)
    {
        this.builder = builder;
        builder.Register(_ => Container!).ExternallyOwned();
    }

    internal Container? Container { get; set; }

    /// <summary>Positions of the services that are made when the container starts.</summary>
    internal IEnumerable<int> Started => all.Where(binding => binding.IsStarted).Select(binding => binding.Position);

    /// <summary>One instance, made at first use; at the start if it wants to be initialised or updated.</summary>
    public Binding Single<T>() where T : class => Single(typeof(T));

    public Binding Single(Type type) =>
        Add(type, builder.RegisterType(type).AsSelf().AsImplementedInterfaces().SingleInstance());

    /// <summary>One instance that needs more than a constructor call.</summary>
    public Binding Single<T>(Func<Container, T> make) where T : class =>
        Add(typeof(T), builder.Register(_ => make(Container!)).As<T>().SingleInstance());

    /// <summary>A new instance wherever it is asked for.</summary>
    public void Transient<T>() where T : class => builder.RegisterType(typeof(T)).AsSelf().AsImplementedInterfaces().ExternallyOwned();

    public void Transient<T>(Func<Container, T> make) where T : class => builder.Register(_ => make(Container!)).As<T>().ExternallyOwned();

    /// <summary>Something that exists already; it is not disposed with the container.</summary>
    public void Instance<T>(T instance) where T : class =>
        builder.RegisterInstance(instance).As<T>().AsSelf().AsImplementedInterfaces().ExternallyOwned();

    /// <summary>Adds another installer's bindings here.</summary>
    public void Add(Action<Bindings> install) => install(this);

    Binding Add<TLimit, TData, TStyle>(Type type, IRegistrationBuilder<TLimit, TData, TStyle> registration) where TLimit : notnull
    {
        var binding = new Binding(all.Count, type);
        all.Add(binding);
        registration.Keyed(binding.Position, typeof(object)).ExternallyOwned().OnActivated(made =>
        {
            if (made.Instance is IDisposable disposable) disposables.Add((binding, disposable));
            if (binding.IsLazy && made.Instance is IInitializable service) service.Initialize();
        });
        return binding;
    }

    internal IEnumerable<IDisposable> TakeDisposables()
    {
        var services = disposables.OrderByDescending(made => made.Binding.Position).Select(made => made.Service).ToArray();
        disposables.Clear();
        return services;
    }
}

/// <summary>A binding that can still be told when to start.</summary>
public sealed class Binding(int position, Type type)
{
    internal int Position => position;
    internal bool IsLazy { get; private set; }

    internal bool IsStarted { get; private set; } = type.IsAssignableTo(typeof(IInitializable)) || type.IsAssignableTo(typeof(IUpdate));

    /// <summary>Made when the container starts, not at first use.</summary>
    public Binding Eager()
    {
        IsStarted = true;
        return this;
    }

    /// <summary>Made at first use, and then initialised at once, though it would be made when the container starts.</summary>
    public Binding Lazy()
    {
        IsStarted = false;
        IsLazy = true;
        return this;
    }
}
