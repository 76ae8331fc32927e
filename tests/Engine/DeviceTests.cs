namespace GinRummy.Engine.Tests;

public sealed class DeviceTests : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory().FullName;

    string File => Path.Combine(folder, "preferences.json");

    [Fact]
    public void Preferences_keep_each_kind_of_value()
    {
        var before = new Preferences(File);
        before.Set("coins", -5);
        before.Set("volume", 0.1f);
        before.Set("name", "Zoë \"Z\"\n");
        before.Set("gone", 1);
        before.Delete("gone");
        before.Save();
        before.Set("unsaved", 1);

        var after = new Preferences(File);
        Assert.Equal((-5, 0.1f, "Zoë \"Z\"\n"), (after.GetInt("coins"), after.GetFloat("volume"), after.GetText("name")));
        Assert.Equal((7, "x"), (after.GetInt("name", 7), after.GetText("coins", "x")));
        Assert.False(after.Has("gone") || after.Has("unsaved"));
        if (!OperatingSystem.IsWindows())
            Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite, System.IO.File.GetUnixFileMode(File));
        after.DeleteAll();
        after.Save();
        Assert.False(new Preferences(File).Has("coins"));
    }

    [Fact]
    public void A_truncated_file_loses_only_the_last_change()
    {
        var preferences = new Preferences(File);
        preferences.Set("first", 1);
        preferences.Save();
        preferences.Set("second", 2);
        preferences.Save();
        System.IO.File.WriteAllBytes(File, System.IO.File.ReadAllBytes(File)[..^5]);
        for (var round = 0; round < 2; round++)
        {
            preferences = new Preferences(File);
            Assert.Equal(1, preferences.GetInt("first"));
            preferences.Set("third", round);
            preferences.Save();
        }
    }

    [Fact]
    public async Task Changes_made_during_a_save_are_kept()
    {
        var (preferences, isOver) = (new Preferences(File), false);
        var saving = Task.Run(() => { while (!Volatile.Read(ref isOver)) preferences.Save(); }, TestContext.Current.CancellationToken);
        for (var i = 1; i <= 200_000; i++)
        {
            preferences.Set("round", i);
            if (i % 2 == 0) preferences.Delete("odd");
            else preferences.Set("odd", i);
            Assert.Equal((i, i % 2 != 0), (preferences.GetInt("round"), preferences.Has("odd")));
        }
        Volatile.Write(ref isOver, true);
        await saving;
        preferences.Save();
        Assert.Equal((200_000, false), (new Preferences(File).GetInt("round"), new Preferences(File).Has("odd")));
    }

    [Fact]
    public void A_failed_save_is_reported_once_and_made_up_for_later()
    {
        var (preferences, complaints) = (new Preferences(Path.Combine(folder, "later", "preferences.json")), 0);
        preferences.Unsaved += _ => complaints++;
        for (var coins = 1; coins <= 3; coins++)
        {
            preferences.Set("coins", coins);
            Assert.False(preferences.Save());
        }
        Assert.Equal(1, complaints);
        Directory.CreateDirectory(Path.Combine(folder, "later"));
        Assert.True(preferences.Save());
        Assert.Equal(3, new Preferences(Path.Combine(folder, "later", "preferences.json")).GetInt("coins"));
    }

    [Fact]
    public async Task A_file_that_another_program_has_open_for_a_moment_is_waited_for()
    {
        var preferences = new Preferences(File);
        preferences.Unsaved += error => Assert.Fail(error.Message);
        for (var coins = 1; coins <= 4; coins++)
        {
            var scanning = coins % 2 == 0 ? Scan() : Task.CompletedTask;
            preferences.Set("coins", coins);
            Assert.True(preferences.Save());
            await scanning;
            scanning = Scan();
            Assert.Equal(coins, new Preferences(File).GetInt("coins"));
            await scanning;
        }

        // On a thread of its own, or a busy machine could make it longer than anybody waits.
        Task Scan()
        {
            var scanner = new FileStream(File, FileMode.Open, FileAccess.ReadWrite, FileShare.None);
            return Task.Factory.StartNew(() =>
            {
                Thread.Sleep(200);
                scanner.Dispose();
            }, TaskCreationOptions.LongRunning);
        }
    }

    [Fact]
    public void The_device_has_a_unique_id_and_opens_only_web_pages()
    {
        var device = new Device(folder);
        Assert.Equal(32, device.Id.Length);
        Assert.Equal(device.Id, new Device(folder).Id);
        Assert.All([device.Model, device.System, device.Language, device.Culture, device.AppVersion], Assert.NotEmpty);
        foreach (var address in new[] { "file:///etc/passwd", "javascript:alert(1)", "/bin/sh", "http://", "steam://run/1", "" })
            Assert.False(Device.Open(address));
    }

    [Fact]
    public void Nobody_else_can_open_the_folder_that_the_game_makes_and_a_chosen_one_stays_as_it_was()
    {
        if (OperatingSystem.IsWindows()) return;
        const UnixFileMode Private = UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute;
        Assert.Equal(Private, System.IO.File.GetUnixFileMode(new Device(Path.Combine(folder, "new")).DataFolder));
        var shared = Directory.CreateDirectory(Path.Combine(folder, "shared"), Private | UnixFileMode.OtherExecute).FullName;
        Assert.Equal(Private | UnixFileMode.OtherExecute, System.IO.File.GetUnixFileMode(new Device(shared).DataFolder));
    }

    public void Dispose() => Directory.Delete(folder, recursive: true);
}
