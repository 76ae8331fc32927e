using System.Xml;

namespace GinRummy.Game.Tests;

public sealed class AssetManagerTests : IDisposable
{
    readonly FileServer server = new();
    readonly GameStage game;

    public AssetManagerTests() => game = new(bindings =>
    {
        AssetInstaller.Install(bindings);
        bindings.Single(game => new WebRequests(server, game.Resolve<Stage>().Time));
        bindings.Template("Tile", parent => parent.Add("Tile"));
    });

    AssetManager Assets => game.Game.Resolve<AssetManager>();

    public void Dispose() => game.Dispose();

    /// <summary>Plays until a task has ended.</summary>
    Task<T> End<T>(Task<T> task, double secondsPerFrame = 0.1)
    {
        Await(task, secondsPerFrame);
        return task;
    }

    void Await(Task task, double secondsPerFrame = 0.1) => FileServer.Await(task, game.Test, secondsPerFrame);

    Task Start(string bundles, string repositories = "")
    {
        var task = Assets.Initialize($$"""
            <config xmlns="gin" id="test">
              <repositories><repository><id>media</id><url>{media}/bundles</url></repository>{{repositories}}</repositories>
              <bundles>{{bundles}}</bundles>
            </config>
            """, [], FileServer.Url, "gin");
        Await(task);
        return task;
    }

    const string Avatars = "<bundle><id>avatars</id><version>0.0.1</version></bundle>";

    [Fact]
    public async Task A_bundle_from_the_web_stays_on_the_device()
    {
        server.PutBundle("bundles/avatars/0.0.1", ("a.png", FileServer.Picture(20, 10)), ("more/b.txt", "Hello"u8.ToArray()));
        await Start(Avatars);
        var (first, second) = (Assets.Get<Picture>("a.png"), Assets.Get<Picture>("a.png"));
        Assert.Same(first, second);
        Assert.Equal((20, 10), ((await End(first)).Size.Width, (await first).Size.Height));
        Assert.Equal("Hello", await End(Assets.Get<string>("more/b.txt")));
        Assert.Equal(["bundles/avatars/0.0.1/a.png", "bundles/avatars/0.0.1/config.xml", "bundles/avatars/0.0.1/more/b.txt"],
            server.Requests.Order(StringComparer.Ordinal));

        server.Files.Clear();
        server.Requests.Clear();
        await Start(Avatars);
        Assert.Equal(20, (await End(Assets.Get<Picture>("a.png"))).Size.Width);
        Assert.Empty(server.Requests);
    }

    [Fact]
    public async Task A_damaged_file_is_rejected_and_downloaded_again()
    {
        server.PutBundle("bundles/avatars/0.0.1", ("a.txt", "right"u8.ToArray()), ("b.txt", "fine"u8.ToArray()));
        server.Put("bundles/avatars/0.0.1/a.txt", "wrong");
        await Start(Avatars);
        await Assert.ThrowsAsync<HttpRequestException>(() => End(Assets.Get<string>("a.txt"), secondsPerFrame: 2));
        server.Put("bundles/avatars/0.0.1/a.txt", "right");
        server.Requests.Clear();
        Assert.Equal("right", await End(Assets.Get<string>("a.txt")));
        Assert.Equal(["bundles/avatars/0.0.1/a.txt"], server.Requests);

        File.WriteAllText(Path.Combine(game.Folder, "bundles/avatars/0.0.1/a.txt"), "wrong");
        await Start(Avatars);
        Assert.Equal("right", await End(Assets.Get<string>("a.txt")));
    }

    [Fact]
    public async Task Pictures_can_be_loaded_even_if_the_disk_is_full()
    {
        File.WriteAllText(Path.Combine(game.Folder, "bundles"), "in the way");
        server.PutBundle("bundles/avatars/0.0.1", ("a.png", FileServer.Picture(4, 4)));
        await Start(Avatars);
        Assert.NotNull(await End(Assets.Get<Picture>("a.png")));
    }

