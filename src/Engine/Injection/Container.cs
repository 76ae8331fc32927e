using System.Reflection;
using Autofac;
using Autofac.Features.ResolveAnything;

namespace GinRummy.Engine;

/// <summary>A service that starts when its container does, in the order of the bindings.</summary>
public interface IInitializable
{
    void Initialize();
}

/// <summary>Marks a method through which a component gets its services, since components are made without a constructor of their own.</summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class InjectAttribute : Attribute;

/// <summary>
/// Makes objects and hands them their services through the constructor. The game has one container, and each screen a scope in it,
/// which knows all that the game's container knows and ends with the screen.
/// </summary>
/// <remarks>Building a large container takes a while and may happen on any thread; <see cref="Start"/> belongs to the main thread.</remarks>
public sealed class Container : IDisposable
{
    static readonly Dictionary<Type, MethodInfo[]> injectMethods = [];

    readonly ILifetimeScope scope;
    readonly Bindings bindings;
    readonly Stage stage;
    readonly List<IUpdate> updates = [];
    bool disposed;

    Container(Stage stage, ILifetimeScope scope, Bindings bindings)
    {
        this.stage = stage;
        this.scope = scope;
        this.bindings = bindings;
        bindings.Container = this;
    }

    /// <param name="madeWithoutBinding">Classes that are made anew wherever they are asked for, without being bound.</param>
    public static Container Build(Stage stage, Action<Bindings> install, Func<Type, bool>? madeWithoutBinding = null)
    {
        var builder = new ContainerBuilder();
        if (madeWithoutBinding != null) builder.RegisterSource(new AnyConcreteTypeNotAlreadyRegisteredSource(madeWithoutBinding));
        builder.RegisterInstance(stage).ExternallyOwned();
        var bindings = new Bindings(builder);
        bindings.Add(install);
        return new Container(stage, builder.Build(), bindings);
    }

    /// <summary>A scope within this container, with bindings of its own.</summary>
    public Container Open(Action<Bindings> install)
    {
        Bindings? inner = null;
        var child = scope.BeginLifetimeScope(builder =>
        {
            inner = new Bindings(builder);
            inner.Add(install);
        });
        return new Container(stage, child, inner!);
    }

    /// <summary>Makes the eager services, then initialises all that want it, each in the order of the bindings.</summary>
    public Container Start()
    {
        var started = bindings.Started.Select(position => scope.ResolveKeyed<object>(position)).ToList();
        foreach (var service in started)
            if (service is IUpdate update)
            {
                updates.Add(update);
                stage.Updates.Add(update);
            }
        foreach (var service in started.OfType<IInitializable>())
        {
            if (disposed) break;
            service.Initialize();
        }
        return this;
    }

    public T Resolve<T>() where T : notnull => scope.Resolve<T>();
    public object Resolve(Type type) => scope.Resolve(type);

    /// <summary>Calls the inject methods of an object that was made elsewhere.</summary>
    public void Inject(object target)
    {
        foreach (var method in InjectMethods(target.GetType()))
            method.Invoke(target, BindingFlags.DoNotWrapExceptions, null,
                [.. method.GetParameters().Select(parameter => scope.Resolve(parameter.ParameterType))], null);
    }

    /// <summary>Injects every component of an object and of all below it.</summary>
    public SceneObject Inject(SceneObject tree)
    {
        foreach (var component in tree.All<Component>().ToArray()) Inject((object)component);
        return tree;
    }

    static MethodInfo[] InjectMethods(Type type)
    {
        lock (injectMethods)
        {
            if (injectMethods.TryGetValue(type, out var known)) return known;
            var found = new List<MethodInfo>();
            for (var level = type; level != null && level != typeof(object); level = level.BaseType)
                found.InsertRange(0, level
                    .GetMethods(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly)
                    .Where(method => method.IsDefined(typeof(InjectAttribute))));
            return injectMethods[type] = [.. found];
        }
    }

    /// <summary>Disposes the single services that were made, lowest order first, then those bound last, since they may lean on those before.</summary>
    public void Dispose()
    {
        if (disposed) return;
        disposed = true;
        foreach (var update in updates) stage.Updates.Remove(update);
        foreach (var service in bindings.TakeDisposables()) stage.Guard(service.Dispose);
        scope.Dispose();
    }
}
