namespace GinRummy.Game;

/// <summary>Tracks what players look at in the albums.</summary>
sealed class CollectionsTrackingCommand(
    CollectionsService collections, CollectionsBadge badge, NavigationHistory history, ITrackingService tracking)
    : ICommand<SceneReadyAction>, ICommand<PreviousAlbumClickAction>, ICommand<CollectionClickAction>, ICommand<AlbumMenuClickAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        if (!CollectionsNavigation.IsSameVisit(history.GetPreviousNonPopup()))
            Track("Enter_Collection_Menu", collections.album?.id, new() { ["notification"] = badge.GetBadge(state) != null });
    }

    public void Execute(AppState state, PreviousAlbumClickAction action) => Track("View_Album", action.albumId, []);
    public void Execute(AppState state, CollectionClickAction action) =>
        Track("View_Collection", action.albumId, new() { ["collection_id"] = action.collectionId });

    public void Execute(AppState state, AlbumMenuClickAction action)
    {
        switch (action.popup)
        {
            case PopupNames.PackInventory: tracking.Track("View_Card_Packs", 1, null); break;
            case PopupNames.CollectionsDuplicates: tracking.Track("View_Duplicates", 1, null); break;
            case PopupNames.CollectionsInfo: tracking.Track("Open_Info", 1, new() { ["feature"] = "collection" }); break;
        }
    }

    void Track(string name, int? album, Dictionary<string, object?> parameters)
    {
        parameters["album_id"] = album;
        parameters["short_album_id"] = collections.album?.id == album ? collections.album?.shortAlbumId : null;
        tracking.Track(name, 1, parameters);
    }
}
