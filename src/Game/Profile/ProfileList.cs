namespace GinRummy.Game;

/// <summary>The player wants to change their name or picture.</summary>
sealed record ProfileCardClickAction : Action;

/// <summary>The player wants to see a thing on a profile at large.</summary>
sealed record ProfileItemClickAction(UserInventoryItem item) : Action;

/// <summary>The player wants to copy their id, to give it to somebody.</summary>
sealed record ProfilePlayerIdClickedAction : Action;

/// <summary>A player's profile as a long list, on the player's own page and on those of others.</summary>
sealed class ProfileList
{
    readonly GridView<ProfileCellModel> grid;

    /// <summary>What the player has chosen. It stays when the profile is loaded again.</summary>
    bool is30Days;

    public ProfileList(SceneObject parent, LocalizationService texts, InventoryService inventory, IAssetManager assets,
        IEventStreamDispatcher events)
    {
        grid = parent.AddGrid<ProfileCellModel>(1, Make, before: 16, after: 20);
        grid.PerLine = cell => cell.PerLine;

        Row<ProfileCellModel> Make(ProfileCellModel cell) => cell switch
        {
            ProfileCardCellModel => new ProfileCardCell(texts, events),
            ProfileEquippedItemCellModel => new ProfileEquippedItemCell(texts, inventory, assets, events),
            ProfileAlbumProgressItemCellModel => new ProfileAlbumCell(texts),
            ProfileHeaderToggleCellModel => new ProfileHeaderToggleCell(Show30Days),
            ProfileStatsCellModel { picture: null } => new ProfileStatsCell(),
            ProfileStatsCellModel => new ProfileLargeStatsCell(),
            ProfilePlayerIdCellModel => new ProfilePlayerIdCell(texts, events),
            ProfileAchievementCellModel => new ProfileAchievementCell(texts, inventory, assets, events),
            _ => new ProfileHeaderCell(texts),
        };
    }

    public SceneObject Object => grid.Object;

    public void ShowLoading() => grid.ShowLoading();
    public void ShowFailed(System.Action retry) => grid.ShowFailed(retry);

    public void Show(List<ProfileCellModel> cells)
    {
        foreach (var toggle in cells.OfType<ProfileHeaderToggleCellModel>()) toggle.is30Days = is30Days;
        foreach (var figure in cells.OfType<ProfileStatsCellModel>()) figure.is30Day = is30Days;
        grid.Show(cells, none: "profile.none");
    }

    /// <summary>Something about the player has changed.</summary>
    public void Update(Func<ProfileCardViewData, ProfileCardViewData> change)
    {
        foreach (var cell in grid.Items.OfType<ProfileCardCellModel>())
        {
            cell.card = change(cell.card);
            grid.Refresh(cell);
        }
    }

    void Show30Days(bool is30Days)
    {
        this.is30Days = is30Days;
        foreach (var figure in grid.Items.OfType<ProfileStatsCellModel>())
        {
            figure.is30Day = is30Days;
            grid.Refresh(figure);
        }
    }
}

sealed class ProfileHeaderCell(LocalizationService texts) : Row<ProfileCellModel, ProfileHeaderCellModel>
{
    Label text = null!;

    protected override void Created() => text = Object.AddText("", Look.Heading, Corner.Left).Fill(4, 0, 4, 0);

    protected override void Show(ProfileHeaderCellModel cell)
    {
        this.Size(Object.Width, cell.isSub ? 22 : 40);
        texts.SetLocaleData(LocaleDataKeys.ProfilePrizeKind, $"{cell.prizes}");
        text.Write(texts.Say(cell.header), cell.isSub ? Look.Body with { Colour = Look.Quiet } : Look.Heading);
    }
}

sealed class ProfileHeaderToggleCell(Action<bool> changed) : Row<ProfileCellModel, ProfileHeaderToggleCellModel>
{
    Tabs<bool> time = null!;

    protected override void Created()
    {
        this.Size(Object.Width, 44);
        Object.AddText("profile.stats.header", Look.Heading, Corner.Left).Fill(4, 0, 260, 0).Fit = new(SingleLine: true, Shrinks: true);
        time = Object.AddTabs<bool>().Size(240, 44).At(Corner.Right);
        time.Add("profile.stats.toggle.allTime", false);
        time.Add("profile.stats.toggle.day30", true);
        time.Selected.AddListener(is30Days =>
        {
            if (Item.is30Days == is30Days) return;
            Item.is30Days = is30Days;
            changed(is30Days);
        });
    }

