namespace GinRummy.Game;

/// <summary>The rewards for duplicates, one after the other, with a pause between them.</summary>
sealed class DuplicatesPopup : PopupScreen<DuplicatesView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, ShowDuplicatesCommand>()
        .AddCommand<CollectionsChangedAction, ShowDuplicatesCommand>()
        .AddCommand<DuplicatesRestedAction, ShowDuplicatesCommand>()
        .AddCommand<CollectDuplicateRewardAction, CollectDuplicateRewardCommand>()
        .AddCommand<BackButtonAction, ClosePopupCommand>();

    protected override void Install(Bindings bindings) => bindings.AddBottomBar("collections");
}

sealed record CollectDuplicateRewardAction : Action;

/// <summary>The pause is over, and the next reward can be collected.</summary>
sealed record DuplicatesRestedAction : Action;

sealed class ShowDuplicatesCommand(DuplicatesView view) : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        if (!view.IsBusy) view.Show();
    }
}

sealed class CollectDuplicateRewardCommand(DuplicatesView view, CollectionsService collections, AnswerTimeout timeout, Popup popup,
    IEventStreamDispatcher events) : ICommand<CollectDuplicateRewardAction>
{
    public void Execute(AppState state, CollectDuplicateRewardAction action)
    {
        if (!view.IsBusy) Collect().Forget();
    }

    async Task Collect()
    {
        view.IsBusy = true;
        try
        {
            var goods = await timeout.For(collections.CollectDuplicateReward());
            events.Enqueue(new BadgesChangedAction());
            await view.Reveal(goods);
            events.Enqueue(new CollectionsDataOutdatedAction());
        }
        catch (OperationCanceledException) { }
        catch (CollectionsException error)
        {
            if (popup.IsOpen) events.Enqueue(new CollectionsErrorAction(CollectionsErrorId.AlbumGenericError, error.Message));
        }
        finally { view.IsBusy = false; }
        view.Show();
    }
}

sealed class DuplicatesView
{
    const float Seen = 0.9f;

    readonly SceneObject canvas, wheel;
    readonly Label text;
    readonly ProgressBar progress;
    readonly Button collect;
    readonly Countdown countdown;
    readonly Earnings earnings;
    readonly Popup popup;
    readonly CollectionsService collections;
    readonly CollectionsStyleService styles;
    readonly RewardPictures pictures;
    readonly LocalizationService texts;
    Image? next;
    List<DuplicateRewardSlotDTO> shown = [];
    bool movesOn;

    public DuplicatesView(
        SceneObject canvas, Popup popup, CollectionsService collections, CollectionsStyleService styles, RewardPictures pictures,
        LocalizationService texts, IEventStreamDispatcher events)
    {
        (this.canvas, this.popup, this.collections, this.styles, this.pictures, this.texts) =
            (canvas, popup, collections, styles, pictures, texts);
        var panel = canvas.AddDialog(480);
        panel.AddTitle("collections.duplicates.header");
        text = panel.AddBody("");
        wheel = panel.AddPlace(150);
        var place = panel.AddPlace(26);
        progress = place.AddProgressBar(Tone.Gem).Fill();
        countdown = panel.AddPlace(34).AddCountdown("collections.duplicates.cooldown.timer");
        countdown.AfterEnd(() => events.Enqueue(new DuplicatesRestedAction()));
        collect = panel.AddButton("collections.duplicates.button.collect.label")
            .OnClick(() => events.Enqueue(new CollectDuplicateRewardAction()));
        panel.AddCloseButton().OnClick(() => events.Enqueue(new BackButtonAction()));
        earnings = Earnings.Over(canvas);
    }

    public bool IsBusy
    {
        get => popup.IsBusy;
        set
        {
            popup.IsBusy = value;
            collect.SetBusy(value);
            canvas.Scene.RestBottomBar(value);
        }
    }

