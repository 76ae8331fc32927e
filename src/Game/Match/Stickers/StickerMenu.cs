using System.Numerics;

namespace GinRummy.Game;

/// <summary>The player's stickers, one page for each tab. A tap on a tab or a swipe turns the page.</summary>
sealed class StickerMenu
{
    const float Tab = 56, Gap = 8, Head = 80, Foot = 12;

    readonly Button opener;
    readonly SceneObject panel;
    readonly ScrollView tabs;
    readonly GridView<Sticker> grid;
    readonly Animator animator;

    /// <summary>Behind the icon of each tab.</summary>
    readonly List<Image> lights = [];

    IReadOnlyList<StickerPage> pages = [];
    int shown = -1;
    bool isHeard;
    double openedAt;

    /// <param name="seat">The player's seat, beside which the menu opens.</param>
    public StickerMenu(SceneObject canvas, SceneObject seat)
    {
        opener = seat.AddIconButton("Chat").At(Corner.BottomLeft, 266, 6).OnClick(() => Open(true));
        UpdateOpener();

        var menu = canvas.Add("Sticker menu").Fill();
        // A tap outside the menu closes it, but not the second one of a double-click that has opened it.
        var outside = menu.Add<TouchBlocker>("Outside").Object;
        outside.Attach<WholeWindow>();
        outside.Attach<PointerCallbacks>().On(PointerEventKind.Click, touch =>
        {
            if (touch.PressTime - openedAt > Pointer.Reaction) Hide();
        });
        // It may cover the opponent's hand, but not the player's own, nor the piles unless there are many stickers.
        panel = menu.Add<Image>("Panel").Show(Look.Dialog).At(Corner.Top, 0, -84).Object;
        panel.Attach<TouchBlocker>();
        panel.Attach<SwipeReceiverComponent>().onSwipe.AddListener(way => Turn(shown + (way == SwipeDirection.Left ? 1 : -1)));
        tabs = panel.Add<ScrollView>("Tabs");
        tabs.Direction = Axis.Horizontal;
        tabs.Content.Attach(new Line { Direction = Axis.Horizontal, SizesAlong = false, Gap = Gap });
        panel.AddIconButton("Close").Size(44, 44).At(Corner.TopRight, -12, -18).OnClick(Hide);
        grid = panel.AddGrid(3, (Sticker _) => new Tile(onStickerSelected)).Fill(20, Head, 20, Foot);
        grid.PerLine = sticker => sticker.IsPicture ? 5 : 3;
        animator = menu.Attach(new Animator(MenuMachine));
        menu.Touchable = false;
    }

    public Signal<StickerData> onStickerSelected { get; } = new();

    /// <summary>Shows the page of the tab used last, or the first one.</summary>
    public void Fill(IReadOnlyList<StickerPage> pages, string? lastTab)
    {
        if (panel.IsLeft) return;
        this.pages = pages;
        shown = -1;
        tabs.Content.DestroyChildren();
        lights.Clear();
        if (Scrolls) tabs.Size(420, Tab).At(Corner.TopLeft, 20, -14);
        else tabs.Size(pages.Count * (Tab + Gap) - Gap, Tab).At(Corner.Top, 0, -14);
        foreach (var (i, page) in pages.Index())
        {
            var tab = tabs.Content.Add<Button>(page.tabId).Size(Tab, Tab).WithFeedback().OnClick(() => Show(i));
            lights.Add(tab.Object.Add<Image>("Light").Show(Look.TabLight).Fill().Hidden());
            page.icon(tab.Object.Add("Icon").Fill(9));
        }
        if (pages.Count > 0) Show(Math.Max(0, pages.ToList().FindIndex(page => page.tabId == lastTab)));
        UpdateOpener();
    }

    /// <summary>Up to six tabs are in the middle. More take all the room beside the cross, and can be scrolled.</summary>
    bool Scrolls => pages.Count > 6;

    /// <summary>Lets the player talk. Before the cards are dealt, there may be nobody who hears it.</summary>
    public void Allow()
    {
        isHeard = true;
        UpdateOpener();
    }

