namespace GinRummy.Game;

/// <summary>Shows the rewards for each step of a streak, one page per step.</summary>
sealed class WinStreakInfoPopup : PopupScreen<RewardsInfoView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, ShowWinStreakRewardsCommand>()
        .AddCommand<BackButtonAction, ClosePopupCommand>();
}

partial class PopupNames { public const string WinStreakInfo = "Popup_WinStreak"; }

sealed class ShowWinStreakRewardsCommand(
    RewardsInfoView view, WinStreakService streak, StyleService styles, BoxContents contents, RewardPictures pictures,
    LocalizationService texts) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        var config = streak.config!;
        view.Show(Array.ConvertAll(config.rewardsAtProgress, PageOf), first: 0, null, "");

        RewardPage PageOf(WinStreakRewardsDTO step)
        {
            var best = step.rewards.LastOrDefault() ?? new();
            texts.DescribeStep(step.streakPosition, best);
            var lines = step.rewards.SelectMany(reward => LinesOf(reward, state.rewardsInfo ?? []));
            return new(pictures.Of(best.name), texts.Say("winStreak.step"), [.. Group(lines)]);
        }
    }

    IEnumerable<BoxLine> LinesOf(Reward reward, List<SuitcaseInfo> boxes)
    {
        if (SuitcaseUtil.IsSuitcase(reward.name))
            return boxes.Find(box => box.baseName == SuitcaseUtil.GetSuitcaseTierPrefix(reward.name)) is { } box
                // Boosters are what players hope for, so they stand above the card backs.
                ? contents.Of(box).OrderBy(line => line.Kind == "cardback").Select(Reword) : [];
        if (StyleOf(reward.name)?.hideDescription == true) return [];
        return [Reword(new(reward.name, pictures.IconOf(reward.name), reward.amount, reward.amount, texts.NameReward(reward)))];
    }

    /// <summary>New texts may have other words for a line.</summary>
    BoxLine Reword(BoxLine line)
    {
        texts.SetLocaleData(
            (LocaleDataKeys.WinStreakStepReward, line.Kind), (LocaleDataKeys.WinStreakStepLeast, line.Least),
            (LocaleDataKeys.WinStreakStepMost, line.Most), (LocaleDataKeys.WinStreakStepVaries, line.Least != line.Most));
        return texts.LocalizeString("winStreak.info.popup.rewardItem.label") is { } words ? line with { Text = words } : line;
    }

    /// <summary>Rewards of the same priority share a line. If nothing has a priority, only chips and gems do.</summary>
    IEnumerable<(string, string)> Group(IEnumerable<BoxLine> lines) => lines
        .GroupBy(line => Styles != null
            ? $"{StyleOf(line.Kind)?.priority}" : line.Kind is CurrencyType.Chips or CurrencyType.Gems ? "currencies" : line.Kind)
        .Select(group => (group.First().Picture, string.Join(" · ", group.Select(line => line.Text))));

    List<WinStreakRewardStyle>? Styles => styles.Current.winStreak?.infoPopup?.rewards;

    WinStreakRewardStyle? StyleOf(string item) => Styles?.Find(style => style.name == item);
}

static class WinStreakStepTexts
{
    /// <summary>Lets texts say what a step of the streak brings.</summary>
    /// <param name="step">The wins that it takes.</param>
    public static void DescribeStep(this LocalizationService texts, int step, Reward reward)
    {
        var kind = SuitcaseUtil.IsSuitcase(reward.name) ? SuitcaseUtil.GetSuitcaseTierPrefix(reward.name) : reward.name;
        texts.SetLocaleData(
            (LocaleDataKeys.WinStreakStep, step), (LocaleDataKeys.WinStreakStepPicture, kind), (LocaleDataKeys.WinStreakStepReward, kind),
            (LocaleDataKeys.WinStreakStepAmount, reward.amount));
    }
}

partial class LocaleDataKeys
{
    public const string
        WinStreakStep = "winStreakInfoRewardIndex",
        WinStreakStepPicture = "winStreakInfoRewardContainerItem",
        WinStreakStepReward = "winStreakInfoRewardItem",
        WinStreakStepAmount = "winStreakClaimItemValue",
        WinStreakStepLeast = "winStreakInfoRangeMin",
        WinStreakStepMost = "winStreakInfoRangeMax",
        WinStreakStepVaries = "winStreakInfoIsRange";
}
