namespace GinRummy.Game;

/// <summary>
/// What the player is looking at in the albums, or has looked at last, since they may come back to it. The albums' screens share it.
/// </summary>
sealed class CollectionsNavigation
{
    public int? ActiveAlbum, ActiveCollection;

    /// <summary>The earlier album that has a page of its own.</summary>
    public int? PastAlbum;

    /// <summary>The missing card that the player wants a joker for.</summary>
    public string? CardForJoker;

    public static bool IsAlbumScene(string? scene) =>
        scene is SceneNames.CollectionsAlbums or SceneNames.CollectionsItems or SceneNames.CollectionsOldAlbum;

    /// <summary>Whether this screen belongs to the same visit to the albums.</summary>
    public static bool IsSameVisit(string? screen) => IsAlbumScene(screen)
        || screen is PopupNames.CollectionsDuplicates or PopupNames.CollectionsReward or PopupNames.CollectionsShortAlbum
            or PopupNames.CollectionsOnboarding or PopupNames.CollectionsInfo;
}

/// <summary>A link leads to the albums. The argument "action=openInfo" opens the explanation.</summary>
sealed record GoToCollectionsDeeplinkAction(Dictionary<string, string> arguments) : Action;

sealed class FollowCollectionsLinkCommand(CollectionsService collections, SceneService scenes) : ICommand<GoToCollectionsDeeplinkAction>
{
    public void Execute(AppState state, GoToCollectionsDeeplinkAction action)
    {
        collections.OpensInfo = action.arguments.GetValueOrDefault("action") == "openInfo";
        // For whoever is there already, the page begins anew: behind the choice of a route it is empty.
        if (scenes.currentSceneName == SceneNames.CollectionsAlbums) scenes.ReloadCurrentScene();
        else scenes.Open(SceneNames.CollectionsAlbums);
    }
}

partial class SceneNames
{
    public const string CollectionsAlbums = "Collections_Albums", CollectionsItems = "Collections_InsideCollection",
        CollectionsOldAlbum = "Collections_InsideOldAlbum";
}

partial class PopupNames
{
    public const string
        PackInventory = "PackInventoryScene",
        CollectionsDuplicates = "Collections_Duplicates",
        CollectionsReward = "Collections_Reward",
        CollectionsShortAlbum = "Collections_ShortAlbum",
        CollectionsUseJoker = "Collections_UseJoker",
        CollectionsJokerInventory = "Collections_JokerInventory",
        CollectionsOnboarding = "Popup_Collections_Onboarding",
        CollectionsInfo = "Popup_Collections_Info";
}
