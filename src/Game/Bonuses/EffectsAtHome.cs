namespace GinRummy.Game;

/// <summary>
/// Shows the player's effects in a corner of the home screen. Presents that are ready can be collected there. Effects that bring none are
/// only shown if the server names a picture for them.
/// </summary>
sealed class EffectsAtHome : Component
{
    const float Width = 108, Height = 84;

    IReadOnlyList<ActiveEffect> shown = [];

    protected override void Created()
    {
        this.Size(Width, 0).At(Corner.TopLeft, 0, -12);
        Object.Attach<FitContent>();
        Object.Attach<Line>().Gap = 6;
    }

    /// <param name="claim">Called with the id of the effect whose present the player wants to collect.</param>
    public void Show(ActiveEffectService effects, LocalizationService texts, Action<string> claim)
    {
        var running = effects.All.Where(effects.IsEffectActive)
            .Where(effect => effect.IsCollectable || effect.config.properties.ContainsKey("prefabUrl")).ToList();
        if (running.SequenceEqual(shown)) return;
        shown = running;
        Object.DestroyChildren();
        // Several have to fit on the table, beside its name. Their words stay as large as they are.
        Object.Scale = new(running.Count > 1 ? 0.8f : 1);
        foreach (var effect in running) Add(effect, effects, texts, claim);
    }

    void Add(ActiveEffect effect, ActiveEffectService effects, LocalizationService texts, Action<string> claim)
    {
        var button = Object.AddPlace(Height).Add<Button>(effect.id).Fill();
        var face = button.Face = button.Object.Add("Face").Fill();
        face.Add<Image>("Light").Show(Look.Counter).Size(58, 58).At(Corner.Top);
        var usual = effect.IsCollectable ? "Gift" : "BoostersGenericSmall";
        face.AddPicture($"{effect.config.properties.GetValueOrDefault("prefabUrl")}|{usual}", 44).At(Corner.Top, 0, -7);
        var badge = face.AddBadge().At(Corner.TopRight, -4, 4);
        var left = face.AddCountdown($"home.shortcuts.{effect.id}.countdown").At(Corner.Bottom);
        left.HasClock = false;
        left.Object.Get<Line>()!.Padding = new(6, 0);
        left.Object.Scale = badge.Object.Scale = new(1 / Object.Scale.X);
        button.WithFeedback().OnClick(() =>
        {
            if (effect.IsCollectable && effect.DisplayTs <= effects.Now) claim(effect.id);
            else if (texts.HasContent($"effects.{effect.id}")) button.Explain($"effects.{effect.id}");
        });
        if (effect.DisplayTs > effects.Now) left.Show(effect.DisplayTs!.Value).Finished.AddListener(Ready);
        else Ready();

        void Ready()
        {
            left.Hidden(effect.IsCollectable);
            badge.Show(effect.IsCollectable ? "!" : "");
        }
    }

    /// <summary>The picture of an effect, where its present flies from.</summary>
    public IPlaced? PictureOf(string id) => Object.Named(id);
}

sealed class ShowEffectsCommand(
    HomeView home, ActiveEffectService effects, LimitedConsecutiveBonusService bonuses, AnswerTimeout timeout, Earnings earnings,
    RewardPictures pictures, LocalizationService texts)
    : ICommand<SceneReadyAction>, ICommand<ActiveEffectsChangedAction>, ICommand<ClaimedLimitedConsecutiveBonusAction>,
        ICommand<FailedLimitedConsecutiveBonusClaimAction>
{
    EffectsAtHome Corner => home.Table.Child("Effects")?.Get<EffectsAtHome>() ?? home.Table.Add<EffectsAtHome>("Effects");

    public void Execute(AppState state, SceneReadyAction action) => Show();
    public void Execute(AppState state, ActiveEffectsChangedAction action) => Show();

    void Show() => Corner.Show(effects, texts, id => timeout.For(bonuses.Claim(id)).Forget());

    public void Execute(AppState state, ClaimedLimitedConsecutiveBonusAction action) =>
        earnings.Bring(Corner.PictureOf(action.bonus.bonusId) ?? Corner, [action.bonus.grantedItem!], pictures.Of).Forget();

    /// <summary>The present wasn't ready, so the server is asked again when it will be.</summary>
    public void Execute(AppState state, FailedLimitedConsecutiveBonusClaimAction action)
    {
        home.Table.Tell("presents.refused");
        effects.Update().Forget();
    }
}
