namespace GinRummy.Game;

/// <summary>What the list of missions consists of.</summary>
abstract record MissionsItem
{
    public sealed record Quest(WeeklyQuestInfo Info) : MissionsItem;

    /// <summary>When there are new missions, and how many are done.</summary>
    public sealed record Day : MissionsItem;

    public sealed record Task(Mission Mission) : MissionsItem;
}

sealed class MissionsView
{
    /// <summary>The tiles come in one after the other.</summary>
    const float Gap = 0.07f;

    readonly SceneObject canvas;
    readonly ListView<MissionsItem> list;
    readonly MissionService missions;
    readonly MissionPictures pictures;
    readonly LocalizationService texts;

    /// <summary>Keeps the player from touching anything while a reward is on its way.</summary>
    readonly TouchBlocker blocker;

    /// <summary>The mission that the server is asked about.</summary>
    string? held;

    public MissionsView(SceneObject canvas, MissionService missions, MissionPictures pictures, LocalizationService texts, IPopupService popups, IEventStreamDispatcher events)
    {
        (this.canvas, this.missions, this.pictures, this.texts) = (canvas, missions, pictures, texts);
        canvas.AddBackdrop(Look.Night);
        list = canvas.AddList<MissionsItem>(item => item switch
        {
            MissionsItem.Quest => new QuestTile(pictures, texts),
            MissionsItem.Day => new DayTile(missions, texts, popups, DisableSkips),
            _ => new MissionTile(this, missions, pictures, texts, events),
        }).Fill(0, TopMenuBarView.Height, 0, BottomNavigationView.Height);
        (list.UsualLength, list.Before, list.After, list.Gap) = (MissionTile.Height, 16, 16, 12);
        blocker = canvas.Add<TouchBlocker>("Blocker").Hidden();
        blocker.Object.Attach<WholeWindow>();
        blocker.Object.Lift = 300;
    }

    /// <summary>The time of these missions is up. New ones are on their way.</summary>
    public bool IsOver { get; private set; }

    public bool IsHeld(Mission mission) => mission.id == held;

    public void Enter()
    {
        Update();
        foreach (var (index, row) in list.Rows.Index()) Arrive(row, (index + 1) * Gap);
    }

    /// <summary>Shows how things stand. Missions that weren't here before come in.</summary>
    public void Update()
    {
        var before = list.Items.OfType<MissionsItem.Task>().Select(item => item.Mission.id).ToHashSet();
        IsOver = false;
        var quest = missions.quest?.Ladder;
        list.SetItems(
        [
            .. quest == null ? [] : new[] { new MissionsItem.Quest(quest) },
            new MissionsItem.Day(),
            .. missions.data?.missions.Select(mission => new MissionsItem.Task(mission)) ?? [],
        ]);
        foreach (var row in list.Rows)
            if (row.Item is MissionsItem.Task { Mission.id: var id } && before.Count > 0 && !before.Contains(id)) Arrive(row, 0);
    }

    static void Arrive(Row<MissionsItem> row, float delay)
    {
        var node = row.Object;
        node.StopTweens();
        (node.Opacity, node.Shift) = (0, new(60, 0));
        node.FadeTo(1, 0.2f).After(delay);
        node.Stage.Tweens.Value(60, 0, 0.3f, x => node.Shift = new(x, 0), node).After(delay).Ease(Easing.OutCubic);
    }

    void DisableSkips()
    {
        IsOver = true;
        Refresh();
    }

    /// <summary>The server is asked about a mission. Until there is an answer nothing can be touched.</summary>
    public void Hold(string mission)
    {
        held = mission;
        blocker.Hidden(false);
        Refresh();
    }

    public void Release()
    {
        held = null;
        blocker.Hidden();
        Refresh();
    }

    void Refresh()
    {
        foreach (var row in list.Rows.OfType<MissionTile>()) row.ShowAgain();
    }

    MissionTile? Find(string mission) => list.Rows.OfType<MissionTile>().FirstOrDefault(row => row.Mission.id == mission);

    /// <summary>A mission is paid for.</summary>
    /// <returns>Where its reward flies from; null if it isn't in sight.</returns>
    public IPlaced? Collect(string mission)
    {
        held = null;
        blocker.Hidden(false);
        return Find(mission)?.Collect();
    }

    /// <summary>The points fly from the mission to the quest, and its bar fills step by step.</summary>
    public async Task Climb(string mission, List<QuestProgress> way)
    {
        var from = Find(mission) ?? (IPlaced)list;
        await list.GlideTo(0, 0.25f);
        if (list.Rows.FirstOrDefault() is QuestTile quest) await quest.Climb(from, way);
    }

    /// <summary>Something extra, for all the missions that the player has finished. A tap goes on.</summary>
    public async Task ShowExtra(Reward reward)
    {
        var layer = canvas.Add("Extra").Fill();
        layer.Lift = 350;
        var panel = layer.AddDialog();
        texts.SetLocaleData(LocaleDataKeys.MissionExtraName, reward.name);
        texts.SetLocaleData(LocaleDataKeys.MissionExtraAmount, reward.amount);
        panel.AddPicture(pictures.Of(reward.name), 150);
        panel.AddTitle("missions.achievement.reward.item.unlock.title");
        panel.AddBody(texts.Say("missions.achievement.reward.item.unlock.label"));
        var go = panel.AddButton("missions.achievement.reward.item.unlock.button");
        canvas.Stage.Sounds.Play("reward");
        await go.Clicked.Next();
        layer.Destroy();
    }
}

partial class LocaleDataKeys
{
    public const string MissionExtraName = "mission.achievement.unlock.item.name", MissionExtraAmount = "mission.achievement.unlock.item.amount";
}
