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
    const int PerLine = 3;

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
        foreach (var step in steps)
        {
            texts.SetLocaleData(LocaleDataKeys.QuestStep, step.step);
            await HandOut("missions.weeklyQuestCompletion", pictures.Points, step.goodsUpdates!);
        }
    }

    /// <summary>Hands out the rewards that the player had left behind.</summary>
    public Task ShowForgotten(List<GoodsUpdate> goods)
    {
        earnings.Hold(goods);
        return HandOut("missions.forgotten", "Missions", goods);
    }

    /// <param name="text">The first part of the keys of its texts.</param>
    async Task HandOut(string text, string picture, List<GoodsUpdate> goods)
    {
        panel.DestroyChildren();
        panel.AddPicture(picture, 84);
        panel.AddTitle(texts.Say(text + ".title"));
        panel.AddBody(text + ".body");
        var prizes = new List<Prize>();
        foreach (var line in goods.Chunk(PerLine))
        {
            var place = panel.AddPlace(150);
            foreach (var (index, good) in line.Index())
                prizes.Add(place.AddPrize(pictures.Of(good.item.name), texts.NameReward(good.reward))
                    .Size(130, 146).At((index - (line.Length - 1) / 2f) * 140, 0).Appear(prizes.Count));
        }
        var collect = panel.AddButton("missions.collect");
        await collect.Clicked.Next();
        collect.Interactable = false;
        await Task.WhenAll(goods.Zip(prizes, (good, prize) => earnings.Collect(prize, good, pictures.Of)));
        await panel.Stage.Delay(0.3f);
    }
}

partial class LocaleDataKeys { public const string QuestStep = "missions.weeklyQuestCompletion.step"; }
