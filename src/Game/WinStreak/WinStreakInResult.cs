namespace GinRummy.Game;

/// <summary>Shows the streak above what else the match has brought, at first as it was before the match.</summary>
sealed class ShowResultStreakCommand(ResultView view, ResultProgress progress, WinStreakFlow flow, WinStreakService streak,
    WinStreakTexts words, LocalizationService texts) : ICommand<SceneReadyAction>, ICommand<WinStreakChangedAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        var added = state.gameOutcomes?.winStreakOutcome?.wonPiggyBankRewards ?? [];
        texts.SetLocaleData(LocaleDataKeys.WinStreakSaveState, "none");
        words.Describe();
        words.DescribeWon(added);
        var isNew = !progress.Knows(state.gameOutcomes);
        if (isNew) streak.AfterMatch = flow.Find(state);
        if (streak.AfterMatch is not { } config) return;
        var panel = view.List.Add<WinStreakPanel>("Streak").Show(config, words.NameStreak(config.BeforeLastMatch()), words.NameStreak(config),
            part => words.DescribeBank(config, added, part));
        if (config.piggyBankWinStreak) view.Info = (panel.Object, "winStreak.info");
        if (isNew || progress.Next <= ResultStep.Streak) panel.Object.Opacity = 0;
        else
        {
            panel.Settle();
            Follow(panel);
        }
    }

    public void Execute(AppState state, WinStreakChangedAction action)
    {
        if (view.List.Find<WinStreakPanel>() is { IsDecided: true } panel) Follow(panel);
    }

    /// <summary>Updates the streak once the player has saved it or given it up. Until then it stays lost.</summary>
    void Follow(WinStreakPanel panel)
    {
        var now = streak.config!;
        if (now.lastGameLost) return;
        panel.Follow(now, words.NameStreak(now), now.currentProgress == 0 ? texts.Say("winStreak.over") : words.DescribeBank(now),
            texts.Say(now.piggyBankWinStreak ? "winStreak.complete" : "winStreak.over"));
    }
}

/// <summary>Shows what the match means for the streak. Then players collect what it has brought, or say whether they save it.</summary>
sealed class WinStreakInResult(ResultView view, WinStreakFlow flow, ResultBoxes boxes) : IResultStep
{
    public ResultStep Place => ResultStep.Streak;

    public bool Asks(AppState state) => flow.HasQuestion(state);

    public async Task Show(AppState state)
    {
        if (view.List.Find<WinStreakPanel>() is { } panel)
        {
            ResultView.Appear(panel.Object);
            await view.Wait(0.4f);
            if (view.IsLeft) return;
            panel.Decide();
            await view.Wait(0.4f);
        }
        // Whoever isn't in a hurry may still be reading how the match has ended.
        if (Asks(state)) await view.Continued(view.IsSkipped ? 1 : 2.5f);
        if (view.IsLeft) return;
        // Players who see "Continue" behind the question would press it afterwards, when it may have become the next match.
        view.Ways.Main.Hidden();
        if ((await flow.Ask(state)).ToArray() is { Length: > 0 } won) await boxes.Open(won);
        view.Ways.Main.Hidden(false);
    }
}
