namespace GinRummy.Game;

/// <summary>Hands out what the steps of the weekly quest have brought, one step after another.</summary>
sealed class QuestRewardsPopup : PopupScreen<HandoutView>
{
    protected override void Map(DispatcherConfig config) => config.AddCommand<OpenPopupAction, ShowQuestRewardsCommand>();

    protected override void Install(Bindings bindings) => bindings.AddBottomBar();
}

partial class PopupNames { public const string QuestRewards = "Missions_WeeklyQuest_Rewards"; }

/// <summary>Shows the rewards. The popup closes even if that fails, so that the player gets back to the missions.</summary>
sealed class ShowQuestRewardsCommand(
    HandoutView view, MissionService missions, MissionPictures pictures, LocalizationService texts, Popup popup) : ICommand<OpenPopupAction>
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
                Describe(step.goodsUpdates is [var only] ? only.reward : new());
                await view.Show(new(pictures.Points, texts.Say("missions.weeklyQuestCompletion.title"),
                    texts.Say("missions.weeklyQuestCompletion.body"), step.goodsUpdates ?? [], pictures.Of, pictures.QuestFlightOf,
                    NameOf));
            }
        }
        finally { popup.Close(); }
    }

    void Describe(Reward reward) =>
        texts.SetLocaleData((LocaleDataKeys.QuestPrize, reward.name), (LocaleDataKeys.QuestPrizeAmount, reward.amount));

    string NameOf(Reward reward)
    {
        Describe(reward);
        return texts.NameReward(reward, "missions.weeklyQuestCompletion.rewards");
    }
}

partial class LocaleDataKeys
{
    public const string
        QuestStep = "missions.weeklyQuestCompletion.step", IsQuestDone = "missions.weeklyQuestCompletion.isLast",
        QuestPrize = "missions.weeklyQuestCompletion.reward.item.name",
        QuestPrizeAmount = "missions.weeklyQuestCompletion.reward.item.amount";
}
