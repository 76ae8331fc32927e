namespace GinRummy.Game.Tests;

public sealed class LocalStorageTests : IDisposable
{
    static readonly Token Token = new("Bearer", 3600.5f, "head.claims.tail", 1_768_507_200, new("f", "e", "r", "i", "player-7", "t"));

    readonly string folder = Directory.CreateTempSubdirectory("gin-test").FullName;
    LocalStorage? running;

    public void Dispose()
    {
        running?.Dispose();
        Directory.Delete(folder, true);
    }

    string File => Path.Combine(folder, "preferences.json");

    /// <summary>Ends the game, and starts it again.</summary>
    LocalStorage Start()
    {
        running?.Dispose();
        var (preferences, device) = (new Preferences(File), new Device(folder));
        return running = new(preferences, new(device), device);
    }

    /// <summary>The player's id at the next start.</summary>
    string Player() => new ClientId(new Device(folder)).Value;

    string OnDisk => string.Concat(Directory.GetFiles(folder, "preferences*").Select(System.IO.File.ReadAllText));

    [Fact]
    public void Settings_have_their_defaults_and_survive_a_restart()
    {
        var storage = Start();
        Assert.Equal(
            (true, true, false, true, CardLayout.Straight, PerformanceMode.High, -1, "NONE", 0, null),
            (storage.Get(AudioSettings.Music), storage.Get(WorldSettings.CrmMessages), storage.Get(MatchSettings.MeldProtection),
                storage.Get(MatchSettings.MeldProtectionTutorial), storage.Get(MatchSettings.CardLayout),
                storage.Get(BootSettings.PerformanceMode),
                storage.GetClientVersion(), storage.GetThirdPartyTokenProvider(), storage.Get(BootSettings.LeftAt),
                storage.Get(WorldSettings.Address)));
        storage.Set(AudioSettings.Music, false);
        storage.Set(MatchSettings.CardLayout, CardLayout.Arch);
        storage.Set(LeagueSettings.LastPosition, 7);
        storage.Set(BootSettings.LeftAt, 1_768_507_200);
        storage = Start();
        Assert.Equal((false, CardLayout.Arch, 7, 1_768_507_200), (storage.Get(AudioSettings.Music), storage.Get(MatchSettings.CardLayout),
            storage.Get(LeagueSettings.LastPosition), storage.Get(BootSettings.LeftAt)));
        storage.Clear();
        Assert.Equal((true, 0), (storage.Get(AudioSettings.Music), storage.Get(LeagueSettings.LastPosition)));
    }

    [Fact]
    public void The_next_player_keeps_how_the_device_is_set_up_and_nothing_of_the_former_one()
    {
        var storage = Start();
        storage.Set(AudioSettings.Music, false);
        storage.Set(LeagueSettings.LastPosition, 7);
        storage.ForgetPlayer();
        Assert.Equal((false, 0), (Start().Get(AudioSettings.Music), running!.Get(LeagueSettings.LastPosition)));
    }

    [Fact]
    public void Settings_of_earlier_versions_keep_their_meaning()
    {
        var before = new Preferences(File);
        foreach (var (key, value) in new[] { ("musicMuted", 0), ("soundMuted", 1), ("CrmBlocked", 0), ("RestorePreviousUserDisabled", 1),
            ("lastLeaguePosition", 3) })
            before.Set(key, value);
        foreach (var (key, value) in new[] { ("sessionTimestamp", "1768507200"), ("runtimeConfigType", "Staging"), ("cardLayout", "7"),
            ("PerformanceMode", "Medium") })
            before.Set(key, value);
        before.Save();
        var storage = Start();
        Assert.Equal((false, true, false, true), (storage.Get(AudioSettings.Music), storage.Get(AudioSettings.Sound),
            storage.Get(WorldSettings.CrmMessages), storage.Get(WorldSettings.IsPreviousPlayerForgotten)));
        Assert.Equal((3, 1_768_507_200, RuntimeConfigType.Staging),
            (storage.Get(LeagueSettings.LastPosition), storage.Get(BootSettings.LeftAt), storage.Get(WorldSettings.World)));
        Assert.Equal((CardLayout.Straight, PerformanceMode.Low),
            (storage.Get(MatchSettings.CardLayout), storage.Get(BootSettings.PerformanceMode)));
    }

