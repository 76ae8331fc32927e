namespace GinRummy.Game;

/// <summary>Explains the current mission: what to do, and what each step brings.</summary>
sealed class ClubMissionInfoPopup : PopupScreen<ClubMissionInfoView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, ShowClubMissionCommand>()
        .AddCommand<ClubMemberKickedInfoConfirmedAction, ClosePopupCommand>()
        .AddCommand<BackButtonAction, ClosePopupCommand>();
}

partial class PopupNames
{
    public const string ClubMissionInfo = "Popup_Clubs_Mission_Info", ClubMissionReward = "Popup_Clubs_MissionReward";
}

sealed class ClubMissionInfoView
{
    const float RowHeight = 76;

    readonly SceneObject panel;
    readonly Popup popup;
    readonly LocalizationService texts;
    readonly ClubMissionPictures pictures;

    public ClubMissionInfoView(SceneObject canvas, Popup popup, LocalizationService texts, ClubMissionPictures pictures)
    {
        (this.popup, this.texts, this.pictures) = (popup, texts, pictures);
        panel = canvas.AddDialog(500);
    }

    public void Show(ClubMissionDTO mission)
    {
        texts.Describe(mission);
        panel.AddTitle(texts.Say("clubs.mission.panel.missionName"));
        panel.AddBody(texts.Say("clubs.mission.info.body"));
        panel.AddPlace(22).AddProgressBar(Tone.Gold).Fill().SetProgress((float)mission.clubProgress / Math.Max(1, mission.Goal))
            .SetLabel(texts.CountProgress(mission.clubProgress, mission.Goal));
        var list = panel.AddRoom(mission.tiers.Length, most: 6, RowHeight);
        foreach (var tier in mission.tiers)
        {
            var counts = tier == mission.ReachedTier;
            var row = list.AddPlace(RowHeight);
            row.Add<Image>("Panel").Show(counts ? ClubLook.Own : Look.Field).Fill();
            var picture = row.Add<Image>("Reward").Size(58, 58).At(Corner.Left, 14);
            picture.Show(pictures.Of(tier));
            texts.Describe(tier);
            row.AddText(texts.Say("clubs.mission.checkPoint.goal"), Look.OnTab, Corner.Left)
                .Fill(88, 12, 48, 38).Fit = new(SingleLine: true, Shrinks: true);
            row.AddText(string.Join("   ", tier.rewards.Select(texts.DescribeLong)), Look.Note with { Colour = Look.Gold }, Corner.Left)
                .Fill(88, 38, 14, 12).Fit = new(SingleLine: true, Shrinks: true);
            if (counts) row.AddPicture("Check", 24).At(Corner.Right, -16);
        }
        panel.AddButton("clubs.mission.info.button").OnClick(popup.Close);
        panel.AddCloseButton().OnClick(popup.Close);
    }
}

sealed class ShowClubMissionCommand(ClubMissionInfoView view, Popup popup, ClubsService clubs, OnboardingService onboarding)
    : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        // The mission may have ended just now.
        if (clubs.CurrentMission is { } mission) view.Show(mission);
        else popup.Close();
        if (onboarding.IsDue(OnboardingFlag.ClubsMissionOnboarding)) onboarding.SetDone(OnboardingFlag.ClubsMissionOnboarding);
    }
}

/// <summary>A mission is over, and has a reward for the player.</summary>
sealed class ClubMissionRewardPopup : PopupScreen<ClubMissionRewardView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, ShowClubRewardCommand>()
        .AddCommand<BackButtonAction, ClosePopupCommand>()
        .AddCommand<ClubsMissionClaimButtonClickAction, ClubMissionClaimRewardCommand>();
}

sealed record ClubsMissionClaimButtonClickAction(string mission) : Action;

/// <summary>The player has their reward.</summary>
sealed record ClubsMissionRewardPopupClosedAction : Action;

sealed class ClubMissionRewardView
{
    readonly SceneObject canvas, panel;
    readonly LocalizationService texts;
    readonly StyleService styles;
    readonly RewardPictures pictures;
    readonly IEventStreamDispatcher events;
    readonly Lazy<Earnings> earnings;
    readonly Popup popup;
    SceneObject? prizes;
    Button? claim, close;

    public ClubMissionRewardView(SceneObject canvas, Popup popup, LocalizationService texts, StyleService styles, RewardPictures pictures,
        IEventStreamDispatcher events)
    {
        (this.canvas, this.popup, this.texts, this.styles, this.pictures, this.events) = (canvas, popup, texts, styles, pictures, events);
        panel = canvas.AddDialog(480);
        earnings = new(() => Earnings.Over(canvas));
    }

