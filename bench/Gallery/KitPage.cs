namespace GinRummy.Gallery;

/// <summary>The widgets that the game's screens are made of, all in use.</summary>
static class KitPage
{
    public static void Build(SceneObject page)
    {
        page.WithServices();
        SceneObject? shown = null;
        var tabs = page.AddTabs<Action<SceneObject>>().Along(Edge.Top, 48, 20, margin: 20);
        tabs.Add("Controls", Controls);
        tabs.Add("Lists", Lists);
        tabs.Add("Living", LivingListsPage.Build);
        tabs.Add("Players", PlayersPage.Build);
        tabs.Add("Offers", OffersPage.Build);
        tabs.Add("Popups", Popups);
        tabs.Selected.AddListener(build =>
        {
            shown?.Destroy();
            build(shown = page.Add("Shown").Fill(0, 80, 0, 0));
        });
        tabs.Select(Controls);
    }

    static void Controls(SceneObject page)
    {
        var chips = page.AddCounter("ChipsSingle").At(Corner.TopLeft, 20, -6).Show(12_500);
        chips.WithPlus(() => chips.CountTo(1_012_500));
        page.AddCounter("GemsSingle").At(Corner.TopLeft, 182, -6).Show(120);
        page.AddSpinner().At(Corner.TopRight, -150, -1);
        page.AddIconButton("Inbox").At(Corner.TopRight, -84, 0).Object.AddBadge().Show(3);
        var help = page.AddIconButton("Help").At(Corner.TopRight, -20, 0);
        help.OnClick(() => help.Explain("A hint says in a sentence what something is good for. A tap anywhere ends it."));

        var column = page.AddScroll().Fill(20, 64, 20, 0).Content;
        var bar = column.AddRow("Progress").AddProgressBar().Size(250, 22).At(Corner.Right, -16).ShowPercentage().SetProgress(0.4f);
        var volume = column.AddRow("Music").AddSlider().Size(250, 34).At(Corner.Right, -16);
        volume.Released.AddListener(value => bar.GlideTo(value, 0.4f));
        volume.Value = 0.4f;
        var language = column.AddRow("Language")
            .AddDropdown("English", "Deutsch", "Español", "Français", "Italiano", "Polski", "Português", "Svenska", "Türkçe");
        language.Size(250, 44).At(Corner.Right, -16);
        column.AddRow("Sound effects").AddSwitch().At(Corner.Right, -16).SetActive(true);
        column.AddRow("Meld protection").AddSwitch().At(Corner.Right, -16);
        var foldout = column.AddFoldout("More settings");
        foldout.Content.AddRow("Left-handed").AddSwitch().At(Corner.Right, -16);
        foldout.AddItem(new("Forget everything"));
        var tiles = column.Add("Tiles");
        tiles.Attach<FixedSize>().Height = 132;
        tiles.AddTile("Missions", "Missions", "2 of 3 done").At(Corner.Left).Object.AddBadge().Show("!");
        tiles.AddTile("IconTrophySmall", "League", "Rank 6");
        var gift = tiles.AddTile("Gift", "Daily gift", "Ready").At(Corner.Right);
        gift.Button.OnClick(async () =>
        {
            await gift.Fly(chips.Icon, "ChipsSingle", sound: "chip");
            await chips.CountTo(25_000);
        });
    }

    static void Lists(SceneObject page)
    {
        var offers = page.AddCarousel<string>(_ => new OfferPage()).Along(Edge.Top, 208, 0, margin: 20);
        offers.rotationTime = 4;
        offers.SetItems(["Reward_Chips", "Reward_Gems", "Reward_Boosters", "Reward_Cards"]);
        offers.StartAutoRotation();

        var grid = page.Add("Pack").Along(Edge.Top, 136, 220, margin: 20)
            .Attach(new Grid { Cell = new(64, 64), Gap = new(8, 8), Columns = 5, Alignment = Corner.Top });
        for (var i = 0; i < 8; i++) grid.Object.AddPanel().AddPicture($"RewardTier0{i % 6}_Medium", 46);
        var place = page.AddTabs<Corner>().Along(Edge.Top, 44, 364, margin: 20);
        foreach (var corner in new[] { Corner.Left, Corner.Center, Corner.Right }) place.Add($"{corner}", corner);
        place.Selected.AddListener(corner => grid.LastRow = corner);
        place.Select(Corner.Center);

        var album = page.AddGrid<string>(4, name => name.StartsWith('#') ? new Heading() : new Face()).Fill(20, 420, 20, 0);
        album.PerLine = name => name.StartsWith('#') ? 1 : 4;
        album.SetItems(Enumerable.Range(1, 200).SelectMany(album => Enumerable.Range(0, 7 + album % 3)
            .Select(i => i == 0 ? $"# Album {album}" : $"Avatar_{(album % 2 == 0 ? "male" : "female")}_{i:00}")));
    }

