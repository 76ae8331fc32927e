using System.Text.Json;

namespace GinRummy.Game;

/// <summary>Where players of this device find updates and help.</summary>
sealed record DeviceConfig
{
    /// <summary>The page with new versions: a full address, or a path on the server.</summary>
    public string storeLink = "";

    /// <summary>The help page for players who can't update. Without one, there is no button for it.</summary>
    public string forcedUpdateHelpshiftPublishId = "";

    public static DeviceConfig Read() => ConfigFiles.Read<DeviceConfig>("AndroidDeviceConfig");
}

/// <summary>The files in assets/settings.</summary>
static class ConfigFiles
{
    public static T Read<T>(string name)
    {
        try { return Json.Read<T>(File.ReadAllText(Path.Combine(AppContext.BaseDirectory, "assets", "settings", name + ".json")))!; }
        catch (JsonException error)
        {
            throw new InvalidDataException($"assets/settings/{name}.json: {error.Message}", error) { Data = { ["IsSetting"] = true } };
        }
    }
}
