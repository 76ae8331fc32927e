namespace GinRummy.Game;

/// <summary>A shortcut to one feature. Features bind their own.</summary>
interface IHomeShortcut
{
    /// <summary>The name that the server uses to say which shortcuts are shown, and in which order.</summary>
    string Name { get; }

    /// <summary>Returns null if the shortcut is hidden.</summary>
    HomeItem? Find(AppState state);
}

/// <summary>The player has tapped a shortcut to a screen.</summary>
sealed record TakeShortcutAction(string scene) : Action;

sealed class TakeShortcutCommand(SceneService scenes) : ICommand<TakeShortcutAction>
{
    public void Execute(AppState state, TakeShortcutAction action) => scenes.Open(action.scene);
}

/// <summary>Shows the shortcuts that the server names, in its order, as many as there is room for.</summary>
sealed class HomeShortcuts(
    HomeView view, IEnumerable<IHomeShortcut> features, StyleService styles, ITrackingService tracking, IEventStreamDispatcher events)
{
    const int Most = 5;

    List<HomeItem> shown = [];

    public void Update(AppState state)
    {
        var items = (from name in styles.Current.home?.shortcuts ?? []
                     let item = features.FirstOrDefault(feature => feature.Name == name)?.Find(state)
                     where item != null
                     select item).Take(Most).ToList();
        view.Shortcuts.Active = items.Count > 0;
        // If nothing has changed, nothing is rebuilt, because the player's finger may be on it.
        if (items.SequenceEqual(shown)) return;
        shown = items;
        view.Shortcuts.DestroyChildren();
        // Five leave little room for their texts.
        var isFull = items.Count == Most;
        view.Shortcuts.Get<Line>()!.Gap = isFull ? 6 : 12;
        foreach (var item in items)
        {
            var tile = view.Shortcuts.AddTile(item.Picture, item.Title, item.Note);
            tile.Object.Attach<FixedSize>().Flexible = 1;
            tile.Button.Interactable = item.IsEnabled;
            tile.Button.OnClick(() =>
            {
                if (item.Tracked != "") tracking.Track("Click_Shortcut", 1, new() { ["action"] = item.Tracked });
                events.Enqueue(item.Clicked);
            });
            tile.Object.AddBadge().Show(item.Badge);
            if (item.EndTs == 0) continue;
            tile.Note.Hidden();
            var end = tile.Object.AddCountdown(item.EndText).Size(100, 24).At(Corner.Bottom, 0, 8);
            end.Object.Get<Line>()!.Padding = new(8, 0);
            end.HasClock = !isFull;
            end.Show(item.EndTs);
        }
    }
}
