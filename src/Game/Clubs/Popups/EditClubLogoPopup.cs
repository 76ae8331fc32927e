namespace GinRummy.Game;

/// <summary>Puts an emblem together from a shape, a symbol and a colour.</summary>
sealed class EditClubLogoPopup : PopupScreen<EditClubLogoView>
{
    protected override void Map(DispatcherConfig config) => config
        .Add<OpenPopupAction, EditClubLogoReducer, ShowEditedLogoCommand>()
        .Add<ClubEditLogoTabClickAction, EditClubLogoReducer, ShowEditedLogoCommand>()
        .Add<ClubBackgroundSelectClickAction, EditClubLogoReducer, ShowEditedLogoCommand>()
        .Add<ColorSelectClickAction, EditClubLogoReducer, ShowEditedLogoCommand>()
        .Add<ClubEditLogoRandomizeClickAction, EditClubLogoReducer, ShowEditedLogoCommand>()
        .Add<ClubEditLogoConfirmClickAction, EditClubLogoReducer, ClosePopupCommand>()
        .AddCommand<BackButtonAction, ClosePopupCommand>();
}

partial class PopupNames { public const string EditClubLogo = "Popup_EditClubLogo"; }

static class ClubsLogoTab
{
    public const string Background = "background", Icon = "icon";
}

sealed record ClubEditLogoTabClickAction(string tab) : Action;

/// <summary>The player has chosen a background or an icon, depending on the open tab.</summary>
sealed record ClubBackgroundSelectClickAction(string logoId) : Action;

sealed record ColorSelectClickAction(string colorId) : Action;

sealed record ClubEditLogoRandomizeClickAction : Action;

sealed record ClubEditLogoConfirmClickAction : Action;

partial struct ClubsSceneData
{
    /// <summary>The emblem that the player is putting together, until they confirm it.</summary>
    public ClubsEmblemDTO? editedEmblem;

    /// <summary>See <see cref="ClubsLogoTab"/>.</summary>
    public string? logoTab;
}

/// <summary>Applies the player's choice, and keeps to a colour in which both parts of the emblem exist.</summary>
sealed class EditClubLogoReducer(ClubsService clubs) : IReducer<Action>
{
    public AppState Reduce(AppState state, Action action)
    {
        ref var data = ref state.clubsSceneData;
        var emblem = data.editedEmblem ?? new();
        switch (action)
        {
            case OpenPopupAction: (emblem, data.logoTab) = (data.emblem ?? clubs.logoConfig.Randomize(), ClubsLogoTab.Background); break;
            case ClubEditLogoTabClickAction click: data.logoTab = click.tab; break;
            case ClubBackgroundSelectClickAction click:
                emblem = data.logoTab == ClubsLogoTab.Icon ? emblem with { symbol = click.logoId } : emblem with { shape = click.logoId };
                break;
            case ColorSelectClickAction click: emblem = emblem with { color = click.colorId }; break;
            case ClubEditLogoRandomizeClickAction: emblem = clubs.logoConfig.Randomize(); break;
            case ClubEditLogoConfirmClickAction: data.emblem = emblem; break;
        }
        var colours = clubs.logoConfig.ColoursOf(emblem);
        if (colours.Length > 0 && !colours.Contains(emblem.color)) emblem = emblem with { color = colours[0] };
        data.editedEmblem = emblem;
        return state;
    }
}

sealed class ShowEditedLogoCommand(EditClubLogoView view) : ICommand<Action>
{
    public void Execute(AppState state, Action action) => view.Show(state.clubsSceneData.editedEmblem!, state.clubsSceneData.logoTab!);
}

partial record ClubClientConfigLogoDTO
{
    /// <summary>The colours in which both parts of an emblem exist. The first one suits its shape best.</summary>
    public string[] ColoursOf(ClubsEmblemDTO emblem) =>
        [.. (Find(backgrounds, emblem.shape)?.colorRefs ?? []).Intersect(Find(icons, emblem.symbol)?.colorRefs ?? [])];

    static ClubClientConfigLogoImageDTO? Find(ClubClientConfigLogoImageDTO[] images, string? name) =>
        Array.Find(images, image => image.name == name);
}

sealed class EditClubLogoView
{
    const float Cell = 96;

    readonly ClubClientConfigLogoDTO logo;
    readonly ClubEmblem preview;
    readonly Tabs<string> tabs;
    readonly GridView<ClubClientConfigLogoImageDTO> grid;
    readonly SceneObject swatches;
    readonly IEventStreamDispatcher events;

