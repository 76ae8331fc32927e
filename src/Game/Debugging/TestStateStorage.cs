namespace GinRummy.Game;

/// <summary>Values that a tester wants to keep for the next start, and only for that one, each with its key.</summary>
sealed class TestStateStorage(ILocalStorage storage) : IDisposable
{
    static readonly Setting<string?> Debugging = new("debugging");

    Dictionary<string, string> data = [];

    public void SaveDebug(string key, string value) => data[key] = value;

    /// <summary>Returns a value and removes it.</summary>
    public string? Take(string key) => data.Remove(key, out var value) ? value : null;

    /// <summary>Keeps the values for the next start.</summary>
    public void Save() => storage.Set(Debugging, string.Concat(data.Select(entry => $"{Escape(entry.Key)}::{Escape(entry.Value)}##")));

    /// <summary>The window may be closed from the testers' menu.</summary>
    public void Dispose() => Save();

    /// <summary>Reads the values that were saved before this start, and forgets them.</summary>
    public void Load()
    {
        data = [];
        foreach (var entry in (storage.Get(Debugging) ?? "").Split("##"))
            if (entry.Split("::") is [var key, var value, ..] && !string.IsNullOrWhiteSpace(key))
                data[Uri.UnescapeDataString(key)] = Uri.UnescapeDataString(value);
        storage.Set(Debugging, null);
    }

    static string Escape(string text) => Uri.EscapeDataString(text);
}

/// <summary>Sends links as if they came from outside: after some seconds, or at the next start.</summary>
sealed class TestLinks(TestStateStorage state, DeeplinkDispatcher links, Stage stage)
{
    const string Link = "deeplink", Delay = "deeplink_delay", AppStart = "app_start";

    /// <param name="delay">Below 0: at the next start.</param>
    public void Queue(string link, float delay)
    {
        if (delay >= 0)
        {
            Send(link, delay).Forget();
            return;
        }
        state.SaveDebug(Delay, AppStart);
        state.SaveDebug(Link, link);
    }

    public void SendWaiting()
    {
        if ((state.Take(Link), state.Take(Delay)) is ({ } link, not null)) Send(link, 0.1f).Forget();
    }

    async Task Send(string link, float delay)
    {
        await stage.Delay(delay);
        links.DispatchDeeplink(link);
    }
}

sealed class StartupDebugCommand(TestStateStorage state, TestLinks links) : ICommand<NewRunTimeConfigAction>
{
    public void Execute(AppState appState, NewRunTimeConfigAction action)
    {
        if (!action.runTimeConfig.allowDebug) return;
        state.Load();
        links.SendWaiting();
    }
}