    [Theory]
    [InlineData("../../../../x"), InlineData("..\\..\\..\\..\\x"), InlineData("../../../preferences.json")]
    public async Task No_path_leads_out_of_the_bundles(string path)
    {
        server.PutBundle("bundles/avatars/0.0.1", (path, "bad"u8.ToArray()));
        await Assert.ThrowsAsync<ArgumentException>(() => Start(Avatars));
        Assert.Throws<InvalidDataException>(() => game.Game.Resolve<StorageService>().Save("bundles/avatars/0.0.1/" + path, "bad"u8));
    }

    [Fact]
    public async Task Local_paths_do_not_lead_into_the_players_files()
    {
        var secret = Path.Combine(game.Folder, "secret");
        File.WriteAllText(secret, "secret");
        var address = new Uri(secret).AbsoluteUri;
        foreach (var path in OperatingSystem.IsWindows() ? [address] : new[] { address, secret, "/etc/hostname" })
            await Assert.ThrowsAsync<InvalidDataException>(() => End(Assets.Get<string>(path)));
    }

    [Theory]
    [InlineData("not xml"), InlineData("<bundle><file path='a.txt' /></bundle>"), InlineData("<!DOCTYPE a [<!ENTITY b 'c'>]><bundle />")]
    public async Task A_repository_with_a_broken_file_list_does_not_count_as_having_the_bundle(string list)
    {
        server.Put("bundles/avatars/0.0.1/config.xml", list);
        server.PutBundle("other/avatars/0.0.1", ("a.txt", "Hello"u8.ToArray()));
        await Start(Avatars, "<repository><id>other</id><url>{media}/other</url></repository>");
        Assert.Equal("Hello", await End(Assets.Get<string>("a.txt")));
    }

    [Fact]
    public async Task Files_with_a_catalog_are_loaded_one_by_one()
    {
        const string place = "addressable/Android/cards/1.2";
        server.Files[place + "/a.txt"] = "Hello"u8.ToArray();
        server.Put(place + "/catalog_cards_1.2.json", $$"""{ "a.txt": "{{FileServer.Digest("Hello"u8.ToArray())}}", "b.txt": "none" }""");
        const string repository = """<repository addressable="True"><id>own</id><url>{media}/addressable</url></repository>""";
        const string cards = """<bundle addressable="true"><id>cards</id><version>1.2</version></bundle>""";
        await Start(cards, repository);
        Assert.Equal("Hello", await End(Assets.Get<string>("a.txt")));
        Assert.Equal([place + "/catalog_cards_1.2.json", place + "/a.txt"], server.Requests);

        var error = await Assert.ThrowsAsync<XmlException>(() => Start(cards, repository + repository));
        Assert.Equal(
            "multiple addressables repositories are not supported trying to add https://localhost/addressable when https://localhost/addressable is already set", error.Message);
        // Other clients read catalogs in other forms. The game has files of its own.
        server.Put(place + "/catalog_cards_1.2.json", """{ "keys": ["ChipsSingle.png"] }""");
        await Start(cards, repository);
        Assert.NotNull(await End(Assets.Get<Picture>("ChipsSingle.png")));
        server.Files.Clear();
        Assert.Equal("failed to retrieve catalog at https://localhost/" + place + "/catalog_cards_1.2.json",
            (await Assert.ThrowsAsync<InvalidDataException>(() => Start(cards, repository))).Message);
    }

    [Fact]
    public async Task The_games_own_assets_are_used_if_no_bundle_has_them()
    {
        Assert.NotNull(await End(Assets.Get<Picture>("ChipsSingle.png")));
        Assert.Equal("Tile", (await End(Assets.Get<ViewTemplate>("Tile")))(game.Test.Canvas).Name);
        await Assert.ThrowsAsync<FileNotFoundException>(() => End(Assets.Get<Picture>("Tile")));
        await Assert.ThrowsAsync<ArgumentException>(() => End(Assets.Get<Picture>("nothing.png")));
        await Assert.ThrowsAsync<ArgumentException>(() => Assets.Get<Picture>(""));
        Assert.All(TextSprites.Pictures, name => Assert.True(game.Test.Stage.Pictures.Has(name), name));
        Assets.Release("ChipsSingle.png");
        Assert.Throws<ArgumentException>(() => Assets.Release("nothing.png"));
    }

