namespace GinRummy.Game;

sealed class InventoryView
{
    const float Width = 500, TabsHeight = 64, Top = 12;

    readonly SceneObject canvas, head;
    readonly GridView<InventoryCell> grid;
    readonly Tabs<string> tabs;
    readonly Image shade;
    readonly Dictionary<string, Badge> news = [];
    readonly InventoryContent things;
    readonly LocalizationService texts;
    List<InventoryTabContent> content = [];

    public InventoryView(
        SceneObject canvas, InventoryContent things, InventoryService inventory, LocalizationService texts, IAssetManager assets,
        IPopupService popups, IEventStreamDispatcher events)
    {
        (this.canvas, this.things, this.texts) = (canvas, things, texts);
        canvas.AddBackdrop(Look.Night);
        Room = canvas.Add("Room").Fill(0, TopMenuBarView.Height, 0, BottomNavigationView.Height);
        grid = Room.AddGrid<InventoryCell>(3, cell => cell switch
        {
            LookCell => new LookRow(inventory),
            TabsCell => new TabsRow(TabsHeight),
            CategoryCell => new CategoryRow(texts),
            _ => new ItemTile(inventory, texts, assets, events),
        }, ItemTile.Height, before: Top, after: 24).Fill();
        // As wide as the shop's shelves, however wide the window is.
        (grid.Object.AnchorMin, grid.Object.AnchorMax) = (new(0.5f, 0), new(0.5f, 1));
        grid.Object.SizeDelta = new(Width, 0);
        grid.PerLine = cell => cell is ItemCell ? 3 : 1;
        grid.Lines.Swiped.AddListener(way => Turn(way));
        grid.Lines.Scrolled.AddListener(PlaceTabs);

        head = Room.Add("Head").Along(Edge.Top, TabsHeight);
        shade = head.Add<Image>("Shade").Show(Look.Bar).Fill(-Look.Overhang, 0, -Look.Overhang, 0);
        var line = head.Add("Line").Size(Width, 48);
        tabs = line.AddTabs<string>().Fill(0, 0, 60, 0);
        line.AddIconButton("Info").Size(48, 48).At(Corner.Right).OnClick(() => popups.Show(PopupNames.InventoryInfo));
        tabs.Toggles.onToggleClick.AddListener(name => TurnTo(name));
    }

    /// <summary>What lies between the bars.</summary>
    public SceneObject Room { get; }

    public bool IsLeft => canvas.IsLeft;

    string shown { get => things.OpenTab; set => things.OpenTab = value; }

    /// <summary>Shows what there is. The tab that the player is looking at stays open. The first one to open is one with new things.</summary>
    public void Show(List<InventoryTabContent> all)
    {
        var isSame = content.Select(tab => tab.name).SequenceEqual(all.Select(tab => tab.name));
        content = all;
        if (!isSame)
        {
            tabs.Clear();
            foreach (var (name, _) in all)
            {
                texts.SetLocaleData(LocaleDataKeys.InventoryTab, name);
                news[name] = tabs.Add(texts.Say("inventory.tab.label"), name).Object.AddBadge().At(Corner.TopRight, -4, 6);
            }
            // One tab is no choice.
            tabs.Hidden(all.Count < 2);
            if (!all.Exists(tab => tab.name == shown)) shown = (all.Find(tab => NewOf(tab).Any()) ?? all[0]).name;
            tabs.Select(shown);
        }
        Fill();
        CountNews();
    }

    /// <summary>Shows on each tab how many new things it has.</summary>
    void CountNews()
    {
        foreach (var tab in content) news[tab.name].Show(NewOf(tab).Count());
    }

    static IEnumerable<ItemCell> NewOf(InventoryTabContent tab) => tab.cells.OfType<ItemCell>().Where(cell => cell.item.IsNew());

    void Fill()
    {
        var cells = content.Find(tab => tab.name == shown)?.cells ?? [];
        grid.Show(cells.Count == 0 ? [] : cells.Prepend(new TabsCell()).Prepend(new LookCell()), none: "inventory.empty", "Icon_inventory");
        PlaceTabs();
    }

    /// <summary>Places the tabs: they scroll with the list until they reach the top, and then stay there.</summary>
    void PlaceTabs()
    {
        var lines = grid.Lines;
        var place = lines.Items.Count == 0 ? 0 : Top + LookRow.Height + grid.Gap - (float)lines.Offset;
        head.Along(Edge.Top, TabsHeight, Math.Max(0, place));
        shade.Hidden(place > 0 || lines.Items.Count == 0);
    }

    void Turn(int way)
    {
        var next = content.FindIndex(tab => tab.name == shown) - way;
        if (next >= 0 && next < content.Count) TurnTo(content[next].name);
    }

    /// <summary>Brings another tab in from its side. The list stays scrolled as far as it was, if the new tab is long enough.</summary>
    void TurnTo(string name)
    {
        if (name == shown) return;
        var side = Math.Sign(content.FindIndex(tab => tab.name == name) - content.FindIndex(tab => tab.name == shown));
        shown = name;
        tabs.Select(name);
        var offset = Math.Min(grid.Lines.Offset, Top + LookRow.Height + grid.Gap);
        grid.Lines.Stop();
        Fill();
        grid.Lines.Offset = offset;
        canvas.PlaySound("swipe");
        foreach (var line in grid.Lines.Rows.Where(line => line.Item.Cells[0] is not (LookCell or TabsCell)))
            line.SlideIn(from: side * 120);
    }

    /// <summary>Scrolls a category up to just below the tabs. If it isn't there, the player stays where they are.</summary>
    public void ScrollTo(string category)
    {
        if (content.FindLast(tab => tab.cells.OfType<CategoryCell>().Any(cell => cell.category == category)) is not { } tab) return;
        if (tab.name != shown)
        {
            shown = tab.name;
            tabs.Select(shown);
            Fill();
        }
        var line = grid.LineOf(tab.cells.OfType<CategoryCell>().First(cell => cell.category == category));
        grid.Lines.JumpTo(line, TabsHeight / Math.Max(TabsHeight, grid.Lines.ViewLength));
    }

    /// <summary>Scrolls the first new thing into sight, if there is one. Once the player leaves, nothing counts as new any more.</summary>
    public void ScrollToNews()
    {
        if (NewOf(content.Find(tab => tab.name == shown)!).FirstOrDefault() is { } cell)
            grid.Lines.JumpTo(grid.LineOf(cell), ofView: 0.8f, ofRow: 1);
    }

    /// <summary>
    /// Scrolls through the whole list once, so that players who are here for the first time see how much there is. A touch ends it.
    /// </summary>
    public Task ShowAround()
    {
        grid.Lines.JumpTo(grid.Lines.Items.Count - 1);
        return grid.Lines.GlideTo(0, 3, Top / grid.Lines.ViewLength);
    }

    /// <summary>Updates all tiles, after other things have been put into use or have been seen.</summary>
    public void Refresh()
    {
        if (canvas.IsLeft) return;
        foreach (var line in grid.Lines.Rows) line.ShowAgain();
        CountNews();
    }

    public void Tell(string text) => canvas.Tell(text);
}
