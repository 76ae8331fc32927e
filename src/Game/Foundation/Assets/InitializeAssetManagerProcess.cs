using System.Xml;

namespace GinRummy.Game;

/// <summary>As the game starts, tells the asset manager which bundles there are on the web.</summary>
sealed class InitializeAssetManagerProcess(AssetManager assets, MediaFiles media)
{
    /// <summary>Returns false if the game can't start; the reason is in the log.</summary>
    /// <param name="configUrl">The configuration's path on the media server.</param>
    /// <param name="read">Called when the configuration has arrived.</param>
    public async Task<bool> Execute(string mediaUrl, string configUrl, System.Action read)
    {
        string config;
        try { config = await media.Load(mediaUrl, configUrl); }
        catch (HttpRequestException error)
        {
            Log.Warn("could not load AssetManger config error was " + error.Message);
            return false;
        }
        read();
        assets.AddRuntimeProperty("platform", TrackingUtility.GetPlatform());
        try { await assets.Initialize(config, [], mediaUrl, "gin"); }
        catch (Exception error) when (error is XmlException or InvalidDataException or ArgumentException or HttpRequestException)
        {
            Log.Warn("failed to initialize AssetManager: " + error.Message);
            return false;
        }
        return true;
    }
}

/// <summary>Path of the asset manager's own configuration, below the media address.</summary>
sealed record AssetManagerConfig { public string? url; }

partial record VelloranConfiguration { public AssetManagerConfig? asset_manager_config; }

partial struct AppState { public string? assetManagerConfigUrl; }

sealed class AssetManagerConfigReducer : IReducer<UserDataReadyAction>
{
    public AppState Reduce(AppState state, UserDataReadyAction action) =>
        state with { assetManagerConfigUrl = action.configuration.asset_manager_config?.url ?? state.assetManagerConfigUrl };
}
