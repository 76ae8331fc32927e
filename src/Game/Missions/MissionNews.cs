namespace GinRummy.Game;

/// <summary>The player has come closer to a mission's goal.</summary>
sealed record MissionProgressUpdatedAction(string? missionId, int progress) : Action;

sealed class CountMissionProgressCommand(MissionService missions, MissionNews news)
    : ICommand<MissionProgressUpdatedAction>, ICommand<MissionDataLoadedAction>
{
    public void Execute(AppState state, MissionProgressUpdatedAction action)
    {
        if (missions.Count(action.missionId, action.progress) is { } update) news.Announce(update);
    }

    public void Execute(AppState state, MissionDataLoadedAction action) => action.news.ForEach(news.Announce);
}

/// <summary>
/// Tells the player about the progress of missions, one after another. Each waits for its delay to pass, and then until the player is
/// neither in a match nor about to be, no popup is open, and no other news is shown. By then the day may be over, and the news with it.
/// </summary>
sealed class MissionNews(MissionBanner banner, MissionService missions, TimerService timers, IPopupService popups, Screens screens,
    Dispatcher dispatcher, DispatcherConfig happenings, Stage stage)
{
    /// <summary>Seconds that the player gets to look at a new screen before the news.</summary>
    const float Glance = 1;

    /// <summary>Seconds between two banners, so that a friend who has been waiting behind the first comes before the second.</summary>
    const float Breath = 0.4f;

    readonly Queue<MissionProgressUpdate> waiting = new();
    bool isShowing;

    public void Announce(MissionProgressUpdate update) => timers.StartTimer(Math.Max(0, update.mission.delayNotificationInSec), () =>
    {
        waiting.Enqueue(update);
        if (!isShowing) ShowAll().Forget();
    });

    async Task ShowAll()
    {
        isShowing = true;
        try
        {
            while (waiting.Count > 0)
            {
                await Quiet();
                if (!waiting.TryDequeue(out var next) || !missions.IsTrue(next)) continue;
                await banner.Show(next);
                await stage.Delay(Breath);
            }
        }
        finally { isShowing = false; }
    }

    async Task Quiet()
    {
        while (true)
            if (popups.IsAnyVisible) await popups.AllClosed.Next();
            else if (IsPlaying(dispatcher.AppState.currentScene))
            {
                await happenings.Next<UpdateCurrentSceneAction>();
                await stage.Delay(Glance);
            }
            // Meanwhile the player may begin a match or open a popup.
            else if (banner.MustWait) await stage.Delay(Breath);
            else return;
    }

    bool IsPlaying(string? scene) => scene == SceneNames.Matchmaking || screens.Is(scene, SceneKind.GamePlay);
}

/// <summary>What a mission asks for and brings, and a bar that fills from where it was. A tap closes it.</summary>
sealed class MissionBanner(Banners banners, MissionService missions, MissionPictures pictures, LocalizationService texts)
{
    const float Height = 104, Pause = 0.3f, Read = 1.6f, BigStep = 0.9f, SmallStep = 0.5f;

    Banner? banner;
    Image picture = null!;
    Label description = null!;
    ProgressBar bar = null!;
    MissionRewards rewards = null!;
    TaskCompletionSource tapped = new();

    public bool MustWait => (banner ??= Build()).MustWait;

    public async Task Show(MissionProgressUpdate update)
    {
        var (mission, before, after) = update;
        banner ??= Build();
        picture.Show(pictures.Of(mission));
        description.Text = texts.Describe(mission);
        rewards.Show(mission, hasQuest: missions.quest?.Ladder != null);
        bar.Tone = Tone.Go;
        Fill(before);
        tapped = new();
        await banner.Show();
        await Wait(Pause);
        if (!tapped.Task.IsCompleted)
        {
            var filling = banner.Stage.Tweens.Value(before, after, after - before >= mission.goal ? BigStep : SmallStep, Fill, bar)
                .Ease(Easing.InOutCubic);
            await Task.WhenAny(filling.Task, tapped.Task);
            filling.Cancel();
            if (after >= mission.goal) Finish();
            await Wait(Read);
        }
        await banner.Hide();

        void Fill(float progress) =>
            bar.SetProgress(mission.goal > 0 ? progress / mission.goal : 1).SetLabel(texts.CountProgress((int)progress, mission.goal));
    }

    Task Wait(float seconds) => Task.WhenAny(banner!.Stage.Delay(seconds), tapped.Task);

    void Finish()
    {
        bar.Tone = Tone.Gold;
        bar.SetLabel(texts.Say("missions.ready"));
        banner!.PlaySound("reward");
        picture.Object.Scale = new(1.3f);
        picture.ScaleTo(1, 0.3f).Ease(Easing.OutBack);
    }

    Banner Build()
    {
        var made = banners.Add("Mission", Height);
        var panel = made.Panel;
        panel.Attach<Button>().OnClick(() => tapped.TrySetResult());
        panel.Add<Image>("Light").Show(Look.Light).Size(68, 68).At(Corner.Left, 16);
        picture = panel.Add<Image>("Picture").Size(44, 44).At(Corner.Left, 28);
        description = panel.AddText("", Look.OnTab, Corner.Left).Fill(100, 14, 116, 50);
        description.Fit = new(Shrinks: true);
        bar = panel.AddProgressBar().Fill(100, 62, 116, 20);
        rewards = panel.Add("Rewards").Size(92, 68).At(Corner.Right, -14).Attach(new MissionRewards(pictures, texts));
        return made;
    }
}
