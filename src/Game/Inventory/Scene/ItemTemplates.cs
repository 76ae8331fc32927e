using SkiaSharp;

namespace GinRummy.Game;

/// <summary>What the tiles of the player's things are built on. The server's list of things names one for each.</summary>
static class ItemTemplates
{
    public static readonly (string Name, ViewTemplate Template)[] All =
    [
        // Cards lie on felt, and tabletops in a frame of wood.
        ("InventoryCardback", Shelf("#1A6650", "#0D4034")),
        ("InventoryBackground", Shelf("#573E2E", "#332319")),
        ("InventoryFrame", Shelf("#2C4075", "#1B294D")),
        ("InventoryBooster", Shelf("#3D2E7C", "#241B4E")),
        ("InventoryTicket", Shelf("#5E4A1E", "#382B10")),
        // For what was won against others.
        ("InventoryTrophy", Shelf("#8A3048", "#431529")),
    ];

    static ViewTemplate Shelf(string light, string dark)
    {
        var panel = Shapes.Panel(15, SKColor.Parse(light), SKColor.Parse(dark));
        return parent => parent.Add<Image>("Shelf").Show(panel).Along(Edge.Top, 118, 9, margin: 9).Object;
    }
}
