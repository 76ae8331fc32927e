using SkiaSharp;

namespace GinRummy.Game;

/// <summary>Something on the home screen that leads somewhere when it is tapped.</summary>
sealed record HomeItem(string Picture, string Title, string Note, Action Clicked)
{
    /// <summary>A number or "!" on its corner. Tiles show it if there is no room for their text.</summary>
    public string Badge { get; init; } = "";

    public bool IsEnabled { get; init; } = true;

    /// <summary>The time that the item counts down to, in Unix seconds; 0 for no countdown.</summary>
    public long EndTs { get; init; }

    /// <summary>The text that counts down to it, if it isn't the usual one.</summary>
    public string EndText { get; init; } = "";

    /// <summary>The text above the countdown, which says what it counts down to.</summary>
    public string EndTitle { get; init; } = "";

    /// <summary>A light runs over the item now and then, because the player hasn't opened it yet.</summary>
    public bool Shines { get; init; }

    /// <summary>The item's own panel; null for the usual one.</summary>
    public Picture? Panel { get; init; }

    /// <summary>What the server wants it to be built on.</summary>
    public string? Template { get; init; }

    /// <summary>The name of a tap on it in our statistics.</summary>
    public string Tracked { get; init; } = "";
}

/// <summary>Tiles above the card table for things that last a few days, such as an event. Features bind their own.</summary>
interface IHomeTile
{
    HomeTileOrder Place { get; }

    /// <summary>Returns nothing if the feature has no tile at the moment.</summary>
    IEnumerable<HomeItem> Find(AppState state);
}

/// <summary>The order of features, if there is only room for one.</summary>
enum HomeTileOrder { LeagueTable, SpecialEvent, Boxes }

/// <summary>
/// Shows the tiles of the first feature that has some with an end time. One tile without an end time is shown beside them as a picture, or
/// alone.
/// </summary>
sealed class HomeTiles(HomeView view, IEnumerable<IHomeTile> features, IAssetManager assets, IEventStreamDispatcher events)
{
    const float Height = 80, Gap = 16;

    static readonly Picture Panel = Shapes.Panel(22, SKColor.Parse("#33477A"), SKColor.Parse("#22335A"), Look.Gold.WithAlpha(130));

    List<HomeItem> shown = [];

    public void Update(AppState state)
    {
        var found = features.OrderBy(feature => feature.Place).Select(feature => feature.Find(state).ToArray()).ToList();
        var ending = found.Find(items => items is [{ EndTs: > 0 }, ..]) ?? [];
        List<HomeItem> items = [.. ending, .. found.SelectMany(items => items).Where(item => item.EndTs == 0).Take(1)];
        view.Tile.Active = items.Count > 0;
        // If nothing has changed, nothing is rebuilt, because the player's finger may be on it.
        if (items.SequenceEqual(shown)) return;
        shown = items;
        view.Tile.DestroyChildren();
        var lines = Math.Max(1, ending.Length);
        view.Tile.Get<FixedSize>()!.Height = lines * (Height + Gap) - Gap;
        var hasPicture = ending.Length > 0 && items.Count > ending.Length;
        foreach (var (i, item) in items.Index())
        {
            var isPicture = hasPicture && i == items.Count - 1;
            var button = view.Tile.Add<Button>(item.Title).OnClick(() => events.Enqueue(item.Clicked));
            if (isPicture) button.Size(Height, Height).At(Corner.TopRight);
            // The first tile leaves room for the picture.
            else button.Fill(0, i * (Height + Gap), hasPicture && i == 0 ? Height + Gap : 0, (lines - 1 - i) * (Height + Gap));
            Show(button, item, isPicture);
        }
    }

    void Show(Button button, HomeItem item, bool isPicture)
    {
        var face = button.Face = button.Object.Add<Image>("Face").Show(item.Panel ?? Panel).Fill().Object;
        if (item.Template != null) face.Add("Own tile").Fill().Attach(new TemplatePlace(assets)).Show(item.Template);
        var picture = face.AddPicture(item.Picture, 56);
        if (isPicture) button.Object.AddBadge().Show(item.Badge);
        else
        {
            picture.At(Corner.Left, 18);
            ShowWords(button, item);
        }
        if (item.Shines) face.Add<Shine>("Shine").Fill();
        button.WithFeedback().Interactable = item.IsEnabled;
    }

    static void ShowWords(Button button, HomeItem item)
    {
        var (face, title, note) = (button.Face!, 48f, 48f);
        if (item.EndTs > 0)
        {
            face.AddCountdown(item.EndText).At(Corner.Right, -44, item.EndTitle == "" ? 0 : -13)
                .Show(item.EndTs).Finished.AddListener(() =>
                {
                    button.Interactable = false;
                    face.Child("Shine")?.Hidden();
                });
            // Leaves room for the longest countdown.
            title = note = 170;
            if (item.EndTitle != "")
            {
                var end = face.AddText(item.EndTitle, Look.Note, Corner.Right);
                end.Size(Math.Min(MathF.Ceiling(end.PreferredWidth), 140), 18).At(Corner.Right, -48, 13);
                end.Fit = new(SingleLine: true, Shrinks: true);
                title = 58 + end.Object.Width;
            }
        }
        face.AddText(item.Title, Look.OnTab, Corner.Left).Fill(82, 14, title, 38).Fit = new(SingleLine: true, Shrinks: true);
        face.AddText(item.Note, Look.Note, Corner.Left).Fill(82, 42, note, 14).Fit = new(SingleLine: true, Shrinks: true);
        if (item.IsEnabled) face.AddArrow();
    }
}
