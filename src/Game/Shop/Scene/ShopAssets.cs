namespace GinRummy.Game;

/// <summary>Pictures and panels of what is sold. An item without its picture is sold anyway, and the developers are told.</summary>
sealed class ShopAssets(IAssetManager assets, RewardPictures pictures, ITrackingService tracking)
{
    readonly HashSet<string> missing = [];

    /// <param name="item">What the picture shows, if that is a single item.</param>
    public async Task Show(Image image, string name, string? item = null)
    {
        pictures.Show(image, pictures.Of(item ?? "", name), item);
        try { await image.Stage.Pictures.Load(name); }
        catch (Exception error) { Report("UpdateList", name, error); }
    }

    public string PictureOf(string item) => pictures.Of(item);

    public string IconOf(DailyGoods goods) => goods.IconIn(pictures);

    /// <summary>What a tile is built on. Null: this version of the game doesn't have it.</summary>
    public Task<ViewTemplate?> FindTemplate(string name) => Find(name, "UpdateList");

    /// <inheritdoc cref="FindTemplate"/>
    public Task<ViewTemplate?> FindOfferTemplate(string name) => Find(name, "AddShopOfferItem");

    async Task<ViewTemplate?> Find(string name, string step)
    {
        try { return await assets.Get<ViewTemplate>(name); }
        catch (Exception error)
        {
            Report(step, name, error);
            return null;
        }
    }

    void Report(string step, string name, Exception error)
    {
        if (!missing.Add(name)) return;
        Log.Warn($"The shop shows something without {name}: {error.Message}");
        tracking.Track("Shop_Error_Tracing", 0, new() { ["error"] = $"ShopSceneView: {step}: exception: {error.Message}" });
    }
}