    [Fact]
    public async Task Pictures_can_be_loaded_from_the_web()
    {
        server.Put("face.png", "no picture");
        await Assert.ThrowsAsync<InvalidDataException>(() => End(Assets.Get<Picture>(FileServer.Url + "/face.png")));
        server.Files["face.png"] = FileServer.Picture(4, 4);
        await Assert.ThrowsAsync<InvalidDataException>(() => End(Assets.Get<Picture>(FileServer.Url + "/face.png")));
        await Start("");
        var face = await End(Assets.Get<Picture>(FileServer.Url + "/face.png"));
        await Start("");
        Assert.Same(face, await End(Assets.Get<Picture>(FileServer.Url + "/face.png")));
    }

    [Fact]
    public async Task A_name_shows_pictures_from_bundles_and_the_web_too()
    {
        server.PutBundle("bundles/avatars/0.0.1", ("face.png", FileServer.Picture(20, 10)));
        server.Files["new.png"] = FileServer.Picture(30, 10);
        await Start(Avatars);
        var (row, pictures) = (game.Test.Canvas.Add<Image>("Row"), game.Test.Stage.Pictures);
        var gems = pictures.Get("GemsSingle");
        foreach (var (name, width) in new[] { ("face.png", 20), (FileServer.Url + "/new.png", 30) })
        {
            Assert.True(pictures.Has(name));
            server.Gate = new();
            Assert.Null(row.Show(gems).Show(name).Picture);
            server.Gate.SetResult();
            await End(Assets.Get<Picture>(name));
            Assert.Equal(width, row.Picture?.Size.Width);
            Assert.Same(row.Picture, row.Show(gems).Show(name).Picture);
        }
    }

    [Fact]
    public async Task Another_picture_stands_in_for_one_that_is_late_or_gone()
    {
        server.Files["new.png"] = FileServer.Picture(30, 10);
        await Start("");
        var (row, pictures) = (game.Test.Canvas.Add<Image>("Row"), game.Test.Stage.Pictures);
        var gems = pictures.Get("GemsSingle");
        foreach (var (file, width) in new[] { ("new.png", 30), ("gone.png", gems.Size.Width) })
        {
            var name = $"{FileServer.Url}/{file}|A view|GemsSingle";
            server.Gate = new();
            Assert.Same(gems, row.Show(name).Picture);
            server.Gate.SetResult();
            Await(pictures.Load(name));
            Assert.Equal(width, row.Picture!.Size.Width);
            Assert.Same(row.Picture, row.Show(name).Picture);
        }
    }

    [Fact]
    public async Task The_games_own_picture_is_shown_as_long_as_its_replacement_is_missing()
    {
        const string place = "bundles/avatars/0.0.1", name = "ChipsSingle.png";
        server.PutBundle(place, (name, FileServer.Picture(20, 10)));
        await Start(Avatars);
        var (row, pictures) = (game.Test.Canvas.Add<Image>("Row"), game.Test.Stage.Pictures);
        var own = pictures.Get(name);
        server.Gate = new();
        Assert.Same(own, row.Show(name).Picture);
        server.Gate.SetResult();
        Await(pictures.Load(name));
        Assert.Equal(20, row.Picture!.Size.Width);

        // The file is damaged, and the server has taken it out of the bundle.
        File.WriteAllText(Path.Combine(game.Folder, place, name), "wrong");
        server.Files.Clear();
        server.PutBundle(place, ("other.png", FileServer.Picture(4, 4)));
        await Start(Avatars);
        for (var i = 0; i < 2; i++) Assert.Same(own, await End(pictures.Load(name)));
    }

