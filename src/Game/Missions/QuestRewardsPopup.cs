namespace GinRummy.Game;

/// <summary>Hands out what the steps of the weekly quest have brought, one step after another.</summary>
sealed class QuestRewardsPopup : PopupScreen<QuestRewardsView>
{
    protected override void Map(DispatcherConfig config) => config.AddCommand<OpenPopupAction, ShowQuestRewardsCommand>();

    protected override void Install(Bindings bindings) => bindings.AddBottomBar();
}

partial class PopupNames { public const string QuestRewards = "Missions_WeeklyQuest_Rewards"; }

/// <summary>Shows the rewards. The popup closes even if that fails, so that the player gets back to the missions.</summary>
sealed class ShowQuestRewardsCommand(QuestRewardsView view, MissionService missions, LocalizationService texts, Popup popup)
    : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action) => Show().Forget();

    async Task Show()
    {
        try
        {
            view.Hold(missions.Climb.Rewards.SelectMany(step => step.goodsUpdates ?? []));
            // The points that are left over may already have reached the first steps of the new quest.
            var last = missions.Climb is ({ Ladder: { } old }, { isNewQuest: true }, _) ? old.stepInfoList[^1].step : 0;
            foreach (var step in missions.Climb.Rewards)
            {
                texts.SetLocaleData((LocaleDataKeys.QuestStep, step.step), (LocaleDataKeys.IsQuestDone, step.step == last));
                await view.Show(step.goodsUpdates ?? []);
            }
        }
        finally { popup.Close(); }
    }
}

/// <summary>Shows rewards that the player already owns, one page after another. Each waits for "Collect".</summary>
sealed class QuestRewardsView
{
    const int PerLine = 3;
    const float LineHeight = 150, Room = 375;

    readonly SceneObject panel;
    readonly Earnings earnings;
    readonly MissionPictures pictures;
    readonly LocalizationService texts;

    public QuestRewardsView(SceneObject canvas, MissionPictures pictures, LocalizationService texts)
    {
        (this.pictures, this.texts) = (pictures, texts);
        panel = canvas.AddDialog(460);
        earnings = Earnings.Over(canvas);
    }

    /// <summary>The counters show what the player had before all of these.</summary>
    public void Hold(IEnumerable<GoodsUpdate> goods) => earnings.Hold(goods);

    public async Task Show(List<GoodsUpdate> goods)
    {
        // Since the page before this one, a link may have led elsewhere.
        if (panel.IsLeft) return;
        panel.Scene.RestBottomBar();
        panel.DestroyChildren();
        panel.AddPicture(pictures.Points, 84);
        Describe(goods is [var only] ? only.reward : new());
        panel.AddTitle(texts.Say("missions.weeklyQuestCompletion.title"));
        if (goods.Count > 0) panel.AddBody(texts.Say("missions.weeklyQuestCompletion.body"));
        var prizes = new List<Prize>();
        var lines = goods.Chunk(PerLine).ToArray();
        // However many there are, the button stays above the bottom bar.
        var scale = Math.Min(1, Room / (LineHeight * lines.Length));
        foreach (var line in lines)
        {
            var place = panel.AddPlace(LineHeight * scale);
            place.Scale = new(scale);
            foreach (var (index, good) in line.Index())
                prizes.Add(place.AddPrize(pictures.Of(good.item.name), NameOf(good.reward))
                    .Size(130, 146).At((index - (line.Length - 1) / 2f) * 140, 0).Appear(prizes.Count));
        }
        var collect = panel.AddButton("missions.weeklyQuestCompletion.collect");
        await collect.Clicked.Next();
        collect.Interactable = false;
        await Task.WhenAll(goods.Zip(prizes, (good, prize) => earnings.Collect(prize, good, pictures.Of, pictures.QuestFlightOf)));
        await panel.Stage.Delay(0.3f);
    }

    string NameOf(Reward reward)
    {
        Describe(reward);
        return texts.NameReward(reward, "missions.weeklyQuestCompletion.rewards");
    }

    void Describe(Reward reward) =>
        texts.SetLocaleData((LocaleDataKeys.QuestPrize, reward.name), (LocaleDataKeys.QuestPrizeAmount, reward.amount));
}

partial class LocaleDataKeys
{
    public const string
        QuestStep = "missions.weeklyQuestCompletion.step", IsQuestDone = "missions.weeklyQuestCompletion.isLast",
        QuestPrize = "missions.weeklyQuestCompletion.reward.item.name",
        QuestPrizeAmount = "missions.weeklyQuestCompletion.reward.item.amount";
}
