using System.Collections;
using System.Collections.Concurrent;
using System.Reflection;

namespace GinRummy.Engine;

/// <summary>A service that starts when its container does, in the order of the bindings.</summary>
public interface IInitializable
{
    void Initialize();
}

/// <summary>Needs no binding: a new instance is made wherever one is asked for.</summary>
public interface ITransient;

/// <summary>
/// Makes objects and hands them their services through the constructor. The game has one container, and each screen has one within it,
/// which knows everything that the game's container knows and ends with the screen. To get a service later, a new one each time, or all of
/// a kind, ask for a <see cref="Lazy{T}"/>, <see cref="Func{T}"/> or <see cref="IEnumerable{T}"/> of it.
/// </summary>
/// <remarks>Building a large container may happen on any thread; <see cref="Start"/> belongs to the main thread.</remarks>
public sealed class Container : IDisposable
{
    static readonly ConcurrentDictionary<Type, Constructor> Constructors = new();

    readonly Stage stage;
    readonly Container? parent;
    readonly Bindings bindings = new();
    readonly Workshop workshop;
    readonly ConcurrentStack<IDisposable> made = [];
    bool disposed;

    Container(Stage stage, Action<Bindings> install, Workshop workshop, Container? parent = null)
    {
        (this.stage, this.workshop, this.parent) = (stage, workshop, parent);
        install(bindings);
    }

    /// <summary>Everything that it has made is disposed of, and it makes nothing more.</summary>
    public bool HasEnded { get; private set; }

    public static Container Build(Stage stage, Action<Bindings> install) => new(stage, bindings =>
    {
        bindings.Instance(stage);
        install(bindings);
    }, new());

    /// <summary>A container within this one, with bindings of its own.</summary>
    public Container Open(Action<Bindings> install) => new(stage, install, workshop, this);

    /// <summary>Makes the eager services, then calls every <see cref="IInitializable"/>, each in the order of the bindings.</summary>
    public Container Start()
    {
        var started = bindings.Singles.Where(binding => binding.IsStarted).Select(Get).ToList();
        foreach (var service in started.OfType<IInitializable>())
        {
            if (disposed) break;
            service.Initialize();
        }
        return this;

        object Get(Binding binding)
        {
            using var _ = workshop.Enter();
            return Provide(binding, this);
        }
    }

    public T Resolve<T>() where T : notnull => (T)Resolve(typeof(T));

    /// <exception cref="InvalidOperationException">The type, or something that it needs, is not bound.</exception>
    public object Resolve(Type type)
    {
        ObjectDisposedException.ThrowIf(HasEnded, this);
        using var _ = workshop.Enter();
        return Find(type) ?? throw new InvalidOperationException($"{type} is not bound.");
    }

    object? Find(Type type)
    {
        for (var owner = this; owner != null; owner = owner.parent)
            if (owner.bindings.For(type) is [.., var last]) return owner.Provide(last, this);
        if (type == typeof(Container)) return this;
        if (type.IsAssignableTo(typeof(ITransient))) return Make(type);
        if (!type.IsGenericType) return null;
        var (kind, service) = (type.GetGenericTypeDefinition(), type.GetGenericArguments()[0]);
        return kind == typeof(IEnumerable<>) ? FindAll(service)
            : kind == typeof(Lazy<>) || kind == typeof(Func<>)
                ? ((Later)Activator.CreateInstance(typeof(Later<>).MakeGenericType(service))!).As(kind, this)
            : null;
    }

    /// <summary>All services of a type. Those of the outer container come first.</summary>
    Array FindAll(Type type)
    {
        var found = new List<object>();
        Add(this);
        var all = Array.CreateInstance(type, found.Count);
        ((ICollection)found).CopyTo(all, 0);
        return all;

        void Add(Container owner)
        {
            if (owner.parent != null) Add(owner.parent);
            foreach (var binding in owner.bindings.For(type)) found.Add(owner.Provide(binding, this));
        }
    }

    /// <summary>
    /// A single service gets what it needs from the container in which it is bound, a transient one from the container that asks for it.
    /// </summary>
    object Provide(Binding binding, Container asker)
    {
        if (binding.Made is { } known) return known;
        var service = binding.Make(binding.IsTransient ? asker : this);
        if (binding.IsTransient) return service;
        if (service is IDisposable ending) made.Push(ending);
        if (!binding.IsStarted && service is IInitializable late) workshop.Late.Enqueue(late);
        return service;
    }

    /// <summary>Calls the constructor with everything that it needs.</summary>
    internal object Make(Type type)
    {
        var constructor = Constructors.GetOrAdd(type, static type => new(type));
        var services = new object?[constructor.Needs.Length];
        for (var i = 0; i < services.Length; i++)
        {
            var need = constructor.Needs[i];
            services[i] = Find(need.ParameterType)
                ?? (need.HasDefaultValue ? need.DefaultValue
                    : throw new InvalidOperationException($"{type.Name} needs {need.ParameterType}, which is not bound."));
        }
        return constructor.Invoker.Invoke(services);
    }

    /// <summary>Disposes of the single services. Those made last go first, since they may depend on earlier ones.</summary>
    public void Dispose()
    {
        if (disposed) return;
        disposed = true;
        while (made.TryPop(out var service)) stage.Guard(service.Dispose);
        HasEnded = true;
    }

    /// <summary>How a class is made: by the constructor with the most parameters.</summary>
    sealed class Constructor
    {
        public readonly ConstructorInvoker Invoker;
        public readonly ParameterInfo[] Needs;

        public Constructor(Type type)
        {
            var constructor = type.GetConstructors().MaxBy(one => one.GetParameters().Length)
                ?? throw new InvalidOperationException($"{type} has no public constructor.");
            (Invoker, Needs) = (ConstructorInvoker.Create(constructor), constructor.GetParameters());
        }
    }

    /// <summary>
    /// Lets one thread at a time make services. Those made at first use are initialised only after everything asked for has been made,
    /// since they may use the service that needed them.
    /// </summary>
    sealed class Workshop
    {
        readonly Lock door = new();
        int orders;

        public Queue<IInitializable> Late { get; } = new();

        public Order Enter()
        {
            door.Enter();
            orders++;
            return new(this);
        }

        public readonly ref struct Order(Workshop workshop)
        {
            public void Dispose()
            {
                try
                {
                    if (--workshop.orders == 0)
                        while (workshop.Late.TryDequeue(out var service)) service.Initialize();
                }
                finally { workshop.door.Exit(); }
            }
        }
    }

    abstract class Later
    {
        public abstract object As(Type kind, Container container);
    }

    sealed class Later<T> : Later where T : notnull
    {
        public override object As(Type kind, Container container) =>
            // The container has a lock of its own. With a second one, two threads could wait for each other.
            kind == typeof(Lazy<>)
                ? new Lazy<T>(container.Resolve<T>, LazyThreadSafetyMode.PublicationOnly) : new Func<T>(container.Resolve<T>);
    }
}
