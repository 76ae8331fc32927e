using System.Text.RegularExpressions;
using System.Web;

namespace GinRummy.Game;

/// <summary>
/// Links into the game from outside, and from one part of it to another. Each feature declares the links that lead to it.
/// </summary>
static class DeeplinkInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<DeeplinkDispatcher>();
        bindings.Single<AppBadge>();
        bindings.Link("action=openurl", link => new OpenUrlDeeplinkAction(link.arguments, link.isFromOutside));
        bindings.Link("action=setbadge", link => new SetBadgeDeeplinkAction(link.arguments));
        bindings.Push("deeplink", push => new DeeplinkReceivedAction(push.Text("link") ?? ""));
        bindings.Map(app => app
            .AddReducer<UpdateCurrentSceneAction, DeeplinkFollowedReducer>()
            .Add<RawDeeplinkAction, RawDeeplinkReducer, TrackReceivedDeeplinkCommand>()
            .AddCommand<DeeplinkReceivedAction, DispatchDeeplinkCommand>()
            .AddCommand<GoToSceneDeeplinkAction, GoToSceneDeeplinkCommand>()
            .AddCommand<OpenUrlDeeplinkAction, HandleOpenUrlDeeplinkCommand>()
            .AddCommand<SetBadgeDeeplinkAction, SetBadgeDeeplinkCommand>()
            .AddCommand<AppSetupProcessCompleteAction, ResetBadgeCommand>()
            .AddCommand<EnterForegroundAction, ResetBadgeCommand>());
    }
}

/// <summary>A link is being followed. This is its original text.</summary>
sealed record RawDeeplinkAction(string deeplink) : Action;

/// <summary>A link reaches the running game.</summary>
sealed record DeeplinkReceivedAction(string deeplink) : Action;

/// <summary>A link names a scene.</summary>
sealed record GoToSceneDeeplinkAction(string sceneName) : Action;

/// <summary>A link leads to a page on the web: "url".</summary>
sealed record OpenUrlDeeplinkAction(Dictionary<string, string> arguments, bool isFromOutside) : Action;

sealed class RawDeeplinkReducer : IReducer<RawDeeplinkAction>
{
    public AppState Reduce(AppState state, RawDeeplinkAction action) =>
        LinkScenes.All.Contains(state.currentScene) ? state : state with { pushDeeplink = action.deeplink };
}

/// <summary>
/// If the player has already been led to the link's scene during the start, they aren't led there again when they come home. Whatever else
/// the link asks for still waits until then.
/// </summary>
sealed class DeeplinkFollowedReducer : IReducer<UpdateCurrentSceneAction>
{
    public AppState Reduce(AppState state, UpdateCurrentSceneAction action)
    {
        if (action.scene != state.deeplinkScene) return state;
        // A "goto" without a place leads nowhere.
        var rest = state.pushDeeplink?.Replace("goto=shop", "goto") ?? "";
        return state with { deeplinkScene = null, pushDeeplink = Regex.IsMatch(rest, "[?&](goto|open|action|campaign)=") ? rest : null };
    }
}

/// <summary>
/// A link that has to wait is reported when the player comes home. During the start it is also reported right away, since the start may
/// already lead to the link's scene.
/// </summary>
sealed class TrackReceivedDeeplinkCommand(ITrackingService tracking) : ICommand<RawDeeplinkAction>
{
    public void Execute(AppState state, RawDeeplinkAction action)
    {
        if (state.IsStarting || state.pushDeeplink != action.deeplink)
            tracking.Track("QA_Deeplink_Received", 1, new() { ["deeplink"] = ParsedDeeplink.Veil(action.deeplink) });
    }
}

sealed class DispatchDeeplinkCommand(DeeplinkDispatcher links) : ICommand<DeeplinkReceivedAction>
{
    public void Execute(AppState state, DeeplinkReceivedAction action) => links.DispatchDeeplink(action.deeplink);
}

sealed class GoToSceneDeeplinkCommand(SceneService scenes, IEnumerable<SceneWhenDue> asking) : ICommand<GoToSceneDeeplinkAction>
{
    public void Execute(AppState state, GoToSceneDeeplinkAction action)
    {
        if (asking.All(scene => scene.Name != action.sceneName || scene.IsDue(state))) scenes.Open(action.sceneName);
    }
}

/// <summary>
/// Opens web pages and nothing else: other addresses could start programs. Only the game's own links tell a page who the player is.
/// </summary>
sealed class HandleOpenUrlDeeplinkCommand(Browser browser) : ICommand<OpenUrlDeeplinkAction>
{
    public void Execute(AppState state, OpenUrlDeeplinkAction action)
    {
        if (!action.arguments.TryGetValue("url", out var url)) return;
        if (GetPage(url, action.isFromOutside ? null : state.userProfile?.serverUserId) is { } page) browser.Open(page);
        else Log.Warn($"A deeplink leads to {url}, which isn't a web page");
    }

    /// <summary>The address of the page. Null: it isn't a web page.</summary>
    internal static string? GetPage(string url, string? userId)
    {
        // Some senders escape the address twice.
        if (!IsPage(url)) url = HttpUtility.UrlDecode(url);
        return IsPage(url) ? url.Replace("{vlid}", userId) : null;
    }

    static bool IsPage(string url) => Uri.TryCreate(url, UriKind.Absolute, out var page) && page.Scheme is "http" or "https";
}