    /// <summary>Ends the talk: once the match is over, nobody hears it any more.</summary>
    public void End()
    {
        isHeard = false;
        UpdateOpener();
        Hide();
    }

    void UpdateOpener()
    {
        opener.Interactable = isHeard && pages.Count > 0;
        // Its picture is white, and has no colours to lose.
        opener.Face!.Opacity = opener.Interactable ? 1 : 0.4f;
    }

    public bool IsOpen => panel.Parent!.Touchable;

    public void Hide() => Open(false);

    void Open(bool isOpen)
    {
        if (isOpen) openedAt = panel.Stage.RealTime;
        panel.Parent!.Touchable = isOpen;
        animator.SetBool("isActive", isOpen);
    }

    void Show(int page)
    {
        if (page == shown) return;
        if (shown >= 0) lights[shown].Hidden();
        shown = page;
        lights[page].Hidden(false);
        if (Scrolls) tabs.GlideTo(page * (Tab + Gap) - (tabs.ViewLength - Tab) / 2, 0.2f).Forget();
        grid.SetItems(pages[page].stickers);
        panel.Size(500, Head + Math.Min(grid.Lines.Items.Count, 4) * (Tile.Height + grid.Gap) - grid.Gap + Foot);
    }

    /// <summary>The stickers slide out on one side, and the next ones come in from the other.</summary>
    void Turn(int page)
    {
        if (page < 0 || page >= pages.Count) return;
        var way = page > shown ? -1 : 1;
        panel.PlaySound("swipe");
        grid.FadeTo(0, 0.12f);
        Slide(way * 120, Easing.InCubic).Then(() =>
        {
            Show(page);
            Move(-way * 120);
            grid.FadeTo(1, 0.12f);
            Slide(0, Easing.OutCubic);
        });

        Tween Slide(float x, Func<float, float> easing) => panel.Stage.Tweens.Value(grid.Object.Shift.X, x, 0.14f, Move, grid).Ease(easing);
        void Move(float x) => grid.Object.Shift = new(x, 0);
    }

    static readonly Machine MenuMachine = new Machine()
        .State("Close", new Clip(0.18f).Fade(0).Move("Panel", 0, -60)).Go("Open", "isActive")
        .State("Open", new Clip(0.24f).Fade(1).Move("Panel", 0, 0)).Go("Close", "!isActive");

    sealed class Tile(Signal<StickerData> selected) : Row<Sticker>
    {
        public const float Height = 76;

        SceneObject art = null!;

        protected override void Created()
        {
            Object.Height = Height;
            Object.Attach<Button>().WithFeedback().OnClick(() => selected.Invoke(Item.data));
            Object.Attach<GroundLight>();
            art = Object.Add("Art").Size(Height, Height);
        }

        protected override void Show(Sticker sticker) => sticker.art(art);
        protected override void Leave() => art.DestroyChildren();
    }
}

/// <summary>Makes stickers float up beside a player, several at a time if need be.</summary>
/// <param name="seat">Where they come from.</param>
/// <param name="place">Where they can be read, as seen from there.</param>
sealed class StickerDisplay(SceneObject canvas, SeatView seat, Vector2 place)
{
    public void Show(Sticker sticker)
    {
        if (canvas.IsLeft) return;
        var floater = canvas.Add("Floating sticker").Size(104, 104);
        floater.Touchable = false;
        sticker.art(floater);
        floater.WorldPosition = seat.avatar.Object.WorldPosition;
        floater.Scale = new(0.3f);
        canvas.PlaySound("notice", 0.5f);
        floater.ScaleTo(1, 0.35f).Ease(Easing.OutBack);
        floater.MoveTo(floater.WorldPosition + place, 0.35f);
        floater.TurnTo(-8, 0.2f).After(0.4f).Ease(Easing.InOutSine);
        floater.TurnTo(8, 0.3f).After(0.6f).Ease(Easing.InOutSine);
        floater.TurnTo(0, 0.2f).After(0.9f).Ease(Easing.InOutSine);
        floater.FadeTo(0, 0.3f).After(2).Then(floater.Destroy);
    }
}
