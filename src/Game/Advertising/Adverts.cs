namespace GinRummy.Game;

/// <summary>A place that an advert network fills.</summary>
/// <param name="Id">The network's name for the place.</param>
/// <param name="Names">What tracking calls the adverts there.</param>
/// <param name="Patience">How long it may take to fill, in seconds.</param>
/// <param name="IsPreloaded">An advert is loaded for it in advance.</param>
sealed record AdUnit(string Id, AdvertEvents Names, float Patience, bool IsPreloaded);

/// <summary>What the network says about one advert.</summary>
sealed record AdInfo(string creativeId, string networkName, string adUnitId);

/// <summary>The network has no advert, or couldn't show it.</summary>
sealed class AdvertException(string message) : Exception(message);

/// <summary>A network that provides adverts.</summary>
interface IAdvertisingProvider
{
    /// <summary>Whether this player may get personalised adverts.</summary>
    void SetUserConsent(bool hasUserConsent);

    /// <exception cref="AdvertException">There is none now.</exception>
    Task<AdInfo> Load(string adUnitId);

    /// <summary>Shows the advert that was loaded. Ends when the player has closed it.</summary>
    /// <param name="clicked">Called when the player taps the advert.</param>
    /// <returns>Whether it was watched to its end.</returns>
    /// <exception cref="AdvertException">It can't be shown.</exception>
    Task<bool> Show(string adUnitId, System.Action clicked);
}

enum AdvertEnd { Finished, Aborted, LoadingFailed, DisplayFailed, NotAllowed }

/// <summary>The tracking names for the steps of one type of advert.</summary>
sealed record AdvertEvents(string Requested, string Loaded, string Started, string Finished, string Aborted, string Failed, string Clicked,
    string Delay, string Length)
{
    public static readonly AdvertEvents
        Interstitial = new("Request_Interstitial", "Interstitial_Loaded", "Interstitial_Displayed", "Close_Interstitial",
            "Close_Interstitial", "Interstitial_Error", "Click_Interstitial", "ad_delay", "ad_length"),
        Video = new("Request_Video_Ad", "Video_Ad_Loaded", "Video_Ad_Started", "Video_Ad_Finished", "Abort_Video_Ad",
            "Video_Ad_Error", "Click_Video_Ad", "video_delay", "video_length");
}

/// <summary>Shows adverts, one at a time. However the network behaves, each advert ends exactly once.</summary>
sealed class Adverts(IAdvertisingProvider network, IServerTimeService serverTime, AudioManager audio, Dispatcher dispatcher,
    ITrackingService tracking, Stage stage)
{
    const float LeastPatience = 5, LongestPause = 60;

    readonly Dictionary<string, Task<AdInfo>> loads = [];

    /// <summary>The place whose advert the player is waiting for, or looking at.</summary>
    AdUnit? current;

    /// <summary>Whether the player gets personalised adverts.</summary>
    public bool IsPersonalized { get; set; }

    /// <summary>Loads an advert before it is needed. If that fails, it is loaded when it is needed.</summary>
    public async Task Preload(AdUnit unit)
    {
        try
        {
            if (unit.IsPreloaded) await Load(unit);
        }
        catch (AdvertException error)
        {
            Log.Info($"There is no advert for {unit.Id}: {error.Message}");
        }
    }

    /// <param name="source">What led to the advert, for tracking.</param>
    public async Task<AdvertEnd> Show(AdUnit unit, string source)
    {
        if (current != null) return AdvertEnd.NotAllowed;
        current = unit;
        AdvertEnd end;
        try { end = await LoadAndShow(unit, source); }
        finally
        {
            current = null;
            loads.Remove(unit.Id);
        }
        // A network that has just failed is only asked again when the next advert is wanted.
        if (end is AdvertEnd.Finished or AdvertEnd.Aborted) Preload(unit).Forget();
        return end;
    }

    async Task<AdvertEnd> LoadAndShow(AdUnit unit, string source)
    {
        var (names, from, personalized) = (unit.Names, ("open_from", (object)source), Personalized);
        AdInfo info;
        Track(names.Requested, from);
        var requested = serverTime.Now;
        try { info = await Load(unit); }
        catch (AdvertException) { return AdvertEnd.LoadingFailed; }
        var started = serverTime.Now;
        Track(names.Started, [from, personalized, (names.Delay, (long)(started - requested)), .. About()]);
        if (names == AdvertEvents.Video) audio.MuteMusic();
        try
        {
            var watched = await network.Show(unit.Id, () => Track(names.Clicked, [from, .. About()]));
            var name = watched ? names.Finished : names.Aborted;
            Track(name, name == names.Finished ? [from, personalized, Length(), .. About()] : [from, Length(), .. About()]);
            return watched ? AdvertEnd.Finished : AdvertEnd.Aborted;
        }
        catch (AdvertException error)
        {
            Log.Warn($"An advert can't be shown: {error.Message}");
            Track(names.Failed, [from, Length(), .. About()]);
            return AdvertEnd.DisplayFailed;
        }
        finally
        {
            if (!dispatcher.AppState.musicMuted) audio.UnMuteMusic();
        }

        (string, object) Length() => (names.Length, (long)(serverTime.Now - started));

        (string, object)[] About() => Describe(unit, info);
    }

    (string, object) Personalized => ("personalized_ad", IsPersonalized);

    static (string, object)[] Describe(AdUnit unit, AdInfo? info) =>
        [("creative_id", info?.creativeId ?? ""), ("network_name", info?.networkName ?? ""), ("ad_unit_id", unit.Id)];

    void Track(string name, params (string Name, object Value)[] parameters) =>
        tracking.Track(name, 1, parameters.ToDictionary(parameter => parameter.Name, object? (parameter) => parameter.Value));

    /// <summary>Loads an advert. Calls made while it is loading wait for the same one.</summary>
    Task<AdInfo> Load(AdUnit unit) =>
        loads.TryGetValue(unit.Id, out var known) && !known.IsFaulted ? known : loads[unit.Id] = LoadAndReport(unit);

    async Task<AdInfo> LoadAndReport(AdUnit unit)
    {
        AdInfo? info = null;
        try { return info = await LoadInTime(unit); }
        finally
        {
            // Of videos, only those are reported that a player is waiting for.
            if (current?.Id == unit.Id || unit.Names != AdvertEvents.Video)
                Track(unit.Names.Loaded, [Personalized, ("preload_successful", info != null), .. Describe(unit, info)]);
        }
    }

    /// <summary>Tries again and again, with longer and longer pauses, and once more when the time is up.</summary>
    async Task<AdInfo> LoadInTime(AdUnit unit)
    {
        var end = stage.Now + Math.Max(unit.Patience, LeastPatience);
        for (var pause = 2f; ; pause = Math.Min(2 * pause, LongestPause))
            try
            {
                return await network.Load(unit.Id).WaitAsync(TimeSpan.FromSeconds(Math.Max(0, end - stage.Now)), stage.Time);
            }
            catch (TimeoutException)
            {
                throw new AdvertException("The network doesn't answer.");
            }
            catch (AdvertException) when (stage.Now < end)
            {
                await stage.Delay(Math.Min(pause, (float)(end - stage.Now)));
            }
    }
}
