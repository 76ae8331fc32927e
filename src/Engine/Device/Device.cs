using System.ComponentModel;
using System.Diagnostics;
using System.Globalization;
using System.Net;
using System.Net.NetworkInformation;
using System.Reflection;
using System.Runtime.InteropServices;
using SDL;

namespace GinRummy.Engine;

public enum DeviceKind { Unknown, Handheld, Console, Desktop }

/// <summary>What the game may know about the machine it runs on. Facts about the screen are with the <see cref="Stage"/>.</summary>
public sealed class Device
{
    static readonly Lazy<string> ModelName = new(ReadModel);

    readonly Lazy<string> id;
    readonly Lazy<byte[]> secretKey;

    /// <param name="folder">Where the game keeps its files; by default the <see cref="UsualFolder"/>.</param>
    public Device(string? folder = null)
    {
        DataFolder = folder ?? UsualFolder;
        MakeFolder(DataFolder);
        id = new(ReadId);
        // A folder that the caller has chosen holds its key as well, so nothing of it is left in the system's key store.
        secretKey = new(() => Engine.SecretKey.Load(Path.Combine(DataFolder, "secret-key"), usesKeyStore: folder == null));
    }

    /// <summary>The place that the system gives to this user's programs. It may not be there yet.</summary>
    public static string UsualFolder => Path.Combine(
        Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify), "GinRummy");

    /// <summary>
    /// Makes the folder if it isn't there yet. Nobody else on this machine can open it. But one that the player has chosen may have been
    /// there before, with other things in it, so its rights stay as they are.
    /// </summary>
    public static void MakeFolder(string folder)
    {
        if (OperatingSystem.IsWindows())
        {
            Directory.CreateDirectory(folder);
            return;
        }
        const UnixFileMode Private = UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute;
        Directory.CreateDirectory(folder, Private);
        try
        {
            // Earlier versions let others read it.
            if (folder == UsualFolder && File.GetUnixFileMode(folder) != Private) File.SetUnixFileMode(folder, Private);
        }
        // It belongs to somebody else, or the disk knows no rights.
        catch (Exception error) when (error is IOException or UnauthorizedAccessException) { }
    }

    public string DataFolder { get; }

    /// <summary>Names this installation. It stays the same until the data folder is deleted.</summary>
    public string Id => id.Value;

    /// <summary>
    /// 256 random bits to encrypt what nobody should read in the game's files. The key itself is kept elsewhere, or in a file that only its
    /// owner can read.
    /// </summary>
    public byte[] SecretKey => secretKey.Value;

    public string AppVersion { get; } =
        (Assembly.GetEntryAssembly() ?? typeof(Device).Assembly).GetName().Version is { } version ? version.ToString(3) : "1.0.0";

    public string Model => ModelName.Value;
    public DeviceKind Kind => DeviceKind.Desktop;
    public string System => RuntimeInformation.OSDescription;

    /// <summary>In English, such as "German".</summary>
    public string Language
    {
        get
        {
            var culture = CultureInfo.CurrentUICulture;
            while (!culture.IsNeutralCulture && culture.Parent.Name != "") culture = culture.Parent;
            return culture.Name == "" ? "English" : culture.EnglishName;
        }
    }

    public string Culture => CultureInfo.CurrentCulture.Name is { Length: > 0 } name ? name : "en-US";

    /// <summary>From 0 to 1; null on a machine without a battery.</summary>
    public float? BatteryLevel => Power.Percent is >= 0 and var percent ? percent / 100f : null;
    public bool IsCharging => Power.State is SDL_PowerState.SDL_POWERSTATE_CHARGING or SDL_PowerState.SDL_POWERSTATE_CHARGED;

    /// <summary>Whether messages reach the player while the game isn't running. On a computer none do.</summary>
    public bool TakesPushes => false;

    /// <summary>Whether there is a network. If the system can't tell, it says yes.</summary>
    public bool IsOnline
    {
        get
        {
            try { return NetworkInterface.GetIsNetworkAvailable(); }
            catch (Exception error) when (IsUnlistable(error)) { return true; }
        }
    }

    /// <summary>All connections, with their addresses if they are up. Empty if the system can't tell.</summary>
    public IReadOnlyList<(string Name, IPAddress[] Addresses)> Networks
    {
        get
        {
            try
            {
                return [.. NetworkInterface.GetAllNetworkInterfaces().Select(network => (network.Name,
                    network.OperationalStatus is OperationalStatus.Up or OperationalStatus.Unknown
                        ? network.GetIPProperties().UnicastAddresses.Select(entry => entry.Address).ToArray() : []))];
            }
            catch (Exception error) when (IsUnlistable(error)) { return []; }
        }
    }

    /// <summary>
    /// Shows a web page in the player's browser, or starts an email. Any other address is refused: it could start a program.
    /// </summary>
    public static bool Open(string address)
    {
        if (!Uri.TryCreate(address, UriKind.Absolute, out var uri)) return false;
        if (!(uri.Scheme is "http" or "https" && uri.Host != "" || uri.Scheme == "mailto")) return false;
        try
        {
            // The system finds the browser; the address is passed on as it is, without a shell.
            Process.Start(new ProcessStartInfo(uri.AbsoluteUri) { UseShellExecute = true })?.Dispose();
            return true;
        }
        catch (Exception error) when (error is Win32Exception or PlatformNotSupportedException or FileNotFoundException)
        {
            return false;
        }
    }

    /// <summary>.NET can't list the networks, such as when one vanishes just then.</summary>
    static bool IsUnlistable(Exception error) => error is NetworkInformationException or ArgumentException or IOException;

    static unsafe (SDL_PowerState State, int Percent) Power
    {
        get
        {
            int seconds, percent;
            var state = SDL3.SDL_GetPowerInfo(&seconds, &percent);
            return (state, percent);
        }
    }

    string ReadId()
    {
        var file = Path.Combine(DataFolder, "device-id");
        if (Guid.TryParse(SafeFile.ReadOrMake(file, MakeId), out var known)) return known.ToString("N");
        // The file is damaged. No player could be found by this id anyway, so a new one will do.
        var made = MakeId();
        SafeFile.Write(file, made);
        return made;

        static string MakeId() => Guid.NewGuid().ToString("N");
    }

    static string ReadModel()
    {
        try
        {
            var name = string.Join(' ', from file in new[] { "sys_vendor", "product_name" }
                                        let path = "/sys/devices/virtual/dmi/id/" + file
                                        // Only Linux has them, and not on every machine.
                                        where File.Exists(path)
                                        select File.ReadAllText(path).Trim()).Trim();
            if (name != "") return name;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException) { }
        return $"{(OperatingSystem.IsMacOS() ? "Mac" : "PC")} {RuntimeInformation.OSArchitecture}";
    }
}