    /// <param name="best">The member who contributed most; null: they have left the club.</param>
    public void Show(ClubMissionDTO mission, ClubMemberInfoDTO? best)
    {
        texts.Describe(mission);
        texts.SetLocaleData(
            (LocaleDataKeys.ClubMissionProgress, mission.memberProgress), (LocaleDataKeys.ClubMissionTotal, mission.clubProgress),
            (LocaleDataKeys.ClubBestName, texts.NameOf(best?.user?.profile?.name)),
            (LocaleDataKeys.ClubBestProgress, mission.topContributor?.contribution ?? 0));
        panel.Celebrate();
        canvas.PlaySound("reward");
        panel.AddTitle("clubs.mission.reward.title").Colour = Look.Gold;
        panel.AddBody("clubs.mission.reward.body");
        prizes = panel.AddCells(128, 132, 16);
        foreach (var (i, reward) in mission.rewards.Index())
        {
            var picture = styles.Current.clubs?.mission?.rewards.Find(style => style.name == reward.name)?.image;
            texts.SetLocaleData((LocaleDataKeys.ClubPrize, reward.name), (LocaleDataKeys.ClubPrizeAmount, reward.amount));
            prizes.AddPrize(pictures.Of(reward.name, picture), texts.NameReward(reward)).Appear(i);
        }
        if (best?.user is { } player)
        {
            var row = panel.AddPlace(72);
            row.Add<Image>("Panel").Show(Look.Field).Fill();
            row.AddPlayer().Fill(14, 0, 90, 0).Show(texts.NameOf(player.profile?.name), player.profileUrls, "clubs.mission.reward.best");
            row.AddText(texts.LocalizeNumber(mission.topContributor!.contribution), Look.Heading, Corner.Right).Size(80, 30)
                .At(Corner.Right, -18);
        }
        claim = panel.AddButton("clubs.mission.reward.claim")
            .OnClick(() => events.Enqueue(new ClubsMissionClaimButtonClickAction(mission.id)));
        close = panel.AddCloseButton().OnClick(popup.Close);
        panel.WriteOnce(texts);
    }

    /// <summary>The reward is on its way, and the popup stays open until it arrives.</summary>
    public void SetBusy(bool busy = true)
    {
        popup.IsBusy = busy;
        claim?.SetBusy(busy);
        close?.Hidden(busy);
        if (busy) earnings.Value.Hold();
        else earnings.Value.Release();
    }

    /// <summary>Shows the reward flying to the player's counters, which then show the new balances.</summary>
    public async Task Celebrate(IEnumerable<Reward> goods)
    {
        if (!canvas.IsLeft && prizes != null) await earnings.Value.Collect(prizes, goods, pictures.Of,
            good => styles.Current.clubs?.mission?.rewards.Find(style => style.name == good)?.Flight);
        if (!canvas.IsLeft) earnings.Value.Release();
    }
}

partial class LocaleDataKeys
{
    public const string
        ClubMissionTotal = "clubs.mission.club.contribution.total",
        ClubBestName = "clubs.mission.topContributor.name",
        ClubBestProgress = "clubs.mission.topContributor.contribution.value",
        ClubPrize = "clubs.mission.prize.item",
        ClubPrizeAmount = "clubs.mission.prize.item.value";
}

sealed class ShowClubRewardCommand(ClubMissionRewardView view, Popup popup, ClubsService clubs) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        if (clubs.RewardedMission is { } mission) view.Show(mission, clubs.GetMember(mission.topContributor?.userId));
        else popup.Close();
    }
}

/// <summary>Claims the reward. If the server refuses, the player can try again.</summary>
sealed class ClubMissionClaimRewardCommand(
    ClubMissionRewardView view, Popup popup, ClubsService clubs, AnswerTimeout timeout, Stage stage, IEventStreamDispatcher events)
    : ICommand<ClubsMissionClaimButtonClickAction>
{
    const float Enjoyed = 0.8f;

    public void Execute(AppState state, ClubsMissionClaimButtonClickAction action) => Claim(action.mission).Forget();

    async Task Claim(string id)
    {
        view.SetBusy();
        try
        {
            var goods = await timeout.For(clubs.ClaimMissionReward(id));
            await view.Celebrate(goods.Select(good => good.reward));
            await stage.Delay(Enjoyed);
            popup.Close();
            // Not before it is closed: if another mission has brought a reward, the page now opens the popup again.
            events.Enqueue(new ClubsMissionRewardPopupClosedAction());
        }
        catch (ClubsException)
        {
            clubs.Refresh().Forget();
            view.SetBusy(false);
            // Whoever has left for a table finds the reward at their next visit.
            if (popup.IsOpen) events.Enqueue(new ShowGenericErrorAction(AppError.ClubMissionClaimFailed));
        }
        catch (OperationCanceledException) { popup.Close(); }
    }
}
