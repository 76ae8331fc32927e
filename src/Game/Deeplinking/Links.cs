namespace GinRummy.Game;

static class LinkBindings
{
    /// <summary>Says what links with certain words do: <c>bindings.Link("goto=missions", link => new OpenMissionsAction())</c>.</summary>
    /// <param name="words">"goto=…", "open=…" or "action=…", the latter in lower case.</param>
    /// <param name="from">The scenes that the player may be taken away from. By default all of <see cref="LinkScenes.All"/>.</param>
    /// <param name="heard">Gives an action that is sent as soon as the link arrives, even if it can't be followed yet.</param>
    public static void Link(
        this Bindings bindings, string words, Func<ParsedDeeplink, Action> follow, string[]? from = null,
        Func<ParsedDeeplink, Action>? heard = null) =>
        bindings.Instance(new LinkWord(words, follow, from ?? LinkScenes.All, heard));
}

sealed record LinkWord(string Words, Func<ParsedDeeplink, Action> Follow, string[] From, Func<ParsedDeeplink, Action>? Heard);

/// <summary>
/// The scenes in which links are followed at once. In all others the player is busy, and a link waits until they are at home.
/// </summary>
static class LinkScenes
{
    /// <summary>The scenes that most links may take the player away from.</summary>
    public static readonly string[] Usual =
    [
        SceneNames.Home, SceneNames.TableSelection, SceneNames.AppInbox, SceneNames.Inventory, SceneNames.Social, SceneNames.Clubs,
        SceneNames.ClubProfile, SceneNames.PlayerProfile, SceneNames.Settings, SceneNames.SpecialEvent,
    ];

    public static readonly string[] Albums = [SceneNames.CollectionsAlbums, SceneNames.CollectionsItems, SceneNames.CollectionsOldAlbum];

    public static readonly string[] All =
    [
        .. Usual, .. Albums, SceneNames.Shop, SceneNames.Missions, SceneNames.Leagues, SceneNames.Result, SceneNames.Challenges,
    ];
}

/// <summary>A link that the game begins with: the program was opened with it, or the former player's game hasn't followed it.</summary>
sealed record StartLink(string Link, bool IsFromOutside = true);

/// <summary>
/// A scene that asks the player for something before the game goes on, and when it has to. A link can't make it ask without need. Features
/// bind their own.
/// </summary>
sealed record SceneWhenDue(string Name, Func<AppState, bool> IsDue);