    public void Show()
    {
        if (canvas.IsLeft) return;
        earnings.Release();
        var points = collections.duplicates;
        texts.Describe(points);
        var isResting = points.IsResting(collections.Now);
        text.Text = texts.Say(isResting ? "collections.duplicates.cooldown.timer.label" : "collections.duplicates.info.text");
        progress.Show(points.Tally, texts.Say("collections.duplicates.progress.label"));
        countdown.Object.Parent!.Active = isResting;
        if (isResting) countdown.Show(points.collectCooldownUntilTs);
        collect.Interactable = collections.CanCollectDuplicates;
        ShowWheel(points);
    }

    /// <summary>
    /// Shows the next reward in the middle, between those before and after it. When a reward has been collected, they all move on.
    /// </summary>
    void ShowWheel(DuplicatesDTO points)
    {
        var (before, from) = (styles.style.duplicateRewards?.previous ?? 0, Math.Max(1, styles.style.duplicateRewards?.next ?? 1));
        var slots = points.Around(before, from);
        if (!movesOn && slots.SequenceEqual(shown)) return;
        shown = slots;
        wheel.DestroyChildren();
        next = null;
        // More than five are smaller.
        var scale = Math.Min(1, 5f / slots.Count);
        var (large, small, gap) = (scale * 124, scale * 66, scale * 8);
        var x = -(large + (slots.Count - 1) * (small + gap)) / 2;
        foreach (var (index, slot) in slots.Index())
        {
            var (isNext, size) = (index == before, index == before ? large : small);
            var light = wheel.Add<Image>("Reward").Show(isNext ? Look.Light : Look.Field).Size(size, size).At(x + size / 2, 0);
            var picture = light.Object.Add<Image>("Picture").Show(styles.GetDuplicateRewardImage(slot.type)).Fill(size * 0.12f);
            light.Object.Opacity = isNext ? 1 : index < before ? 0.3f : 0.7f;
            if (isNext) next = picture;
            if (movesOn)
            {
                light.Object.Shift = new(small + gap, 0);
                canvas.Stage.Tweens.Value(small + gap, 0, 0.35f, way => light.Object.Shift = new(way, 0), light).Ease(Easing.OutCubic);
                light.Object.Scale = new(isNext ? small / large : 1);
                light.ScaleTo(1, 0.35f).Ease(Easing.OutBack);
            }
            x += size + gap;
        }
        movesOn = false;
    }

    /// <summary>Shows the reward jumping out of its slot, and flying to where it belongs.</summary>
    public async Task Reveal(List<GoodsUpdate> goods)
    {
        if (canvas.IsLeft) return;
        earnings.Hold(goods);
        texts.Describe(collections.duplicates);
        progress.GlideTo(collections.duplicates.Tally, texts.Say("collections.duplicates.progress.label"));
        movesOn = true;
        if (next is { } place)
        {
            canvas.PlaySound("box-open");
            await place.ScaleTo(1.25f, 0.12f);
            if (canvas.IsLeft) return;
            _ = place.ScaleTo(0, 0.15f);
        }
        text.Text = texts.Say("collections.duplicates.open.header");
        var width = Math.Min(148, 450f / goods.Count);
        await Task.WhenAll(goods.Select(async (good, index) =>
        {
            var prize = wheel.AddPrize(pictures.Of(good.item.name), texts.NamePrize(good, "collections.duplicates.open.rewards"))
                .Size(width - 8, 150).At((index - (goods.Count - 1) / 2f) * width, 0);
            prize.Object.Lift = 1;
            prize.Object.Scale = new(0.3f);
            _ = prize.ScaleTo(1, 0.3f).Ease(Easing.OutBack).Then(() => canvas.PlaySound("reward"));
            foreach (var other in wheel.Children.Where(child => child.Name == "Reward")) _ = other.FadeTo(0, 0.15f);
            await canvas.Stage.Delay(Seen);
            await earnings.Collect(prize, good, pictures.Of, styles.FlightOf);
        }));
        await canvas.Stage.Delay(0.2f);
    }
}
