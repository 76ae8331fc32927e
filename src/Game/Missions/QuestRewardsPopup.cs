namespace GinRummy.Game;

/// <summary>Hands out what the steps of the weekly quest have brought, one step after another.</summary>
sealed class QuestRewardsPopup : PopupScreen<QuestRewardsView>
{
    protected override void Map(DispatcherConfig config) => config.AddCommand<OpenPopupAction, ShowQuestRewardsCommand>();
}

partial class PopupNames { public const string QuestRewards = "Missions_WeeklyQuest_Rewards"; }

/// <summary>Shows the rewards. The popup closes even if that fails, so that the player gets back to the missions.</summary>
sealed class ShowQuestRewardsCommand(QuestRewardsView view, MissionService missions, Popup popup) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action) => Show().Forget();

    async Task Show()
    {
        try { await view.Show(missions.questRewards); }
        finally { popup.Close(); }
    }
}

sealed class QuestRewardsView
{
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

    public async Task Show(List<QuestStepRewards> steps)
    {
        earnings.Hold(steps.SelectMany(step => step.goodsUpdates!));
        foreach (var step in steps) await Show(step);
    }

    async Task Show(QuestStepRewards step)
    {
        panel.DestroyChildren();
        texts.SetLocaleData(LocaleDataKeys.QuestStep, step.step);
        panel.AddPicture(pictures.Points, 84);
        panel.AddTitle(texts.Say("missions.weeklyQuestCompletion.title"));
        panel.AddBody("missions.weeklyQuestCompletion.body");
        var place = panel.AddPlace(150);
        var goods = step.goodsUpdates!;
        var prizes = goods.Select((good, index) => place.AddPrize(pictures.Of(good.item.name), texts.NameReward(good.reward))
            .Size(130, 146).At((index - (goods.Count - 1) / 2f) * 140, 0).Appear(index)).ToArray();
        var collect = panel.AddButton("missions.collect");
        await collect.Clicked.Next();
        collect.Interactable = false;
        await Task.WhenAll(goods.Zip(prizes, (good, prize) => earnings.Collect(prize, good, pictures.Of)));
        await panel.Stage.Delay(0.3f);
    }
}

partial class LocaleDataKeys { public const string QuestStep = "missions.weeklyQuestCompletion.step"; }
