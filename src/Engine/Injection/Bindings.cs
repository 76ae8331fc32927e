namespace GinRummy.Engine;

/// <summary>
/// What a container holds. A class is found by its own type and by all its interfaces. If a type has several bindings, the last one is
/// used, and an <see cref="IEnumerable{T}"/> gets them all.
/// </summary>
public sealed class Bindings
{
    static readonly Binding[] None = [];

    readonly Dictionary<Type, List<Binding>> services = [];

    internal Bindings() { }

    /// <summary>The services with a single instance, in the order of their bindings.</summary>
    internal List<Binding> Singles { get; } = [];

    internal IReadOnlyList<Binding> For(Type service) => services.TryGetValue(service, out var found) ? found : None;

    /// <summary>One instance, made at first use, or at the start if it is <see cref="IInitializable"/>.</summary>
    public Binding Single<T>() where T : class => Single(typeof(T));

    public Binding Single(Type type) => AddSingle(new(type, owner => owner.Make(type)), [type, .. type.GetInterfaces()]);

    /// <summary>One instance that needs more than a constructor call.</summary>
    public Binding Single<T>(Func<Container, T> make) where T : class => AddSingle(new(typeof(T), make), typeof(T));

    /// <summary>Whatever needs one gets its own.</summary>
    public void Transient<T>() where T : class =>
        Add(new(typeof(T), asker => asker.Make(typeof(T))) { IsTransient = true }, [typeof(T), .. typeof(T).GetInterfaces()]);

    public void Transient<T>(Func<Container, T> make) where T : class => Add(new(typeof(T), make) { IsTransient = true }, typeof(T));

    /// <summary>Something that exists already; the container neither starts nor disposes of it.</summary>
    public void Instance<T>(T instance) where T : class
    {
        var type = instance.GetType();
        var binding = new Binding(type, _ => instance) { Made = instance };
        Add(binding, [type, .. type.GetInterfaces()]);
        // An instance that is bound as one of its base classes is found by that class too.
        if (typeof(T) != type && !typeof(T).IsInterface) Add(binding, typeof(T));
    }

    Binding AddSingle(Binding binding, params Type[] types)
    {
        Singles.Add(binding);
        return Add(binding, types);
    }

    Binding Add(Binding binding, params Type[] types)
    {
        foreach (var type in types)
            if (services.TryGetValue(type, out var others)) others.Add(binding);
            else services.Add(type, [binding]);
        return binding;
    }
}

/// <summary>
/// How a service is made, and the instance once it exists. Until the container starts, the binding can be told when to make it.
/// </summary>
public sealed class Binding
{
    readonly Func<Container, object> make;
    bool isInWork;

    internal Binding(Type type, Func<Container, object> make)
    {
        (Type, this.make) = (type, make);
        IsStarted = type.IsAssignableTo(typeof(IInitializable));
    }

    internal Type Type { get; }
    internal bool IsTransient { get; init; }
    internal bool IsStarted { get; private set; }

    /// <summary>The service itself; null until somebody needs it.</summary>
    internal object? Made { get; set; }

    /// <summary>Made when the container starts, not at first use.</summary>
    public Binding Eager()
    {
        IsStarted = true;
        return this;
    }

    /// <summary>Made and initialised at first use, even if it would otherwise be made when the container starts.</summary>
    public Binding Lazy()
    {
        IsStarted = false;
        return this;
    }

    internal object Make(Container container)
    {
        if (IsTransient) return make(container);
        if (isInWork) throw new InvalidOperationException($"{Type.Name} depends on itself: something that it needs also needs it.");
        isInWork = true;
        try { return Made = make(container); }
        finally { isInWork = false; }
    }
}
