using System.Text.RegularExpressions;
using SkiaSharp;

namespace GinRummy.Game;

/// <summary>A table without cards: its felt, its rail, and what is printed around the piles.</summary>
sealed class TableTop
{
    readonly SceneObject ground, title;
    readonly Image ring;
    Room room = Room.Of(1);

    public TableTop(SceneObject canvas)
    {
        ground = canvas.Add("Ground").Fill();
        Print = canvas.Add("Print").Size(480, 344);
        ring = Print.Add<Image>("Ring").Fill();
        title = Print.Add("Title").Fill();
        Furnish(room);
    }

    /// <summary>What is printed on the felt: the ring, and at its top the title.</summary>
    public SceneObject Print { get; }

    /// <param name="name">The table's name; empty if it has none.</param>
    /// <param name="sign">A picture above the name, in place of the room's own.</param>
    public void Furnish(Room room, string name = "", string? sign = null)
    {
        this.room = room;
        ground.DestroyChildren();
        ground.AddBackdrop(room.Table);
        ring.Show(room.Ring);
        title.DestroyChildren();
        if (name != "") title.Add<Image>(name).Show(Letters(name, SKColor.Parse(room.Ink))).Size(240, 48).At(0, 129);
        var top = title.Add<Image>("Sign").Size(40, 40).At(0, 169);
        top.Show(sign ?? room.Sign);
    }

    /// <summary>At the end of a round, a word and then melds may lie where the name is printed.</summary>
    public void ShowTitle(bool isShown) => title.FadeTo(isShown ? 1 : 0, 0.3f);

    /// <summary>
    /// Lays something else on the table, which covers neither the rail nor what is printed. It fades in if it has to be loaded first.
    /// </summary>
    /// <param name="coming">Null: it can't be loaded, and the table stays as it is.</param>
    public async Task Cover(Task<ViewTemplate?> coming)
    {
        var isLate = !coming.IsCompleted;
        if (await coming is not { } template || ground.IsDestroyed) return;
        var felt = ground.Children.ToArray();
        var cloth = template(ground);
        if (room.Rail is { } rail) AddRail(rail);
        if (isLate)
        {
            cloth.Opacity = 0;
            await cloth.FadeTo(1, 0.3f);
        }
        Array.ForEach(felt, picture => picture.Destroy());
    }

    void AddRail(Rail rail)
    {
        var window = ground.Add("Rail").Attach<WholeWindow>().Object;
        foreach (var edge in new[] { Edge.Top, Edge.Bottom }) window.Add<Image>($"{edge}").Show(rail.Along(edge)).Along(edge, Rail.End);
        foreach (var edge in new[] { Edge.Left, Edge.Right })
            window.Add<Image>($"{edge}").Show(rail.Along(edge)).Along(edge, Rail.Side, margin: Rail.End);
    }

    /// <summary>Words that follow the ring. Capitals are easier to read with a little space between them.</summary>
    static Picture Letters(string text, SKColor ink)
    {
        const string HairSpace = "\u200A";
        var words = new TextLayout();
        words.Set(Regex.Replace(text.ToUpperInvariant().Replace(" ", "  "), @"(?<=[\p{Lu} ])(?=[\p{Lu} ])", HairSpace),
            new(15, 700) { Colour = ink });
        return Picture.Paint(240, 48, canvas =>
        {
            using var ellipse = new SKPathBuilder();
            ellipse.AddArc(SKRect.Create(-90, 20, 420, 284), 242, 56);
            using var line = ellipse.Detach();
            words.DrawAlong(line, canvas);
        });
    }
}

/// <summary>
/// Lays the table of a match. The search does so too: it ends with the picture that the match begins with, and what the player has chosen
/// for the table has been loaded by then.
/// </summary>
sealed class FurnishTableCommand(
    TableTop table, TablesService tables, InventoryService inventory, StyleService styles, IAssetManager assets, LocalizationService texts)
    : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        var match = state.match;
        var division = match.table?.leagueEventTable == true ? styles.GetLeagueTableBadge(state.league?.divisionId) : null;
        table.Furnish(Room.Of(tables.GetTier(match)), match.Place is { } place ? texts.Say(place) : "", division);
        if (inventory.GetActiveItem(InventoryItemType.IngameBackground) is { } chosen) table.Cover(Load(chosen)).Forget();
    }

    /// <summary>A tabletop's address leads to a picture or to a template, which this version of the game may not have.</summary>
    async Task<ViewTemplate?> Load(UserInventoryItem chosen)
    {
        var url = chosen.clientConfig.GetValueOrDefault(ItemProperties.Url);
        var picture = await assets.Find<Picture>(url);
        if (picture == null && await assets.Find<ViewTemplate>(url) is { } template) return template;
        picture ??= await assets.Find<Picture>(chosen.clientConfig.GetValueOrDefault(ItemProperties.HighResUrl));
        return picture == null ? null : place =>
        {
            var cloth = place.AddBackdrop(picture);
            cloth.Covers = true;
            return cloth.Object;
        };
    }
}
