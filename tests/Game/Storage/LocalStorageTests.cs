namespace GinRummy.Game.Tests;

public sealed class LocalStorageTests : IDisposable
{
    static readonly Token token = new("Bearer", 3600.5f, "head.claims.tail", 1_768_507_200, new("f", "e", "r", "i", "player-7", "t"));

    readonly string folder = Directory.CreateTempSubdirectory("gin-test").FullName;
    public void Dispose() => Directory.Delete(folder, true);

    string File => Path.Combine(folder, "preferences.json");

    /// <summary>The storage of a game that has just been started.</summary>
    LocalStorage Start() => new(new Preferences(File), new Device(folder), new DateTimeProvider());

    string OnDisk => string.Concat(Directory.GetFiles(folder, "preferences*").Select(System.IO.File.ReadAllText));

    [Fact]
    public void Settings_have_their_defaults_and_survive_a_restart()
    {
        var storage = Start();
        Assert.Equal(
            (false, false, false, true, CardLayout.Straight, PerformanceMode.High, -1, "NONE", 0, null),
            (storage.GetMusicMuted(), storage.GetCrmMessagesBlocked(), storage.GetMeldProtection(), storage.IsMeldProtectionTutorialEnabled(),
                storage.GetCardLayout(), storage.GetPerformanceMode(), storage.GetClientVersion(), storage.GetThirdPartyTokenProvider(),
                storage.GetLastSessionTimestamp(), storage.GetSelectedEnvironment()));
        storage.SetMusicMuted(true);
        storage.SetCardLayout(CardLayout.Arch);
        storage.SetSelectedEnvironment(RuntimeConfigType.Staging);
        storage.SetLastSessionTimestamp(1_768_507_200);
        storage = Start();
        Assert.Equal((true, CardLayout.Arch, RuntimeConfigType.Staging, 1_768_507_200),
            (storage.GetMusicMuted(), storage.GetCardLayout(), storage.GetSelectedEnvironment(), storage.GetLastSessionTimestamp()));
        storage.SetString("cardLayout", "7");
        storage.SetString("PerformanceMode", "Medium");
        Assert.Equal((CardLayout.Straight, PerformanceMode.Low), (storage.GetCardLayout(), storage.GetPerformanceMode()));
    }

    [Fact]
    public void Logins_can_be_read_by_the_game_only_and_outlive_a_reset()
    {
        var facebook = new FacebookAccessToken("fb-secret", "4711", new(2026, 3, 1, 0, 0, 0, DateTimeKind.Utc), ["email", "friends"], null, "facebook");
        var storage = Start();
        storage.SetClientId("me");
        storage.SetToken(token);
        storage.SetFacebookToken(facebook);
        storage.SetAppleLoginData(new("apple-user", null, "apple-secret"));
        storage.SetActiveThirdPartyToken(new("FB", "fb-secret"));
        storage = Start();
        Assert.Equal(token, storage.GetToken());
        Assert.Equivalent(facebook with { lastRefresh = DateTime.UnixEpoch }, storage.GetFacebookToken());
        Assert.Equal(new("apple-user", null, "apple-secret"), storage.GetAppleConnectData());
        Assert.Equal(("FB", "fb-secret"), (storage.GetThirdPartyTokenProvider(), storage.GetThirdPartyTokenString()));
        Assert.All(["claims", "secret", "player-7", "4711"], text => Assert.DoesNotContain(text, OnDisk));

        storage.Clear();
        Assert.Equal(("NONE", null, default), (storage.GetThirdPartyTokenProvider(), storage.GetFacebookToken(), storage.GetAppleConnectData()));
        Assert.False(storage.HasClientId() || storage.HasToken());
        storage.SetClientId("me");
        Assert.Equal(token, storage.GetToken());
    }

    [Fact]
    public void Plain_logins_of_earlier_versions_are_read_and_encrypted()
    {
        var before = new Preferences(File);
        before.Set("clientId", "me");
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
    public void A_power_cut_loses_the_last_change_and_a_lost_key_the_login_but_nothing_the_player()
    {
        var storage = Start();
        storage.SetClientId("me");
        storage.SetToken(token);
        storage.SetMusicMuted(true);
        var whole = System.IO.File.ReadAllBytes(File);
        for (var length = 0; length < whole.Length; length += 7)
        {
            System.IO.File.WriteAllBytes(File, whole[..length]);
            storage = Start();
            Assert.Equal(("me", token, false), (storage.GetClientId(), storage.GetToken(), storage.GetMusicMuted()));
        }
        System.IO.File.WriteAllText(Path.Combine(folder, "secret-key"), "");
        storage = Start();
        Assert.Equal(("me", null, false), (storage.GetClientId(), storage.GetToken(), storage.HasToken()));
        storage.SetToken(token);
        Assert.Equal(token, Start().GetToken());
    }
}
