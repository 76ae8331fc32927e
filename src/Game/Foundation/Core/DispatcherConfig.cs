namespace GinRummy.Game;

interface IReducer : ITransient;

/// <summary>Changes the state for one kind of action, and does nothing else.</summary>
interface IReducer<in T> : IReducer where T : Action
{
    AppState Reduce(AppState state, T action);
}

interface ICommand : ITransient;

/// <summary>
/// Does what an action asks for besides changing the state: requests, screens, sound, more actions. One that does the same for
/// several kinds is a command for <see cref="Action"/>.
/// </summary>
interface ICommand<in T> : ICommand where T : Action
{
    void Execute(AppState state, T action);
}

/// <summary>
/// One table of the dispatcher: for each kind of action its reducers, then its commands, then its listeners. For each action, new reducers
/// and commands are created by the container of the screen that the table belongs to.
/// </summary>
sealed class DispatcherConfig(Container container, IEventStreamDispatcher events)
{
    readonly Dictionary<Type, Handlers> table = [];

    public DispatcherConfig Add<TAction, TReducer, TCommand>()
        where TAction : Action where TReducer : IReducer<TAction> where TCommand : ICommand<TAction> =>
        AddReducer<TAction, TReducer>().AddCommand<TAction, TCommand>();

    public DispatcherConfig AddReducer<TAction, TReducer>() where TAction : Action where TReducer : IReducer<TAction>
    {
        var handlers = For<TAction>();
        handlers.Reducers = [.. handlers.Reducers, typeof(TReducer)];
        return this;
    }

    public DispatcherConfig AddCommand<TAction, TCommand>() where TAction : Action where TCommand : ICommand<TAction>
    {
        var handlers = For<TAction>();
        handlers.Commands = [.. handlers.Commands, typeof(TCommand)];
        return this;
    }

    /// <summary>
    /// Calls the listener after the commands, until it is removed. This is meant for code that waits for an outcome. If one listener adds
    /// another, that one gets the same action too.
    /// </summary>
    public void AddListener<T>(Action<T, AppState> listener) where T : Action => For<T>().Add(listener);

    /// <summary>A listener that is removed while an action is being handled still gets that action.</summary>
    public void RemoveListener<T>(Action<T, AppState> listener) where T : Action => For<T>().Remove(listener);

    /// <summary>The next action of a kind that this table sees.</summary>
    public Task<T> Next<T>() where T : Action
    {
        var next = new TaskCompletionSource<T>();
        AddListener<T>(Hear);
        return next.Task;

        void Hear(T action, AppState state)
        {
            RemoveListener<T>(Hear);
            next.TrySetResult(action);
        }
    }

    /// <summary>
    /// Queues an action that only this table will see, even if another one has replaced it by then. If its screen has ended, the action is
    /// dropped.
    /// </summary>
    public void Enqueue(Action action)
    {
        action.config = this;
        events.Enqueue(action);
    }

    /// <summary>The classes of all reducers and commands in this table.</summary>
    internal IEnumerable<Type> Kinds => table.Values.SelectMany(handlers => handlers.Reducers.Concat(handlers.Commands));

    /// <summary>Whether the table has, or once had, anything for this kind of action.</summary>
    internal bool Knows(Action action) => table.ContainsKey(action.GetType());

    /// <summary>
    /// Returns true if a reducer or command ran. If one fails, this is logged, and the others go on with the last good state.
    /// </summary>
    internal bool Handle(Action action, ref AppState state) =>
        !container.HasEnded && table.TryGetValue(action.GetType(), out var handlers) && handlers.Run(container, action, ref state);

    Handlers<T> For<T>() where T : Action
    {
        if (table.TryGetValue(typeof(T), out var found)) return (Handlers<T>)found;
        var handlers = new Handlers<T>();
        table.Add(typeof(T), handlers);
        return handlers;
    }

    abstract class Handlers
    {
        public Type[] Reducers = [], Commands = [];

        public abstract bool Run(Container container, Action action, ref AppState state);
    }

    sealed class Handlers<T> : Handlers where T : Action
    {
        readonly List<Action<T, AppState>> listeners = [], leaving = [];

        public void Add(Action<T, AppState> listener)
        {
            leaving.Remove(listener);
            if (!listeners.Contains(listener)) listeners.Add(listener);
        }

        public void Remove(Action<T, AppState> listener)
        {
            if (listeners.Contains(listener)) leaving.Add(listener);
        }

        public override bool Run(Container container, Action action, ref AppState state)
        {
            var typed = (T)action;
            foreach (var type in Reducers)
                try
                {
                    Log.Trace($"ProcessAction reducer: {type.Name}");
                    state = ((IReducer<T>)container.Resolve(type)).Reduce(state, typed);
                }
                catch (Exception error)
                {
                    Log.Error($"{type.Name} failed: {error}");
                }
            foreach (var type in Commands)
                try
                {
                    Log.Trace($"ProcessAction command: {type.Name}");
                    ((ICommand<T>)container.Resolve(type)).Execute(state, typed);
                }
                catch (Exception error)
                {
                    Log.Error($"{type.Name} failed: {error}");
                }
            foreach (var listener in leaving) listeners.Remove(listener);
            leaving.Clear();
            for (var i = 0; i < listeners.Count; i++)
                try
                {
                    listeners[i](typed, state);
                }
                catch (Exception error)
                {
                    Log.Error($"A listener for {typeof(T).Name} failed: {error}");
                }
            return Reducers.Length + Commands.Length > 0;
        }
    }
}
