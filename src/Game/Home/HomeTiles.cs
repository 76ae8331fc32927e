using SkiaSharp;

namespace GinRummy.Game;

/// <summary>Something at home that leads on when it is tapped.</summary>
sealed record HomeItem(string Picture, string Title, string Note, Action Clicked)
{
    /// <summary>A number or "!" on its corner.</summary>
    public string Badge { get; init; } = "";

    public bool IsEnabled { get; init; } = true;

    /// <summary>Counts down to it, in Unix seconds. 0: there is nothing to wait for.</summary>
    public long EndTs { get; init; }

    /// <summary>What a tap on it is called in our figures.</summary>
    public string Tracked { get; init; } = "";
}

/// <summary>Shows on the tile above the card table what goes on for some days, such as an event. A feature binds its own.</summary>
interface IHomeTile
{
    /// <summary>Null: there is nothing now.</summary>
    HomeItem? Find(AppState state);
}

/// <summary>There is room for one tile: the first feature that has something gets it.</summary>
sealed class HomeTiles(HomeSceneView view, IEnumerable<IHomeTile> features, IEventStreamDispatcher events)
{
    static readonly Picture panel = Shapes.Panel(22, SKColor.Parse("#33477A"), SKColor.Parse("#22335A"), Look.Gold.WithAlpha(130));

    HomeItem? shown;

    public void Update(AppState state)
    {
        var item = features.Select(feature => feature.Find(state)).FirstOrDefault(found => found != null);
        view.Tile.Active = item != null;
        // The player's finger may be on it.
        if (item == shown) return;
        shown = item;
        view.Tile.DestroyChildren();
        if (item != null) Show(item);
    }

    void Show(HomeItem item)
    {
        var button = view.Tile.Add<Button>(item.Title).Fill().OnClick(() => events.Enqueue(item.Clicked));
        var face = button.Face = button.Object.Add<Image>("Face").Show(panel).Fill().Object;
        face.AddPicture(item.Picture, 56).At(Corner.Left, 18);
        var right = 48;
        if (item.EndTs > 0)
        {
            face.AddCountdown().At(Corner.Right, -44).Show(item.EndTs).Finished.AddListener(() => button.Interactable = false);
            right = 150;
        }
        face.AddText(item.Title, Look.OnTab, Corner.Left).Fill(92, 14, right, 38).Fit = new(SingleLine: true, Shrinks: true);
        face.AddText(item.Note, Look.Note, Corner.Left).Fill(92, 42, right, 14).Fit = new(SingleLine: true, Shrinks: true);
        face.AddArrow();
        button.Object.AddBadge().Show(item.Badge);
        button.WithFeedback().Interactable = item.IsEnabled;
    }
}
