using System.Numerics;
using SkiaSharp;

namespace GinRummy.Game;

/// <summary>A table in the list, with its prize and entry fee. The whole tile is one button.</summary>
sealed class TableTile(TablesView view, LocalizationService texts, CollectionsStyleService styles, IAssetManager assets) : Row<TableStake>
{
    public const float Width = 500, Height = 160;

    static readonly TextStyle
        OnFelt = new(22, 700) { Shadow = new(0, 0, 0, 70) },
        Prize = new(26, 800) { Colour = Look.Gold, EqualDigits = true, Shadow = new(0, 0, 0, 80) },
        Quiet = new(15, 600) { Colour = new(255, 255, 255, 190), LineHeight = 1.3f },
        OnSeat = new(20, 800) { EqualDigits = true, Shadow = new(0, 0, 0, 60) };

    static readonly Picture
        Dust = Shapes.Panel(26, new(66, 76, 104, 195), new(34, 40, 60, 220)),
        Seat = Shapes.Panel(20, new(4, 8, 20, 120), edge: new(255, 255, 255, 46)),
        Ring = Picture.Stretch(new(30, 30), (canvas, size) =>
        {
            using var line = new SKPaint { IsAntialias = true, IsStroke = true, StrokeWidth = 4, Color = Look.Gold };
            canvas.DrawRoundRect(SKRect.Create(size), 26, 26, line);
        }, bleed: 4);

    Button button = null!;
    Image frame = null!, stake = null!, packTag = null!, badge = null!;
    TemplatePlace own = null!;
    SceneObject goods = null!, packs = null!, seat = null!;
    Label name = null!, winnings = null!, facts = null!, fee = null!, level = null!;
    ProgressBar trophies = null!;
    SceneObject mark = null!, green = null!, dark = null!, closed = null!, cover = null!;
    Countdown end = null!;

    protected override void Created()
    {
        Object.Attach<FixedSize>().Height = Height;
        button = Object.Add<Button>("Table").Size(Width, Height).WithFeedback().OnClick(() => view.Choose(this));
        var face = button.Face = button.Object.Add("Face").Fill();
        frame = face.Add<Image>("Frame").Fill();
        own = face.Add("Own tile").Fill().Attach(new TemplatePlace(assets));
        cover = face.Add<Image>("Cover").Show(Dust).Fill().Object;
        goods = face.Add("Goods").Fill();
        stake = goods.Add<Image>("Stake").Size(150, 118);
        packs = goods.Add("Packs").Size(44, 55).At(Corner.BottomLeft, 122, 10).Turned(-12);
        packTag = goods.Add<Image>("Tag").Size(26, 26).At(Corner.BottomLeft, 157, 46);
        badge = face.Add<Image>("Division").Size(46, 46).At(Corner.BottomLeft, 14, 10);
        closed = face.Add<Image>("Closed").Show(Look.Counter).Size(60, 60).At(Corner.Left, 66, 6).Object;
        closed.AddPicture("Lock", 30);
        level = closed.Add("Level").FitPill().At(Corner.Bottom, 0, -25).AddText("", Look.OnPill);
        name = face.AddText("", OnFelt, Corner.Left).Fill(192, 16, 146, 112);
        winnings = face.AddText("", Prize, Corner.Left).Fill(192, 50, 146, 72);
        facts = face.AddText("", Quiet, Corner.TopRight).Size(122, 60).At(Corner.TopRight, -20, -22);
        face.AddPicture("IconTrophySmall", 26).At(Corner.BottomLeft, 190, 28);
        trophies = face.AddProgressBar(Tone.Gold).Size(118, 20).At(Corner.BottomLeft, 220, 31);

        seat = face.Add("Seat").Size(134, 56).At(Corner.BottomRight, -18, 18);
        dark = seat.Add<Image>("Dark").Show(Seat).Fill(0, 0, 0, 3).Object;
        green = seat.Add<Image>("Green").Show(ButtonKind.Go.Foot).Fill(0, 5, 0, 0).Object;
        green.Add<Image>("Face").Show(ButtonKind.Go.Face).Fill(0, -5, 0, 5);
        fee = seat.AddText("", OnSeat).Fill(10, 4, 10, 8);
        name.Fit = winnings.Fit = fee.Fit = new(SingleLine: true, Shrinks: true);
        facts.Fit = new(Shrinks: true);

        mark = face.Add<Image>("Chosen").Show(Ring).Fill(0, 0, 0, 5).Object;
        end = face.AddCountdown(LocaleDataKeys.LeagueTableEnd).Size(100, 26).At(Corner.TopLeft, 20, -18);
        end.Finished.AddListener(() => button.Interactable = false);
    }