    protected override void Show(ProfileHeaderToggleCellModel cell) => time.Select(cell.is30Days);
}

/// <summary>An important statistic: its picture, the number, and what it counts.</summary>
sealed class ProfileLargeStatsCell : Row<ProfileCellModel, ProfileStatsCellModel>
{
    Image picture = null!;
    Label value = null!, title = null!;

    public override bool Accepts(ProfileCellModel cell) => cell is ProfileStatsCellModel { picture: not null };

    protected override void Created()
    {
        this.Size(Object.Width, 124);
        Object.AddPanel().Fill();
        picture = Object.Add<Image>("Picture").Size(34, 34).At(Corner.Top, 0, -14);
        value = Object.AddText("", new(26, 800) { EqualDigits = true }).Along(Edge.Top, 32, 52, margin: 8);
        title = Object.AddText("", Look.Note).Along(Edge.Top, 20, 88, margin: 8);
        value.Fit = title.Fit = new(SingleLine: true, Shrinks: true);
    }

    protected override void Show(ProfileStatsCellModel cell)
    {
        picture.Show($"{cell.picture}|Star");
        title.Text = cell.name;
        value.Text = cell.value;
    }
}

sealed class ProfileStatsCell : Row<ProfileCellModel, ProfileStatsCellModel>
{
    Label value = null!, title = null!;

    public override bool Accepts(ProfileCellModel cell) => cell is ProfileStatsCellModel { picture: null };

    protected override void Created()
    {
        this.Size(Object.Width, 52);
        Object.Add<Image>("Panel").Show(Look.Field).Fill();
        title = Object.AddText("", Look.Note, Corner.Left);
        value = Object.AddText("", Look.Number, Corner.Right);
        value.Fit = title.Fit = new(SingleLine: true, Shrinks: true);
    }

    protected override void Show(ProfileStatsCellModel cell)
    {
        title.Text = cell.name;
        value.Text = cell.value;
        var width = Math.Min(value.PreferredWidth + 1, 110);
        value.Size(width, 40).At(Corner.Right, -14);
        title.Fill(14, 0, width + 22, 0);
    }
}

sealed class ProfilePlayerIdCell(LocalizationService texts, IEventStreamDispatcher events) : Row<ProfileCellModel, ProfilePlayerIdCellModel>
{
    Label number = null!;
    Image tick = null!;

    protected override void Created()
    {
        this.Size(Object.Width, 56);
        Object.Add<Image>("Panel").Show(Look.Field).Fill();
        Object.AddText("profile.stats.playerId", Look.Note, Corner.Left).Fill(14, 0, 200, 0);
        number = Object.AddText("", Look.Number, Corner.Right).Fill(120, 0, 68, 0);
        number.Fit = new(SingleLine: true, Shrinks: true);
        tick = Object.AddIconButton("Copy").Size(46, 44).At(Corner.Right, -6).OnClick(Copy).Face!.AddTick(32);
    }

    protected override void Show(ProfilePlayerIdCellModel cell)
    {
        texts.SetLocaleData(LocaleDataKeys.ProfilePlayerId, cell.playerId);
        number.Text = texts.Say("profile.stats.playerId.value");
        tick.StopTweens();
        tick.Object.Opacity = 0;
    }

    /// <summary>For a second, a tick takes the place of the sign.</summary>
    void Copy()
    {
        events.Enqueue(new ProfilePlayerIdClickedAction());
        tick.StopTweens();
        tick.Object.Opacity = 1;
        tick.FadeTo(0, 0.2f).After(1);
    }
}