    [Fact]
    public void No_two_settings_share_a_key() => Assert.Distinct(Setting.All.Select(setting => setting.Key));

    [Fact]
    public void Logins_can_only_be_read_by_the_game_and_survive_a_reset()
    {
        var facebook = new FacebookAccessToken("fb-secret", "4711", new(2026, 3, 1, 0, 0, 0, DateTimeKind.Utc), ["email", "friends"], null,
            "facebook");
        var storage = Start();
        storage.SetToken(Token);
        storage.SetFacebookToken(facebook);
        storage.SetAppleLoginData(new("apple-user", null, "apple-secret"));
        storage.SetActiveThirdPartyToken(new("FB", "fb-secret"));
        storage = Start();
        Assert.Equal(Token, storage.GetToken());
        Assert.Equivalent(facebook with { lastRefresh = DateTime.UnixEpoch }, storage.GetFacebookToken(new()));
        Assert.Equal(new("apple-user", null, "apple-secret"), storage.GetAppleConnectData());
        Assert.Equal(("FB", "fb-secret"), (storage.GetThirdPartyTokenProvider(), storage.GetThirdPartyTokenString()));
        Assert.All(["claims", "secret", "player-7", "4711"], text => Assert.DoesNotContain(text, OnDisk));

        storage.Clear();
        Assert.Equal(("NONE", null, default),
            (storage.GetThirdPartyTokenProvider(), storage.GetFacebookToken(new()), storage.GetAppleConnectData()));
        Assert.Equal(Token, storage.GetToken());
    }

    [Fact]
    public void Plain_logins_of_earlier_versions_are_read_and_encrypted()
    {
        new ClientId(new Device(folder)).ReplaceAtNextStart("me");
        var before = new Preferences(File);
        before.Set("tokenDatame", "old.token");
        before.Set("tokenAuthorizationme", "Bearer");
        before.Set("tokenLifetimeme", 60.5f);
        before.Save();
        for (var start = 0; start < 2; start++)
        {
            Assert.Equal(new Token("Bearer", 60.5f, "old.token", 0, null), Start().GetToken());
            Assert.DoesNotContain("old.token", OnDisk);
        }
    }

    [Fact]
    public void A_power_cut_loses_the_last_change_and_a_lost_key_the_login_but_the_player_is_never_lost()
    {
        var (player, storage) = (Player(), Start());
        storage.SetToken(Token);
        storage.Dispose();
        storage.Set(AudioSettings.Music, false);
        storage.Dispose();
        var whole = System.IO.File.ReadAllBytes(File);
        for (var length = 0; length < whole.Length; length += 7)
        {
            System.IO.File.WriteAllBytes(File, whole[..length]);
            storage = Start();
            Assert.Equal((player, Token, true), (Player(), storage.GetToken(), storage.Get(AudioSettings.Music)));
        }
        System.IO.File.WriteAllText(Path.Combine(folder, "secret-key"), "");
        storage = Start();
        Assert.Equal((player, null, false), (Player(), storage.GetToken(), storage.HasToken()));
        storage.SetToken(Token);
        Assert.Equal(Token, Start().GetToken());
    }

    [Fact]
    public void The_player_keeps_their_identity_whatever_happens_to_the_settings()
    {
        // The id is stored twice, so either file can be damaged or missing.
        new ClientId(new Device(folder)).ReplaceAtNextStart("an old friend");
        var (id, copy) = (Path.Combine(folder, "client-id"), Path.Combine(folder, "client-id.copy"));
        foreach (var file in new[] { id, copy })
            foreach (var rest in new[] { "an old fr", "an old frienc", "", "\0\0\0\0", null })
            {
                if (rest == null) System.IO.File.Delete(file);
                else System.IO.File.WriteAllText(file, rest);
                Assert.Equal("an old friend", Player());
            }

        System.IO.File.Delete(copy);
        foreach (var rest in new[] { "", "\0\0\0\0" })
        {
            System.IO.File.WriteAllText(id, rest);
            Assert.Throws<InvalidDataException>(Player);
        }
    }
}
