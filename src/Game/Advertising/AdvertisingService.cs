namespace GinRummy.Game;

/// <summary>What the server says about adverts: whether there are any, where, and how often.</summary>
sealed class AdvertisingService(
    Questions questions, Changes changes, IAdvertisingProvider network, Adverts adverts, InterstitialService interstitials,
    RewardedVideoService videos)
{
    static readonly Query<AllUserData> Query = Document.Query<AllUserData>("advertisement");
    static readonly Mutation<AdvertisingDTO> Displayed = $$"""mutation {adsUpdateDisplayed { {{AdvertisingDTO.Fields}} } }""";

    const string
        Personalized = "mutation ($accepted: Boolean!) { adsUpdatePersonalized(accepted:$accepted)}",
        Campaign = "mutation ($fromId: String!) { adsUpdateFromId(fromId:$fromId)}";

    /// <summary>The player may choose whether adverts are chosen for them, and hasn't yet.</summary>
    public bool IsConsentPending { get; private set; }

    /// <summary>Takes over what the server says about adverts. Data that says nothing on personalised adverts changes nothing.</summary>
    public void SetData(AdvertisingDTO? data)
    {
        if (string.IsNullOrEmpty(data?.personalized)) return;
        IsConsentPending = data.personalized == AdsPersonalizedState.Pending;
        adverts.IsPersonalized = data.personalized == AdsPersonalizedState.Accepted;
        interstitials.SetData(data.interstitials);
        videos.SetData(data.video?.config?.adUnitTypes ?? []);
    }

    public Task RequestUpdateConfig() => Update(questions.Ask(new(Query), (AllUserData data) => data.me?.advertisement));

    /// <summary>Tells that an advert was shown, and hears when the next one may come.</summary>
    public Task SendAdsUpdateDisplayed() => Update(changes.Ask(Displayed));

    async Task Update(Task<AdvertisingDTO> answer)
    {
        try { SetData(await answer); }
        catch (ResponseException) { }
    }

    /// <summary>
    /// Sends whether the player wants personalised adverts to the server, and then to the advert network. If the server refuses, the
    /// player is asked again.
    /// </summary>
    public async Task SendAdsUpdatePersonalized(bool accepted)
    {
        IsConsentPending = false;
        try
        {
            await changes.Ask(new GraphQlRequest(Personalized, new { accepted }),
                (Answer answer) => answer.adsUpdatePersonalized ? answer : null);
        }
        catch (ResponseException)
        {
            IsConsentPending = true;
            return;
        }
        network.SetUserConsent(accepted);
        await RequestUpdateConfig();
    }

    /// <summary>Tells which campaign has brought the player. The server may have other adverts for them then.</summary>
    public async Task SendCampaignId(string campaignId)
    {
        try
        {
            await changes.Ask(new GraphQlRequest(Campaign, new { fromId = campaignId }),
                (Answer answer) => answer.adsUpdateFromId ? answer : null);
        }
        catch (ResponseException)
        {
            return;
        }
        await RequestUpdateConfig();
    }

    sealed record Answer(bool adsUpdatePersonalized = false, bool adsUpdateFromId = false);
}

static class AdsPersonalizedState
{
    public const string Accepted = "TRUE", Pending = "PENDING";
}

/// <summary>Follows what the server says at the start and after each match.</summary>
sealed class AdvertisingCommand(AdvertisingService advertising) : ICommand<UserDataReadyAction>, ICommand<GameResultReadyAction>
{
    public void Execute(AppState state, UserDataReadyAction action)
    {
        advertising.SetData(action.userData.advertisement);
        // Players who needn't be asked get personalised adverts.
        if (advertising.IsConsentPending && !AdsConsent.IsAsked(state)) advertising.SendAdsUpdatePersonalized(true).Forget();
    }

    public void Execute(AppState state, GameResultReadyAction action) => advertising.SetData(action.gameResult.advertisement);
}

/// <summary>Some purchases end the adverts: when the player has such an item, the server says anew what is shown.</summary>
sealed class CheckAdsBlockItemBalanceCommand(AdvertisingService advertising, InterstitialService interstitials)
    : ICommand<InventoryItemBalanceChangedAction>
{
    public void Execute(AppState state, InventoryItemBalanceChangedAction action)
    {
        if (action.oldBalance != action.newBalance && interstitials.AdsBlockItems.Contains(action.item.name))
            advertising.RequestUpdateConfig().Forget();
    }
}
