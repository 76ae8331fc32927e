namespace GinRummy.Game;

/// <summary>Before a match, shows how long the streak is and what a win would add to it.</summary>
sealed class ShowWinStreakCommand(
    MatchingView view, WinStreakService streak, WinStreakTexts words, LocalizationService texts, IPopupService popups)
    : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        if (streak.config is not { } config) return;
        var next = config.Next();
        words.Describe(next, next.piggyBankContent);
        texts.SetLocaleData(LocaleDataKeys.WinStreakFailedLastGame, config.lastGameLost);
        // Without a bank, the server still says what would go into it.
        words.DescribeGains(config.piggyBankWinStreak ? streak.GetRewardsAt(state.match.table?.id) : []);
        // A player who comes from a match has just seen the streak in its result, and newcomers have none.
        if (state.match is { skipsBoosters: false, IsFirst: false } && streak.IsWinStreakTable(state.match.table?.id))
            Show(config);
    }

    void Show(WinStreakDTO config)
    {
        view.Top.AddIconButton("Info").Size(52, 52).At(Corner.Right).OnClick(() =>
        {
            if (config.piggyBankWinStreak) view.Top.Explain("winStreak.info");
            else popups.Show(PopupNames.WinStreakInfo);
        });
        view.Top.Add<WinStreakPanel>("Steps").Fill(0, 0, 64, 0)
            .Show(config, texts.Say("matching.winStreak.title"), texts.Say("matching.winStreak.progress")).Settle();
    }
}

/// <summary>
/// Explains the streak to players who see it for the first time: what it is, what its steps bring, and that a loss starts it over. Without a
/// bank, a list of all rewards comes before the last step.
/// </summary>
sealed class ExplainWinStreakCommand(
    SceneObject canvas, MatchingView view, OnboardingService onboarding, LocalizationService texts, IPopupService popups)
    : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        if (view.Top.Find<WinStreakPanel>() is { } panel && onboarding.IsDue(OnboardingFlag.WinStreak)) Teach(panel).Forget();
    }

    async Task Teach(WinStreakPanel panel)
    {
        // Until everything has its place.
        await canvas.Stage.Delay(0.8f);
        if (!view.IsChoosing) return;
        var hasBank = panel.HasBank;
        var steps = Array.ConvertAll(StepsOf(hasBank), name => new LessonStep("winStreak.lesson", panel)
        {
            Begun = () => texts.SetLocaleData(LocaleDataKeys.WinStreakOnboardingStep, name),
        });
        if (hasBank) await canvas.Teach(steps);
        else
        {
            await canvas.Teach(steps[..^1]);
            popups.Show(PopupNames.WinStreakInfo);
            await popups.AllClosed.Next();
            if (view.IsChoosing) await canvas.Teach(steps[^1]);
        }
        if (view.IsChoosing) onboarding.SetDone(OnboardingFlag.WinStreak);
    }

    /// <summary>The names by which the text chooses its words.</summary>
    static string[] StepsOf(bool hasBank) => hasBank
        ? ["Onboarding_PiggyBank_1", "Onboarding_PiggyBank_2", "Onboarding_PiggyBank_3"]
        : ["Base Layer.Step 1", "Base Layer.Step 2", "Base Layer.Step 4"];
}

partial class LocaleDataKeys
{
    public const string WinStreakFailedLastGame = "winStreak.failedLastGame", WinStreakOnboardingStep = "winStreakOnboardingStep";
}