    public EditClubLogoView(SceneObject canvas, Popup popup, ClubsService clubs, IAssetManager assets, IEventStreamDispatcher events)
    {
        (logo, this.events) = (clubs.logoConfig, events);
        var panel = canvas.AddDialog(500);
        panel.AddTitle("clubs.editLogo.title");
        var head = panel.AddPlace(148);
        preview = head.AddClubEmblem(148);
        head.AddIconButton("Dice").At(Corner.Right, -8, 0).OnClick(() => events.Enqueue(new ClubEditLogoRandomizeClickAction()));
        tabs = panel.AddPlace(48).AddTabs<string>().Fill();
        tabs.Add("clubs.editLogo.background", ClubsLogoTab.Background);
        tabs.Add("clubs.editLogo.icon", ClubsLogoTab.Icon);
        tabs.Toggles.onToggleClick.AddListener(tab => events.Enqueue(new ClubEditLogoTabClickAction(tab)));
        grid = panel.AddPlace(3 * Cell + 44).AddGrid<ClubClientConfigLogoImageDTO>(4, _ => new LogoCell(this, assets)).Fill();
        grid.Gap = 12;
        swatches = panel.AddCells(44, 44, 8);
        panel.AddButton("clubs.editLogo.confirm").OnClick(() => events.Enqueue(new ClubEditLogoConfirmClickAction()));
        panel.AddCloseButton().OnClick(popup.Close);
    }

    ClubsEmblemDTO Emblem { get; set; } = new();

    public void Show(ClubsEmblemDTO emblem, string tab)
    {
        Emblem = emblem;
        preview.Show(emblem, keepsOld: true);
        tabs.Select(tab);
        var items = tab == ClubsLogoTab.Icon ? logo.icons : logo.backgrounds;
        if (grid.Items.SequenceEqual(items))
            foreach (var item in items) grid.Refresh(item);
        else
        {
            grid.SetItems(items);
            grid.Lines.JumpTo(grid.LineOf(Array.Find(items, IsChosen) ?? items[0]), 0.5f, 0.5f);
        }

        swatches.DestroyChildren();
        var colours = logo.ColoursOf(emblem);
        foreach (var colour in logo.colors.Where(colour => colours.Contains(colour.name)))
        {
            var swatch = swatches.Add<Button>(colour.name)
                .OnClick(() => events.Enqueue(new ColorSelectClickAction(colour.name))).WithFeedback();
            var (r, g, b) = colour.color;
            var isChosen = colour.name == emblem.color;
            var face = swatch.Object.Add<Image>("Colour").Show(ClubLook.Swatch).Size(isChosen ? 40 : 32, isChosen ? 40 : 32);
            face.Tint = new((byte)(r * 255), (byte)(g * 255), (byte)(b * 255));
            if (isChosen) swatch.Object.AddPicture("Check", 20);
        }
    }

    bool IsChosen(ClubClientConfigLogoImageDTO item) => item.name == (logo.icons.Contains(item) ? Emblem.symbol : Emblem.shape);

    /// <summary>A part of the emblem, in its colour if there is such a picture.</summary>
    sealed class LogoCell(EditClubLogoView view, IAssetManager assets) : Row<ClubClientConfigLogoImageDTO>
    {
        Image panel = null!, picture = null!;
        ClubClientConfigLogoImageDTO? shown;

        protected override void Created()
        {
            this.Size(Object.Width, Cell);
            var button =
                Object.Attach<Button>().WithFeedback().OnClick(() => view.events.Enqueue(new ClubBackgroundSelectClickAction(Item.name)));
            button.Face = Object.Add("Face").Fill();
            panel = button.Face.Add<Image>("Panel").Fill();
            picture = button.Face.Add<Image>("Picture").Fill(9);
        }

        protected override void Show(ClubClientConfigLogoImageDTO item)
        {
            panel.Show(view.IsChosen(item) ? ClubLook.Chosen : Look.Field);
            // The symbols' pictures are as small as they appear on a shape, so they are enlarged here.
            picture.Object.Scale = new(view.logo.icons.Contains(item) ? 1.5f : 1);
            if (item != shown) picture.Picture = null;
            shown = item;
            Load(item).Forget();
        }

        async Task Load(ClubClientConfigLogoImageDTO item)
        {
            picture.Grey = 0;
            try { await picture.Show(assets.Get<Picture>($"{item.urlBase}_{view.Emblem.color}.png")); }
            catch (Exception error)
            {
                Log.Warn($"{item.name} can't be shown in {view.Emblem.color}: {error.Message}");
                picture.Grey = 1;
                await picture.Show(assets.Get<Picture>(item.displayImage ?? ""));
            }
        }
    }
}
