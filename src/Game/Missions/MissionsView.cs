using SkiaSharp;

namespace GinRummy.Game;

/// <summary>What the list of missions consists of.</summary>
abstract record MissionsItem;

sealed record QuestItem(WeeklyQuestInfo Quest) : MissionsItem;

/// <summary>When there will be new missions, and how many are done.</summary>
sealed record TimerItem : MissionsItem;

sealed record MissionItem(Mission Mission) : MissionsItem;

sealed class MissionsView
{
    /// <summary>Seconds between two tiles sliding in.</summary>
    const float Gap = 0.07f;

    /// <summary>The light behind the list. It falls from above, and reaches further down the further the player scrolls.</summary>
    static readonly Picture Light = Picture.Paint(1000, 560, canvas =>
    {
        using var paint = new SKPaint
        {
            Shader = SKShader.CreateRadialGradient(default, 1,
                [SKColor.Parse("#6A4FE0").WithAlpha(120), SKColor.Parse("#6A4FE0").WithAlpha(0)], [0, 1], SKShaderTileMode.Clamp,
                SKMatrix.CreateScaleTranslation(500, 560, 500, 0)),
        };
        canvas.DrawPaint(paint);
    });

    readonly SceneObject canvas;
    readonly ListView<MissionsItem> list;
    readonly MissionService missions;
    readonly MissionPictures pictures;
    readonly LocalizationService texts;

    /// <summary>The missions that the server is asked about, now or next.</summary>
    string[] busy = [];

    public MissionsView(SceneObject canvas, MissionService missions, MissionPictures pictures, LocalizationService texts,
        IPopupService popups, IEventStreamDispatcher events)
    {
        (this.canvas, this.missions, this.pictures, this.texts) = (canvas, missions, pictures, texts);
        canvas.AddBackdrop(Look.Night);
        var lamp = canvas.Add<Image>("Light").Show(Light).Size(1000, 560).At(Corner.Top).Object;
        list = canvas.AddList<MissionsItem>(item => item switch
        {
            QuestItem => new QuestTile(pictures, texts),
            TimerItem => new TimerTile(missions, texts, popups, Refresh),
            _ => new MissionTile(this, missions, pictures, texts, popups, events),
        }, MissionTile.Height, before: 16, after: 16).Fill(0, TopMenuBarView.Height, 0, BottomNavigationView.Height);
        list.Scrolled.AddListener(() => lamp.Scale = new(1, Math.Clamp(0.75f + (float)list.Offset / 600, 0.75f, 1)));
    }

    public void Enter()
    {
        Update();
        foreach (var (index, row) in list.Rows.Index()) Arrive(row, (index + 1) * Gap);
    }

    /// <summary>Shows the missions as they are now. New ones come in from the side.</summary>
    public void Update()
    {
        var before = list.Items.OfType<MissionItem>().Select(item => item.Mission.id).ToHashSet();
        var quest = missions.quest?.Ladder;
        list.SetItems(
        [
            .. quest == null ? [] : new[] { new QuestItem(quest) },
            new TimerItem(),
            .. missions.data?.missions.Select(mission => new MissionItem(mission)) ?? [],
        ]);
        foreach (var row in list.Rows)
            if (row.Item is MissionItem { Mission.id: var id } && before.Count > 0 && !before.Contains(id))
            {
                Arrive(row, 0);
                row.Object.IgnoreTaps();
            }
    }

    static void Arrive(Row<MissionsItem> row, float delay)
    {
        var node = row.Object;
        node.StopTweens();
        (node.Opacity, node.Shift) = (0, new(60, 0));
        node.FadeTo(1, 0.2f).After(delay);
        node.Stage.Tweens.Value(60, 0, 0.3f, x => node.Shift = new(x, 0), node).After(delay).Ease(Easing.OutCubic);
    }

    public bool IsBusy(Mission mission) => busy.Contains(mission.id);

    public void ShowBusy(IEnumerable<string> ids)
    {
        busy = [.. ids];
        Refresh();
    }

    void Refresh()
    {
        foreach (var row in list.Rows.OfType<MissionTile>()) row.ShowAgain();
    }

    MissionTile? Find(string mission) => list.Rows.OfType<MissionTile>().FirstOrDefault(row => row.Mission.id == mission);

    /// <summary>Takes the reward off a mission's tile, so that it can fly to where it belongs.</summary>
    /// <returns>Where its reward flies from; null if it isn't in sight.</returns>
    public IPlaced? Collect(string mission) => Find(mission)?.Collect();

    /// <summary>The points fly from the mission to the quest, and its bar fills step by step.</summary>
    public async Task Climb(string mission, List<QuestProgress> way)
    {
        var from = Find(mission) ?? (IPlaced)list;
        // A list that moves by itself would take the next button away from under the player's finger.
        if (list.Offset > 0 && missions.data?.ToClaim == 0) await list.GlideTo(0, 0.25f);
        if (list.Rows.FirstOrDefault() is QuestTile quest) await quest.Climb(from, way);
    }

    /// <summary>Shows the extra reward for the number of missions that the player has finished. A tap goes on.</summary>
    public async Task ShowExtra(Reward reward)
    {
        texts.SetLocaleData((LocaleDataKeys.ExtraReward, reward.name), (LocaleDataKeys.ExtraRewardAmount, reward.amount));
        var layer = canvas.Add("Extra").Fill();
        layer.Lift = 350;
        var panel = layer.AddDialog();
        panel.AddTitle("missions.achievement.reward.item.unlock.title");
        panel.AddBody("missions.achievement.reward.item.unlock.label");
        panel.AddPlace(176).AddPrize(pictures.OfExtra(reward.name), texts.NameReward(reward)).Size(160, 176);
        var go = panel.AddButton("missions.achievement.reward.item.unlock.button");
        canvas.PlaySound("reward");
        await go.Clicked.Next();
        layer.Destroy();
    }
}

partial class LocaleDataKeys
{
    public const string
        ExtraReward = "mission.achievement.unlock.item.name", ExtraRewardAmount = "mission.achievement.unlock.item.amount";
}