/// <summary>A picture and a name on a panel. A tap shows the thing at large.</summary>
abstract class ProfileThingCell<T>(
    float height, LocalizationService texts, InventoryService inventory, IAssetManager assets, IEventStreamDispatcher events)
    : Row<ProfileCellModel, T> where T : ProfileCellModel
{
    Label name = null!;

    protected LocalizationService Texts => texts;
    protected ItemPicture Picture { get; private set; } = null!;
    protected abstract UserInventoryItem Thing { get; }

    /// <summary>The key of the text that names the thing here. If there is none, it is called what it is called everywhere.</summary>
    protected abstract string Title { get; }

    protected override void Created()
    {
        this.Size(Object.Width, height);
        var button = Object.Attach<Button>();
        var face = button.Face = Object.AddPanel("Face").Fill();
        button.WithFeedback().OnClick(() => events.Enqueue(new ProfileItemClickAction(Thing)));
        Picture = face.Add("Picture").Fill(10, 12, 10, 40).Attach(new ItemPicture(inventory, assets));
        name = face.AddText("", Look.UnderPicture with { LineHeight = 1.05f }).Along(Edge.Bottom, 34, 3, margin: 6);
        name.Fit = new(Shrinks: true);
    }

    protected override void Show(T cell)
    {
        texts.SetLocaleData(LocaleDataKeys.InventoryItemName, Thing.name);
        name.Text = texts.LocalizeString(Title) ?? texts.Say($"inventory.tile.name.{Thing.name}");
        Picture.Show(Thing);
    }
}

sealed class ProfileEquippedItemCell(
    LocalizationService texts, InventoryService inventory, IAssetManager assets, IEventStreamDispatcher events)
    : ProfileThingCell<ProfileEquippedItemCellModel>(176, texts, inventory, assets, events)
{
    protected override UserInventoryItem Thing => Item.item;

    protected override string Title =>
        Thing.type == InventoryItemType.IngameBackground ? "profile.igbg.icon.name" : "profile.cardback.icon.name";

    protected override void Show(ProfileEquippedItemCellModel cell)
    {
        Texts.SetLocaleData(LocaleDataKeys.ProfileEquippedItem, cell.item.name);
        base.Show(cell);
    }
}

sealed class ProfileAchievementCell(
    LocalizationService texts, InventoryService inventory, IAssetManager assets, IEventStreamDispatcher events)
    : ProfileThingCell<ProfileAchievementCellModel>(136, texts, inventory, assets, events)
{
    Label count = null!;

    protected override UserInventoryItem Thing => Item.item;
    protected override string Title => "profile.achievementItems.category.item";

    protected override void Created()
    {
        base.Created();
        count = Object.AddPill("");
        count.Object.Parent!.Size(40, 28).At(Corner.TopRight, 0, 6);
    }

    protected override void Show(ProfileAchievementCellModel cell)
    {
        Texts.SetLocaleData((LocaleDataKeys.ProfilePrizeKind, $"{cell.kind}"), (LocaleDataKeys.ProfilePrizeCount, cell.count));
        Picture.Wearer = cell.wearer;
        base.Show(cell);
        count.Text = Texts.Say("profile.achievementItems.category.item.count");
        count.Object.Parent!.Active = cell.count > 1;
    }
}

sealed class ProfileAlbumCell(LocalizationService texts) : Row<ProfileCellModel, ProfileAlbumProgressItemCellModel>
{
    Image picture = null!;
    Label name = null!;
    ProgressBar progress = null!;

    protected override void Created()
    {
        this.Size(Object.Width, 176);
        Object.AddPanel().Fill();
        picture = Object.Add<Image>("Picture").Fill(14, 14, 14, 62);
        progress = Object.AddProgressBar(Tone.Gold).Along(Edge.Bottom, 20, 38, margin: 14);
        name = Object.AddText("", Look.UnderPicture).Along(Edge.Bottom, 20, 10, margin: 8);
        name.Fit = new(SingleLine: true, Shrinks: true);
    }

    protected override void Show(ProfileAlbumProgressItemCellModel cell)
    {
        var album = cell.album;
        texts.SetLocaleData(
            (LocaleDataKeys.ProfileAlbum, album.name), (LocaleDataKeys.ProfileAlbumFound, album.itemsOwnedCount),
            (LocaleDataKeys.ProfileAlbumSize, album.itemsMaxCount));
        name.Text = texts.Say("profile.album.label");
        progress.Show(album.Tally, texts.Say(album.Tally.IsComplete ? "profile.album.complete.label" : "profile.album.progress.label"));
        picture.Show(album.image);
    }
}