    static void Popups(SceneObject page)
    {
        page.AddButton("Question").Size(150, 56).At(Corner.Top, -162, -20).OnClick(() => Open(page, "Leave the table?",
            "Your opponent wins this game, and the <sprite=0>\u00A0500 that you have put in.",
            panel => panel.AddChoice("Stay", "Leave", ButtonKind.Alert)));
        page.AddButton("Purchase", ButtonKind.Gold).Size(150, 56).At(Corner.Top, 0, -20).OnClick(() => Open(page, "A chest full of chips",
            "Enough for a long evening.", panel =>
            {
                panel.AddPicture("Reward_Chips", 150);
                panel.AddProgressBar(Tone.Gold).SetProgress(0.7f).SetLabel("7 / 10");
                var buy = panel.AddButton("Buy for 4.99", ButtonKind.Gold);
                buy.OnClick(() => buy.SetBusy().After(2, () => buy.SetBusy(false)));
                panel.AddButton("Show me something else", ButtonKind.Quiet);
            }));
        page.AddButton("Long text", ButtonKind.Quiet).Size(150, 56).At(Corner.Top, 162, -20).OnClick(
            () => Open(page, "Every rule of this table and some more",
            string.Concat(Enumerable.Repeat("Whoever knocks with no more deadwood than the opponent wins the difference. ", 26)),
            panel => panel.AddButton("Understood")));
        page.AddButton("Header", ButtonKind.Gem).Size(150, 56).At(Corner.Top, 0, -480).OnClick(() =>
        {
            var screen = page.Stage.Ground.Canvas.Add("Screen").Fill().WithServices();
            screen.AddBackdrop(Look.Night);
            screen.AddHeader("Collections").OnClick(screen.Destroy);
        });
        var prizes = new[] { ("ChipsSingle", "12,500"), ("GemsSingle", "120"), ("XpSingle", "40"), ("IconCardbackRandom", "1"),
            ("RewardTier04_Medium", "2") };
        for (var i = 0; i < prizes.Length; i++) page.AddPrize(prizes[i].Item1, prizes[i].Item2).At(Corner.Top, (i - 2) * 100, -360);
        page.AddField("Your name", 16).At(Corner.Top, 0, -130);
        page.AddPill("<sprite=16> 2:59:10").Object.Parent!.At(Corner.Top, 0, -200);
        for (var i = 0; i < 5; i++)
        {
            var avatar = page.AddAvatar(44 + 12 * i);
            avatar.Object.At(Corner.Top, (i - 2) * 96, -250);
            avatar.avatarImage.Show($"Avatar_male_0{i + 1}");
            avatar.avatarFrameImage.Show("AvatarFrame_Default");
            avatar.ShowLevel(i * i * 7 + 1);
        }
    }

    static void Open(SceneObject page, string title, string text, Action<SceneObject> addRest)
    {
        var popup = page.Stage.Ground.Canvas.Add("Popup").Fill();
        var panel = popup.AddDialog();
        panel.AddTitle(title);
        panel.AddBody(text);
        addRest(panel);
        panel.AddCloseButton().OnClick(popup.Destroy);
    }

    sealed class OfferPage : Row<string>
    {
        Image picture = null!;
        Label title = null!;

        protected override void Created()
        {
            var panel = Object.Add<Image>("Panel").Show(Look.Offer).Fill(2, 2, 2, 10).Object;
            picture = panel.Add<Image>("Picture").Size(140, 140).At(Corner.Left, 30);
            title = panel.AddText("", Look.Heading, Corner.Left).Fill(196, 0, 20, 40);
            panel.AddButton("4.99", ButtonKind.Gold).Size(130, 48).At(Corner.BottomLeft, 196, 26);
        }

        protected override void Show(string name)
        {
            picture.Show(name);
            title.Text = "A lot of " + name["Reward_".Length..].ToLowerInvariant();
        }
    }

    sealed class Heading : Row<string>
    {
        Label label = null!;

        public override bool Accepts(string item) => item.StartsWith('#');
        protected override void Created() => label = Object.Size(0, 30).AddText("", Look.OnTab, Corner.Left).Fill(4, 0, 0, 0);
        protected override void Show(string item) => label.Text = item[2..];
    }

    sealed class Face : Row<string>
    {
        Image image = null!;

        public override bool Accepts(string item) => !item.StartsWith('#');

        protected override void Created()
        {
            Object.Size(0, 112);
            image = Object.AddPanel().Fill().Add<Image>("Face").Size(84, 84);
        }

        protected override void Show(string item) => image.Show(item);
    }
}
