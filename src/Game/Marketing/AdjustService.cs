namespace GinRummy.Game;

/// <summary>Tells advertising companies what their adverts have led to. Each event has a token, which they issue.</summary>
sealed class AdjustService(RunTimeConfigService settings)
{
    readonly LoggedService line = new("Adjust");
    IReadOnlyDictionary<string, string> tokens = new Dictionary<string, string>();

    public void Start()
    {
        tokens = settings.CurrentConfig.adjustEvents;
        line.Start(settings.CurrentConfig.adjustToken);
    }

    public void TrackReachedLevelFour() => Track("levelFourReached");
    public void TrackPurchase(double price, string currency) => Track("purchase", new() { ["price"] = price, ["currency"] = currency });
    public void TrackPurchaseCanceled() => Track("purchaseCanceled");
    public void TrackFacebookConnect() => Track("facebookConnect");
    public void TrackGameStart() => Track("gameStart");
    public void TrackGameEnd() => Track("gameEnd");

    /// <param name="games">5, 10 or 15.</param>
    public void TrackGamesFinished(int games) => Track($"{games}GamesFinished");

    void Track(string name, Dictionary<string, object?>? details = null) =>
        line.Tell($"{name} ({tokens.GetValueOrDefault(name, "no token")})", details);
}

/// <summary>Tells another company when the game was first opened and when it is started, because it sells adverts for the game.</summary>
sealed class FacebookAppEvents : ICommand<NewRunTimeConfigAction>, ICommand<AppInstalledAction>, ICommand<AppStartedAction>
{
    readonly LoggedService line = new("Facebook");

    public void Execute(AppState state, NewRunTimeConfigAction action) => line.Start(action.runTimeConfig.facebookAppID);
    public void Execute(AppState state, AppInstalledAction action) => line.Tell("fb_mobile_first_app_launch");
    public void Execute(AppState state, AppStartedAction action) => line.Tell("fb_mobile_activate_app");
}

/// <summary>Counts how many players reach certain milestones.</summary>
sealed class FirebaseAnalyticsService
{
    readonly LoggedService line = new("Firebase");

    public void TrackGame5Played() => line.Tell("fifth_game_played");
    public void TrackLevel7Reached() => line.Tell("level_7_reached");
}

/// <summary>The id that identifies this device to advertisers, if it has one.</summary>
/// <param name="IsLimited">The player doesn't want to be tracked by adverts.</param>
readonly record struct AdvertisingInfo(string Id, bool IsLimited)
{
    public const string None = "00000000-0000-0000-0000-000000000000";
}

interface IAdvertisingHelper
{
    Task<AdvertisingInfo> GetInfo();
}

/// <summary>Computers have no advertising id.</summary>
sealed class NoAdvertisingId : IAdvertisingHelper
{
    public Task<AdvertisingInfo> GetInfo() => Task.FromResult(new AdvertisingInfo(AdvertisingInfo.None, IsLimited: true));
}
