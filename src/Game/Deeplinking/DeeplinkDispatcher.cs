namespace GinRummy.Game;

/// <summary>
/// Takes every link that leads into the game and turns it into the actions of the features that know its words; see
/// <see cref="LinkBindings.Link"/>. Links wait until the game has started. Those that arrive while the player mustn't be disturbed are
/// followed once the player is at home.
/// </summary>
sealed class DeeplinkDispatcher(
    Stage stage, SceneService scenes, Screens screens, IEnumerable<LinkWord> features, IEnumerable<StartLink> started,
    Dispatcher dispatcher, IEventStreamDispatcher events)
{
    readonly Queue<ParsedDeeplink> waiting = new();
    readonly Queue<StartLink> atStart = new(started);
    readonly Dictionary<string, LinkWord> words = features.ToDictionary(word => word.Words);
    bool isOpen;

    /// <summary>Links for the next player, if another one signs in.</summary>
    public IEnumerable<StartLink> Unfollowed =>
    [
        .. atStart,
        .. isOpen && dispatcher.AppState.pushDeeplink is { } postponed ? [new StartLink(postponed)] : Array.Empty<StartLink>(),
        .. waiting.Select(link => new StartLink(link.originalLink, link.isFromOutside)),
    ];

    /// <summary>From now on the game can follow links.</summary>
    public void Initialize()
    {
        if (isOpen) return;
        isOpen = true;
        while (atStart.TryDequeue(out var start)) DispatchDeeplink(start.Link, start.IsFromOutside);
        FollowAll();
    }

    /// <summary>
    /// Follows no links until the game has restarted for another player. Those that are waiting were meant
    /// for the previous one, and are dropped.
    /// </summary>
    public void Close()
    {
        isOpen = false;
        waiting.Clear();
    }

    /// <param name="isFromOutside">False for the game's own links and those in its messages.</param>
    public void DispatchDeeplink(string link, bool isFromOutside = true)
    {
        link = WrappedLink.Unwrap(link);
        EngineConsole.Info($"Deeplink: {ParsedDeeplink.Veil(link)}");
        ParsedDeeplink? parsed;
        try { parsed = ParsedDeeplink.Parse(link, isFromOutside); }
        catch (FormatException error)
        {
            Log.Error($"Failed to parse deeplink: {error.Message}");
            return;
        }
        if (parsed == null) return;
        foreach (var (_, _, word) in WordsOf(parsed))
            if (word?.Heard?.Invoke(parsed) is { } news) events.Enqueue(news);
        waiting.Enqueue(parsed);
        if (isOpen && waiting.Count == 1) FollowSoon().Forget();
    }

    /// <summary>Waits for the next frame, so that several links sent one after the other are followed together.</summary>
    async Task FollowSoon()
    {
        await stage.NextFrame();
        await scenes.UntilLoaded();
        if (isOpen) FollowAll();
    }

    void FollowAll()
    {
        while (waiting.TryDequeue(out var link))
            try { Follow(link); }
            catch (Exception error) { Log.Error($"A deeplink failed: {error}"); }
    }

    void Follow(ParsedDeeplink link)
    {
        EngineConsole.Info($"Deeplink followed: {ParsedDeeplink.Veil(link.originalLink)}");
        events.Enqueue(new RawDeeplinkAction(link.originalLink));
        foreach (var (key, value, word) in WordsOf(link))
            if (word != null)
            {
                if (word.From.Contains(scenes.currentSceneName)) events.Enqueue(word.Follow(link));
            }
            else if (key == "goto") FollowToScene(value);
            else if (key == "open") Log.Error($"Unrecognized open deeplink command {value}");
    }

    /// <summary>What a link asks for, and how a feature follows it, if one knows the word.</summary>
    IEnumerable<(string Key, string Value, LinkWord? Word)> WordsOf(ParsedDeeplink link) =>
        from key in new[] { "goto", "open", "action" }
        let value = key == "action" ? link[key]?.ToLowerInvariant() : link[key]
        where value != null
        select (key, value, words.GetValueOrDefault($"{key}={value}"));

    void FollowToScene(string name)
    {
        if (!screens.Is(name, SceneKind.OpensByName)) Log.Warn($"A deeplink leads to {name}, which doesn't exist");
        else if (name != scenes.currentSceneName && LinkScenes.All.Contains(scenes.currentSceneName))
            events.Enqueue(new GoToSceneDeeplinkAction(name));
    }
}
