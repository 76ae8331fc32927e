namespace GinRummy.Game;

/// <summary>What the server says about adverts: whether there are any, where, and how often.</summary>
sealed class AdvertisingService(
    Queries queries, Mutations mutations, IAdvertisingProvider network, Adverts adverts, InterstitialService interstitials,
    RewardedVideoService videos)
{
    static readonly Query<AllUserData> Query = Document.Query<AllUserData>("advertisement");

    const string
        Displayed = $$"""mutation {adsUpdateDisplayed { {{AdvertisingDTO.Fields}} } }""",
        Personalized = "mutation ($accepted: Boolean!) { adsUpdatePersonalized(accepted:$accepted)}",
        Campaign = "mutation ($fromId: String!) { adsUpdateFromId(fromId:$fromId)}";

    /// <summary>What the server says, and whether the player has answered since.</summary>
    bool isUndecided, hasAnswered;

    /// <summary>The player can decide about personalised adverts, and hasn't done so yet.</summary>
    public bool IsConsentPending => isUndecided && !hasAnswered;

    /// <summary>Takes over what the server says about adverts. Data without a word on personalised adverts is ignored.</summary>
    public void SetData(AdvertisingDTO? data)
    {
        if (string.IsNullOrEmpty(data?.personalized)) return;
        isUndecided = data.personalized == AdsPersonalizedState.Pending;
        adverts.IsPersonalized = data.personalized == AdsPersonalizedState.Accepted;
        interstitials.SetData(data.interstitials);
        videos.SetData(data.video?.config?.adUnitTypes ?? []);
    }

    public Task RequestUpdateConfig() =>
        Update(queries.Ask(new(Query), (AllUserData data) => data.me?.advertisement ?? new(), name: "UpdateAdsConfig"));

    /// <summary>Tells the server that an advert was shown, and learns when the next one may follow.</summary>
    public Task SendAdsUpdateDisplayed() =>
        Update(mutations.Ask(new GraphQlRequest(Displayed), (Answer answer) => answer.adsUpdateDisplayed ?? new()));

    /// <summary>A server without adverts may leave them out of its answer.</summary>
    async Task Update(Task<AdvertisingDTO> answer)
    {
        try { SetData(await answer); }
        catch (ResponseException) { }
    }

    /// <summary>
    /// Sends whether the player wants personalised adverts to the server, and then to the advert network. If the server refuses, the
    /// player is asked again.
    /// </summary>
    /// <returns>Whether the server has accepted that.</returns>
    public async Task<bool> SendAdsUpdatePersonalized(bool accepted)
    {
        hasAnswered = true;
        try
        {
            await mutations.Ask(new GraphQlRequest(Personalized, new { accepted }),
                (Answer answer) => answer.adsUpdatePersonalized ? answer : null);
        }
        catch (ResponseException)
        {
            hasAnswered = false;
            return false;
        }
        network.SetUserConsent(accepted);
        return true;
    }

    /// <summary>Tells the server which campaign brought the player. It may choose other adverts for them.</summary>
    public async Task SendCampaignId(string campaignId)
    {
        try
        {
            await mutations.Ask(new GraphQlRequest(Campaign, new { fromId = campaignId }),
                (Answer answer) => answer.adsUpdateFromId ? answer : null);
        }
        catch (ResponseException)
        {
            return;
        }
        await RequestUpdateConfig();
    }

    sealed record Answer(bool adsUpdatePersonalized = false, bool adsUpdateFromId = false, AdvertisingDTO? adsUpdateDisplayed = null);
}

static class AdsPersonalizedState
{
    public const string Accepted = "TRUE", Pending = "PENDING";
}

/// <summary>Takes over the server's data on adverts at the start and after each match.</summary>
sealed class AdvertisingCommand(AdvertisingService advertising) : ICommand<UserDataReadyAction>, ICommand<GameResultReadyAction>
{
    public void Execute(AppState state, UserDataReadyAction action)
    {
        advertising.SetData(action.userData.advertisement);
        // Players who needn't be asked get personalised adverts. A server that refuses that isn't asked again after each reload.
        if (action.isCounted && advertising.IsConsentPending && !AdsConsent.IsAsked(state))
            advertising.SendAdsUpdatePersonalized(true).Forget();
    }

    public void Execute(AppState state, GameResultReadyAction action) => advertising.SetData(action.gameResult.advertisement);
}

/// <summary>Some purchases turn adverts off: when the player gets such an item, the server is asked again what to show.</summary>
sealed class CheckAdsBlockItemBalanceCommand(AdvertisingService advertising, InterstitialService interstitials)
    : ICommand<InventoryItemBalanceChangedAction>
{
    public void Execute(AppState state, InventoryItemBalanceChangedAction action)
    {
        if (action.oldBalance != action.newBalance && interstitials.AdsBlockItems.Contains(action.item.name))
            advertising.RequestUpdateConfig().Forget();
    }
}