    protected override void Show(TableStake item)
    {
        var (table, isFull) = (item.table, item.table.HasMaxTrophiesReached());
        frame.Show($"{item.look.frameSprite}|TableFrame1");
        own.Show(item.look.tableSelectionPrefab);
        stake.Show($"{(isFull ? item.look.maxTrophiesChipsImage : item.look.defaultTableStakeImage)}|TableStake1");
        cover.Active = closed.Active = !item.isOpen;
        goods.Opacity = item.isOpen ? 1 : 0.5f;
        mark.Active = green.Active = item.isChosen && item.isOpen;
        dark.Active = !green.Active;

        packs.DestroyChildren();
        var tag = styles.GetModifierImage(table.collectionSpecialModifier);
        packTag.Hidden(!item.hasPacks || tag == null);
        if (tag != null) packTag.Show(tag);
        // The first one lies on top.
        if (item.hasPacks)
            foreach (var (i, pack) in table.possibleCollectionPacks.Index().Reverse())
                packs.Add<Image>("Pack").Show(styles.GetPackImage(pack)).Size(44, 55).At(Corner.Left, -i * 17, i * 6).Turned(-i * 14);

        badge.Hidden(item.badge == null).Show(item.badge);

        item.Describe(texts);
        name.Text = Say($"tableName_{table.id}");
        winnings.Text = Say("tables.prize");
        string[] lines =
        [
            item.streak == null ? "" : Say("tables.streak"),
            table.xpMultiplier > 1 ? Say("tables.xp") : "",
            item.showsMode ? Say("tables.mode") : "",
        ];
        facts.Text = string.Join('\n', lines.Where(line => line != ""));
        // Where it isn't for sale, the level stands in place of the price.
        level.Text = Say("tables.closed");
        level.Object.Parent!.Active = item is { isOpen: false, price: not null };
        seat.Opacity = item.canPay ? 1 : 0.6f;
        fee.Style = green.Active ? Tone.Go.Letters(OnSeat) : OnSeat;
        fee.Text = Say(item switch
        {
            { isOpen: false, price: not null } => "tables.price",
            { isOpen: false } when !table.IsPlayable() => "tables.closed",
            { tickets: > 0 } => "tables.ticket",
            _ => "tables.fee",
        });
        trophies.SetProgress(table.maxTrophies > 0 ? (float)table.currentTrophies / table.maxTrophies : 0).SetLabel(Say("tables.trophies"));

        button.Interactable = true;
        end.Show(table.leagueEventTable ? table.expireTs : null);
        // The chips on a table may be piled high, so the picture moves down if there is something above it.
        stake.At(Corner.Left, 20, table.leagueEventTable ? -13 : 0);
    }

    protected override void Leave()
    {
        foreach (var moving in new[] { closed, cover, goods }) moving.StopTweens();
        closed.Turned(0).Scale = Vector2.One;
        closed.Opacity = cover.Opacity = 1;
    }

    string Say(string key) => texts.LocalizeString(key) ?? "";

    /// <summary>Shakes the lock, because the table isn't open yet.</summary>
    public void Refuse() => Shake(closed, 10);

    /// <summary>The lock springs open, and the table gets its colours.</summary>
    public async Task Open()
    {
        this.PlaySound("reward");
        await Shake(closed, 14);
        _ = closed.ScaleTo(1.8f, 0.3f);
        _ = closed.FadeTo(0, 0.3f);
        _ = goods.FadeTo(1, 0.4f);
        await cover.FadeTo(0, 0.4f);
    }

    static Task Shake(SceneObject it, float degrees) =>
        it.Stage.Tweens.Value(0, 1, 0.4f, at => it.Rotation = degrees * (1 - at) * MathF.Sin(at * 20), it).Ease(Easing.Linear).Task;
}
