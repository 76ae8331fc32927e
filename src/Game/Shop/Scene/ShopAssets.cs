namespace GinRummy.Game;

/// <summary>Pictures and panels of what is sold. An item without its picture is sold anyway, and the developers are told.</summary>
sealed class ShopAssets(IAssetManager assets, ITrackingService tracking)
{
    public async Task Show(Image image, string name)
    {
        try { await image.Show(assets.Get<Picture>(name)); }
        catch (Exception error) { Report("UpdateList", name, error); }
    }

    /// <summary>Null: this version of the game doesn't have it.</summary>
    public async Task<ViewTemplate?> FindTemplate(string name)
    {
        try { return await assets.Get<ViewTemplate>(name); }
        catch (Exception error)
        {
            Report("AddShopOfferItem", name, error);
            return null;
        }
    }

    void Report(string step, string name, Exception error)
    {
        Log.Warn($"The shop shows something without {name}: {error.Message}");
        tracking.Track("Shop_Error_Tracing", 0, new() { ["error"] = $"ShopSceneView: {step}: exception: {error.Message}" });
    }
}
