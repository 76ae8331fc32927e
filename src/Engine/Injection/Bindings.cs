namespace GinRummy.Engine;

/// <summary>
/// What a container holds. A class is found by its own type and by all its interfaces; of several bindings for one type the last one
/// answers, and whoever asks for an <see cref="IEnumerable{T}"/> gets them all.
/// </summary>
public sealed class Bindings
{
    static readonly Binding[] none = [];

    readonly Dictionary<Type, List<Binding>> services = [];

    internal Bindings() { }

    /// <summary>The services of which there is one, in the order of their bindings.</summary>
    internal List<Binding> Singles { get; } = [];

    internal IReadOnlyList<Binding> For(Type service) => services.TryGetValue(service, out var found) ? found : none;

    /// <summary>One instance, made at first use; at the start if it wants to be initialised.</summary>
    public Binding Single<T>() where T : class => Single(typeof(T));

    public Binding Single(Type type) => AddSingle(new(type, owner => owner.Make(type)), [type, .. type.GetInterfaces()]);

    /// <summary>One instance that needs more than a constructor call.</summary>
    public Binding Single<T>(Func<Container, T> make) where T : class => AddSingle(new(typeof(T), make), typeof(T));

    /// <summary>A new instance wherever it is asked for.</summary>
    public void Transient<T>() where T : class =>
        Add(new(typeof(T), asker => asker.Make(typeof(T))) { IsTransient = true }, [typeof(T), .. typeof(T).GetInterfaces()]);

    public void Transient<T>(Func<Container, T> make) where T : class => Add(new(typeof(T), make) { IsTransient = true }, typeof(T));

    /// <summary>Something that exists already; it is neither started nor disposed with the container.</summary>
    public void Instance<T>(T instance) where T : class
    {
        var type = instance.GetType();
        var binding = new Binding(type, _ => instance);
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

/// <summary>How a service is made, and the one that was. Until the container starts it can be told when that shall be.</summary>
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
    internal object? Made { get; private set; }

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
        return this;
    }

    internal object Make(Container container)
    {
        if (IsTransient) return make(container);
        if (isInWork) throw new InvalidOperationException($"{Type.Name} needs something that needs it.");
        isInWork = true;
        try { return Made = make(container); }
        finally { isInWork = false; }
    }
}