    [Fact]
    public async Task Pictures_that_the_network_kept_back_are_requested_again()
    {
        server.Files["face.png"] = FileServer.Picture(4, 4);
        server.Gate = new();
        server.Gate.SetException(new HttpRequestException("There is no network"));
        await Assert.ThrowsAsync<HttpRequestException>(() => End(Assets.Get<Picture>(FileServer.Url + "/face.png"), secondsPerFrame: 1));
        server.Gate = null;
        Assert.NotNull(await End(Assets.Get<Picture>(FileServer.Url + "/face.png")));

        await Assert.ThrowsAsync<HttpRequestException>(() => End(Assets.Get<Picture>(FileServer.Url + "/missing.png")));
        await Assert.ThrowsAsync<HttpRequestException>(() => End(Assets.Get<Picture>(FileServer.Url + "/missing.png")));
        Assert.Single(server.Requests, "missing.png");
    }

    [Fact]
    public async Task A_load_that_takes_too_long_fails()
    {
        server.Put("a.txt", "Hello");
        server.Gate = new();
        var slow = Assets.Get<string>(FileServer.Url + "/a.txt", timeout: 5);
        game.Test.Play(4.9);
        Assert.False(slow.IsCompleted);
        Assert.Equal("failed to load https://localhost/a.txt in 5", (await Assert.ThrowsAsync<TimeoutException>(() => End(slow))).Message);
        // It goes on, so who asks again gets the same file.
        var requests = server.Requests.Count;
        var again = Assets.Get<string>(FileServer.Url + "/a.txt");
        Assert.Equal(requests, server.Requests.Count);
        server.Gate.SetResult();
        Assert.Equal("Hello", await End(again, secondsPerFrame: 0.001));
        var early = Assets.Get<string>("nothing", timeout: 5);
        game.Test.Play(4.9);
        Assert.False(early.IsCompleted);
        await Assert.ThrowsAsync<TimeoutException>(() => End(early));
    }

    [Fact]
    public void Downloads_take_turns_and_wait_while_a_match_is_played()
    {
        server.Gate = new();
        var web = game.Game.Resolve<WebLoader>();
        web.MaxActiveRequests = 0;
        var downloads = Enumerable.Range(0, 3).Select(number => web.LoadUrl($"{FileServer.Url}/{number}")).ToArray();
        Assert.Equal(["0"], server.Requests);
        game.Enqueue(new GamePlayStartedAction());
        server.Put("0", "Hello");
        server.Gate.SetResult();
        // Slowly, since the request is repeated if no answer comes for a while.
        Await(downloads[0], secondsPerFrame: 0.001);
        Assert.Equal(["0"], server.Requests);
        server.Gate = new();
        web.MaxActiveRequests = 2;
        game.Enqueue(new GamePlayFinishedAction());
        Assert.Equal(["0", "1", "2"], server.Requests);
        web.Abort();
        Await(Task.WhenAll(downloads.Skip(1)));
        Assert.All(downloads.Skip(1), download => Assert.EndsWith("Aborted by user", download.Exception!.InnerException!.Message));
    }

    [Theory]
    [InlineData("A,B;C", "C", true), InlineData("A,B;C", "A", false), InlineData("A,B;C", "A,B", true), InlineData("", "", true),
        InlineData("A", "", false)]
    public void Bundles_may_be_for_some_players_only(string scopes, string active, bool isIn)
    {
        var sets = string.Concat(scopes.Split(';', StringSplitOptions.RemoveEmptyEntries).Select(set => $"<scope>{set}</scope>"));
        var config = AssetConfig.Parse(
            $"<config><bundle><id>a{{platform}}</id><version>1</version>{sets}<loadStrategy>preload</loadStrategy></bundle></config>",
            "", new Dictionary<string, string> { ["platform"] = "X" },
            active.Split(',', StringSplitOptions.RemoveEmptyEntries).ToHashSet());
        Assert.Equal(isIn ? [("aX", BundleLoadStrategy.preload)] : [], config.Bundles.Select(bundle => (bundle.Id, bundle.LoadStrategy)));
    }
}
