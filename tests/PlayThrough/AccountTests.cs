using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using GinRummy.Framework;
using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>Players who link an account, come back with it, or leave for good.</summary>
public sealed class AccountTests
{
    /// <summary>A server that lets players link an account.</summary>
    internal static Task<Evening> Open() => new Evening { Settings = """ "accounts": { "features": ["FacebookLogin"] } """ }.OpenServer();

    internal static string? Player(Evening evening) => evening.State.userProfile?.serverUserId;

    internal static Evening SignIn(Evening evening, string password = "open sesame", string name = "Ada") => FillIn(
        evening.Happen(new RequestThirdPartyVLConnectAction(ThirdPartyConnectFlags.Facebook, ThirdPartyConnectEntryPoint.Settings)),
        password, name);

    /// <summary>Links an account that no other player has.</summary>
    static Evening Link(Evening evening) =>
        SignIn(evening).UntilShown("All linked").Press("Continue").Until(() => evening.IsHome);

    /// <summary>Signs in where the game asks for an account.</summary>
    internal static Evening FillIn(Evening evening, string password = "open sesame", string name = "Ada")
    {
        evening.UntilShown("Your account").Pass(0.5);
        var fields = evening.Test.Stage.Scenes[PopupNames.AccountWindow]!.Roots.SelectMany(root => root.All<TextField>()).ToArray();
        (fields[0].Text, fields[1].Text) = (name, password);
        return evening.Press("Sign in");
    }

    static string[] FilesOf(Evening evening) =>
        [.. Directory.GetFiles(evening.Folder).Where(file => Path.GetFileName(file) != "settings.json")];

    /// <summary>The same server, and a game that was never played.</summary>
    internal static Evening TakeAnotherDevice(Evening evening)
    {
        evening.Quit();
        Array.ForEach(FilesOf(evening), File.Delete);
        return evening.Start().Until(() => evening.IsHome).Pass(0.5);
    }

    [Fact]
    public async Task An_account_brings_the_player_back_on_another_device()
    {
        await using var evening = await Open();
        evening.Start().Until(() => evening.IsHome);
        evening.Backstage.SetBalance("chips", 777_777);
        var first = Player(evening);
        Link(evening);
        Assert.Equal((first, ThirdPartyConnectFlags.Facebook), (Player(evening), evening.State.thirdPartyConnections));

        // "No" leaves everything as it is, even after the next start.
        var second = Player(TakeAnotherDevice(evening));
        Assert.NotEqual(first, second);
        SignIn(evening, "a guess").UntilShown("This name is taken, or the password is wrong");
        for (var guess = 1; guess < 5; guess++) evening.Press("Sign in").Pass(0.5);
        SignIn(evening).UntilShown("Too many tries. Wait a minute, then try again").Pass(60);
        SignIn(evening).UntilShown("You’ve played before").Pass(0.5).Press("Stay here").Until(() => evening.IsHome).Pass(1);
        evening.Start().Until(() => evening.IsHome);
        Assert.Equal((second, ThirdPartyConnectFlags.None), (Player(evening), evening.State.thirdPartyConnections));

        SignIn(evening).UntilShown("You’ve played before").Pass(0.5).Press("Switch").UntilShown("All linked").Press("Continue")
            .Until(() => evening.IsHome).UntilShown("777,777");
        Assert.Equal((first, ThirdPartyConnectFlags.Facebook), (Player(evening), evening.State.thirdPartyConnections));
        evening.Happen(new SettingsButtonClickedAction()).UntilShown("Unlink your account").Pass(1).Happen(new BackButtonAction())
            .Until(() => evening.IsHome);
        evening.Start().Until(() => evening.IsHome);
        Assert.Equal((first, ThirdPartyConnectFlags.Facebook), (Player(evening), evening.State.thirdPartyConnections));
    }

    [Fact]
    public async Task The_picture_of_the_account_is_the_players_face_as_long_as_they_like_it()
    {
        await using var evening = await Open();
        evening.Start().Until(() => evening.IsHome);
        Link(evening);
        // Accounts that were linked long ago had no pictures yet.
        evening.Change((_, player) => player.Items.Remove("avatar_facebook"));
        TakeAnotherDevice(evening);
        SignIn(evening).UntilShown("You’ve played before").Pass(0.5).Press("Switch").UntilShown("All linked").Press("Continue")
            .Until(() => evening.IsHome);
        var picture = evening.State.userProfile!.avatarUrl;
        Assert.EndsWith(".png", picture);
        Assert.Equal(picture, Face());
        Assert.NotNull(await evening.Game!.Resolve<IAssetManager>().Get<Engine.Picture>(picture!));

        Choose("Ladies");
        Assert.Equal("DEFAULT:6", evening.State.userProfile!.avatarUrl);
        Choose("Your own");
        evening.Start().Until(() => evening.IsHome).Pass(1);
        Assert.Equal((picture, picture), (evening.State.userProfile!.avatarUrl, Face()));
        evening.Happen(new LoadInventoryAction()).Pass(2);
        Assert.Equal(picture, Face());

        // Whoever unlinks the account takes off its picture, even if that couldn't be loaded.
        evening.Start().Wire.Trouble = (Path.GetFileName(picture!), null);
        evening.Until(() => evening.IsHome).Happen(new SettingsButtonClickedAction()).UntilShown("Unlink your account").Pass(0.5)
            .Happen(new ConfirmFacebookVlLogoutAction()).Pass(1);
        Assert.Equal("generic", evening.Backstage.World.Players.Find(Player(evening)!)!.AvatarUrl);
        SignIn(evening).UntilShown("All linked").Press("Continue").UntilShown("Unlink your account").Pass(1)
            .Happen(new BackButtonAction()).Until(() => evening.IsHome);

        // Without the account, the game doesn't know the picture any more.
        Choose("Ladies");
        evening.Happen(new ConfirmFacebookVlLogoutAction()).Pass(1).Start().Until(() => evening.IsHome);
        evening.Happen(new PlayerProfileAction()).UntilShown("Statistics").Pass(1).Test.Tap("Edit");
        evening.UntilShown("Your own").Pass(1).Press("Your own").UntilShown("Never start over");

        string? Face() => AvatarHelper.GetProfileUrls(evening.Game!.Resolve<InventoryService>()).avatarUrl;

        void Choose(string faces)
        {
            evening.Happen(new PlayerProfileAction()).UntilShown("Statistics").Pass(1).Test.Tap("Edit");
            // The first of them.
            evening.UntilShown(faces).Pass(1).Press(faces).Pass(0.5).Test.TapAt(new(99, 510));
            evening.Pass(0.5).Press("Save").UntilShown("Statistics").Pass(1).Press("Home").Until(() => evening.IsHome);
        }
    }

    [Fact]
    public async Task Below_their_friends_players_are_offered_to_link_an_account_until_they_have_done_so()
    {
        await using var evening = await Open();
        evening.Start().Until(() => evening.IsHome).Pass(1).Press("Friends").UntilShown("Never start over").Pass(1).Press("Link")
            .UntilShown("Your account").Pass(1).Happen(new BackButtonAction()).Pass(1);
        FillIn(evening.Press("Link")).UntilShown("All linked").Pass(1).Press("Continue").UntilAt(SceneNames.Social).Pass(2);
        Assert.False(evening.Shows("Never start over"));
    }

    [Theory]
    [InlineData("Stay a guest"), InlineData("Sign in")]
    public async Task Players_who_know_the_leagues_are_asked_once_whether_they_want_an_account(string answer)
    {
        await using var evening = await Open();
        evening.Start().Until(() => evening.IsHome).Pass(1).Game!.Resolve<OnboardingService>().SetLeagueDone();
        evening.Pass(1).Start().UntilShown("Good to see you again!").Pass(1).Press(answer);
        if (answer == "Sign in") FillIn(evening).UntilShown("All linked").Press("Continue");
        evening.Until(() => evening.IsHome).Pass(1).Start().Until(() => evening.IsHome || evening.Shows("Good to see you again!"));
        Assert.True(evening.IsHome);
    }

    [Fact]
    public async Task Only_the_owner_of_the_linked_account_can_let_the_game_know_more()
    {
        await using var evening = await Open();
        evening.Start().Until(() => evening.IsHome);
        Link(evening);
        var account = evening.Game!.Resolve<FacebookService>();
        Assert.Equal("another account", Ask("user_birthday", "Bob"));
        Assert.False(account.HasPermissions(["user_birthday"]));
        Assert.Null(Ask("user_birthday", "Ada"));
        Assert.Null(await account.AddPermissions(["user_birthday", "user_friends"]));

        string? Ask(string permission, string name)
        {
            var asking = account.AddPermissions([permission]);
            FillIn(evening, name: name).Until(() => asking.IsCompleted);
            return asking.Result;
        }
    }

    [Fact]
    public async Task An_account_that_the_server_refuses_does_not_count_as_linked()
    {
        await using var evening = await Open();
        evening.Start().Until(() => evening.IsHome);
        evening.Backstage.Fail(new("/accounts/sign-in") { Status = 500 });
        SignIn(evening).UntilShown("No answer").Pass(0.5).Press("OK").Pass(0.5);
        Refuse();
        evening.Start().Until(() => evening.IsHome);
        Assert.Equal(ThirdPartyConnectFlags.None, evening.State.thirdPartyConnections);

        // Nor does it for the guest who comes after this player.
        Refuse();
        evening.Test.Stage.Post(() => evening.Game!.Resolve<IPopupService>().Show(PopupNames.AccountDeletion));
        evening.UntilShown("Delete your account?").Pass(0.5).Press("Delete").UntilShown("Are you sure?").Pass(1).Press("Yes, delete")
            .UntilShown("Farewell").Pass(0.5).Press("Start over").Until(() => evening.IsHome);

        void Refuse()
        {
            evening.Backstage.Fail(new("/social/rest/gin/auth/v1") { Status = 200, Body = """{"status": "FORBIDDEN"}""" });
            SignIn(evening).UntilShown("Your game is safe, but the account isn’t linked. Try again in a moment.").Press("Continue")
                .Until(() => evening.IsHome);
        }
    }

    [Fact]
    public async Task Only_what_the_server_has_linked_is_linked_however_it_ends()
    {
        await using var evening = await Open();
        evening.Start().Until(() => evening.IsHome);

        // The answer gets lost, and later there is none at all. The player carries on, and the game finds out what happened.
        evening.Wire.Trouble = ("/auth/v1", null);
        SignIn(evening).UntilShown("One moment").UntilShown("No answer yet. Carry on, and we’ll keep trying.", 17)
            .Until(() => evening.IsHome, 5);
        Assert.Equal(ThirdPartyConnectFlags.None, evening.State.thirdPartyConnections);
        evening.Wire.Trouble = null;
        evening.Until(() => evening.State.thirdPartyConnections == ThirdPartyConnectFlags.Facebook);
        evening.Happen(new SettingsButtonClickedAction()).UntilShown("Unlink your account");
        evening.Start().Until(() => evening.IsHome);
        Assert.Equal(ThirdPartyConnectFlags.Facebook, evening.State.thirdPartyConnections);

        // The company that has the account can't be reached for a while. The link stays.
        evening.Backstage.Fail(new("/accounts/me") { Status = 503, Times = 9 });
        evening.Start().Until(() => evening.IsHome);
        Assert.Equal(ThirdPartyConnectFlags.Facebook, evening.State.thirdPartyConnections);

        TakeAnotherDevice(evening);
        SignIn(evening).UntilShown("You’ve played before").Pass(0.5);
        evening.Start().Until(() => evening.IsHome);
        Assert.Equal(ThirdPartyConnectFlags.None, evening.State.thirdPartyConnections);
    }

    [Fact]
    public async Task Whoever_has_stopped_waiting_is_told_of_a_refusal_and_whoever_waits_again_is_asked_whether_to_switch()
    {
        await using var evening = await Open();
        evening.Start().Until(() => evening.IsHome);
        var first = Player(evening);
        Link(evening);
        TakeAnotherDevice(evening);
        foreach (var waitsAgain in new[] { false, true })
        {
            evening.Wire.Trouble = ("/auth/v1", Timeout.InfiniteTimeSpan);
            SignIn(evening).UntilShown("No answer yet. Carry on, and we’ll keep trying.", 17).Until(() => evening.IsHome, 5);
            if (waitsAgain)
                evening.Happen(new RequestThirdPartyVLConnectAction(ThirdPartyConnectFlags.Facebook, ThirdPartyConnectEntryPoint.Settings))
                    .UntilShown("One moment");
            evening.Wire.Trouble = null;
            evening.UntilShown(waitsAgain ? "You’ve played before" : "That didn’t work after all.").Pass(0.5);
        }
        evening.Press("Switch").UntilShown("All linked");
        Assert.Equal(first, Player(evening));
    }

    [Fact]
    public async Task A_switch_to_another_player_that_is_confirmed_late_restarts_the_game_as_that_player()
    {
        await using var evening = await Open();
        evening.Start().Until(() => evening.IsHome);
        var first = Player(evening);
        Link(evening);
        var second = Player(TakeAnotherDevice(evening));
        SignIn(evening).UntilShown("You’ve played before").Pass(0.5);
        evening.Wire.Trouble = ("/auth/v1", Timeout.InfiniteTimeSpan);
        evening.Press("Switch").Pass(1).Until(() => evening.IsHome, 17);
        Assert.Equal(second, Player(evening));
        evening.Wire.Trouble = null;
        evening.UntilShown("All linked").Press("Continue").Until(() => evening.IsHome);
        Assert.Equal((first, ThirdPartyConnectFlags.Facebook), (Player(evening), evening.State.thirdPartyConnections));
    }

    [Fact]
    public async Task A_switch_whose_answer_never_came_counts_from_the_next_start()
    {
        await using var evening = await Open();
        evening.Start().Until(() => evening.IsHome);
        var first = Player(evening);
        Link(evening);
        TakeAnotherDevice(evening);
        SignIn(evening).UntilShown("You’ve played before").Pass(0.5);
        evening.Wire.Trouble = ("/auth/v1", Timeout.InfiniteTimeSpan);
        evening.Game!.Resolve<ILocalStorage>().Set(ExplainRoundEndCommand.FirstTimes[0], true);
        evening.Press("Switch").Pass(1).Start().Until(() => evening.IsHome).Pass(1);
        Assert.Equal(first, Player(evening));
        // What the game remembers about the former player isn't the next one's.
        Assert.False(evening.Game!.Resolve<ILocalStorage>().Get(ExplainRoundEndCommand.FirstTimes[0]));
    }

    [Theory]
    [InlineData(false), InlineData(true)]
    public async Task A_device_that_another_window_has_switched_goes_on_with_that_player(bool switchesToo)
    {
        await using var evening = await Open();
        evening.Start().Until(() => evening.IsHome);
        var others = Player(evening);
        TakeAnotherDevice(evening);
        Link(evening);
        TakeAnotherDevice(evening);
        var device = evening.Game!.Resolve<ClientId>().Value;
        if (switchesToo)
        {
            SignIn(evening).UntilShown("You’ve played before").Pass(0.5).Press("Switch");
            var stage = evening.Test.Stage;
            evening.Until(() => evening.Test.Stage != stage);
        }
        var world = evening.Backstage.World;
        world.Transact(() => world.Players.GiveDevice(device, long.Parse(others!)));
        if (!switchesToo) evening.Happen(new OutOfStepAction());
        evening.Until(() => evening.IsHome && Player(evening) == others).Pass(1);
        Assert.False(evening.Shows("All linked"));
        Assert.Equal(ThirdPartyConnectFlags.None, evening.State.thirdPartyConnections);
    }

    [Fact]
    public async Task A_player_who_was_deleted_on_another_device_leaves_a_guest_who_is_linked_to_nobody()
    {
        await using var evening = await Open();
        evening.Start().Until(() => evening.IsHome);
        var player = Player(evening);
        Link(evening)
            .Change((world, deleted) => world.Players.Delete(deleted));
        foreach (var restarts in new[] { false, true })
        {
            if (restarts) evening.Start();
            else evening.Happen(new OutOfStepAction());
            evening.Until(() => Player(evening) is { } now && now != player && evening.IsHome).Pass(1);
            Assert.Equal(ThirdPartyConnectFlags.None, evening.State.thirdPartyConnections);
        }
        // Whoever signs in elsewhere is a new player there, too.
        var guest = Player(evening);
        TakeAnotherDevice(evening);
        SignIn(evening).UntilShown("All linked");
        Assert.NotEqual(guest, Player(evening));
    }

    [Fact]
    public async Task Who_signs_in_while_the_game_runs_sees_the_same_as_after_a_start() =>
        Assert.Equal(await SwitchAndLookAround(restarts: true), await SwitchAndLookAround(restarts: false));

    /// <summary>
    /// The former player leaves as much behind as possible: a table that they saw open, a subscription that ran out, news of missions, and
    /// new names that the server hasn't heard of yet.
    /// </summary>
    /// <returns>What the next player can read on each screen.</returns>
    static async Task<List<string>> SwitchAndLookAround(bool restarts)
    {
        await using var evening = await new Evening
        {
            Seed = 1,
            Step = 1 / 10.0,
            IsHasty = true,
            Opened = ["missions", "clubs", "collections"],
            Settings = """ "accounts": { "features": ["FacebookLogin"] } """,
        }.OpenServer();
        evening.Start().Until(() => evening.IsHome);
        Link(evening);
        OpenTable();
        TakeAnotherDevice(evening);
        OpenTable();
        var former = Player(evening);
        evening.Change((world, player) => (player.Subscription, player.SubscribedUntil) = ("vip_7", world.Now + 20))
            .Happen(new OutOfStepAction()).Pass(3);
        Open(SceneNames.TableSelection);
        evening.Pass(5);
        SignIn(evening).UntilShown("You’ve played before").Pass(20);
        foreach (var mission in evening.Game!.Resolve<MissionService>().data!.missions)
            evening.Backstage.Push("missions",
                new JsonObject { ["status"] = new JsonObject { ["missionId"] = mission.id, ["progress"] = 1 } }, userId: former);
        evening.Backstage.Fail(new("updateUserProfile") { Status = 503, Times = 4 });
        evening.Test.Stage.Post(() =>
        {
            foreach (var name in new[] { "Bea", "Cleo" })
                evening.Game!.Resolve<ProfileService>().SaveProfile(name, null, isFacebookConnect: false).Forget();
        });
        evening.Pass(2).Press("Switch").UntilShown("All linked");
        if (restarts) evening.Start();
        else evening.Press("Continue");
        evening.Until(() => evening.IsHome);
        Assert.NotEqual(former, Player(evening));

        var seen = new List<string> { Read(1) };
        foreach (var scene in new[]
        {
            SceneNames.TableSelection, SceneNames.Missions, SceneNames.AppInbox, SceneNames.Social, SceneNames.Inventory, SceneNames.Shop,
            SceneNames.PlayerProfile, SceneNames.Home,
        })
        {
            Open(scene);
            seen.Add(scene + ": " + Read(5));
        }
        return seen;

        void OpenTable() => evening.Change((world, player) =>
            player.Inbox.Add(new("xp:reward:table", "xp:reward:table:2", world.Now, [new("tableId", "2")])));

        void Open(string scene) => evening.Test.Stage.Post(() => evening.Game!.Resolve<SceneService>().Open(scene));

        // Times go by, so they aren't compared.
        string Read(double seconds) =>
            string.Join(" | ", evening.Pass(seconds).Texts.Where(text => !Regex.IsMatch(text, @"\d[dhms:]")));
    }

    [Fact]
    public async Task Players_who_were_deleted_on_another_device_start_afresh()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().Until(() => evening.IsHome);
        var player = Player(evening);
        evening.Test.Stage.Post(() => evening.Game!.Resolve<IGraphQlService>().MakePrivateRequest("mutation {deleteUser }").Forget());
        evening.Pass(1).Happen(new OpenLeaguesSceneAction("", false)).UntilAt(SceneNames.Boot).Until(() => evening.IsHome);
        Assert.NotEqual(player, Player(evening));
    }

    [Theory]
    [InlineData("Play as a guest")]
    [InlineData("Sign in")]
    public async Task Players_whose_login_has_expired_sign_in_again_or_go_on_as_guests(string choice)
    {
        await using var evening = await Open();
        evening.Start().Until(() => evening.IsHome);
        SignIn(evening).UntilShown("All linked");
        evening.Backstage.Fail(new("/accounts/me") { Status = 400, Body = """{"error": {"type": "OAuthException", "code": 190}}""" });
        evening.Start().UntilShown("Welcome back").Pass(0.5).Press(choice);
        if (choice == "Sign in")
        {
            // Players who change their mind can still choose.
            evening.UntilShown("Your account").Pass(0.5).Happen(new BackButtonAction()).Pass(1).Press("Play as a guest");
        }
        evening.Until(() => evening.IsHome);
        evening.Start().Until(() => evening.IsHome);
        Assert.Equal(ThirdPartyConnectFlags.None, evening.State.thirdPartyConnections);
    }

    [Theory]
    [InlineData(null)]
    [InlineData("/auth/v1")]
    [InlineData("late")]
    [InlineData("lost")]
    [InlineData("storm 1")]
    [InlineData("storm 2")]
    [InlineData("storm 3")]
    public async Task Nobody_meets_a_deleted_player_again(string? fault)
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().Until(() => evening.IsHome);
        var (player, table) = (Player(evening), Assert.Single(evening.Texts, text => text.StartsWith("Entry")));
        evening.Happen(new MuteMusicAction()).Pass(0.5);
        evening.Test.Stage.Post(() => evening.Game!.Resolve<IPopupService>().Show(PopupNames.AccountDeletion));
        evening.UntilShown("Delete your account?").Pass(0.5).Press("Delete").UntilShown("Are you sure?").Pass(1);
        // In a storm the server may have deleted the account before the game hears of it.
        if (fault?.Split(' ') is ["storm", var seed]) evening.Wire.Storm = new(int.Parse(seed));
        else if (fault is "late" or "lost") evening.Wire.Trouble = ("deleteUser", fault == "late" ? Timeout.InfiniteTimeSpan : null);
        else if (fault != null) evening.Backstage.Fail(new("/social/rest/gin" + fault) { Status = 503, Times = 2 });
        evening.Press("Yes, delete").Happen(new BackButtonAction());
        // Players who have gone on find out by another call that they are gone.
        if (fault == "late") evening.Pass(16).Happen(new OpenLeaguesSceneAction("", false));
        if (fault is null or "late" or "lost") evening.UntilShown("Farewell");
        else evening.Until(() => evening.Shows("Farewell") || evening.State.currentScene == SceneNames.Boot, seconds: 600).Pass(1);
        evening.Wire.Storm = null;
        if (fault == null)
        {
            // A link that comes now is for the new player.
            evening.Happen(new DeeplinkReceivedAction("com.velloran.cardgame://?goto=settings")).Pass(1).Press("Start over");
            evening.UntilAt(SceneNames.Settings).Pass(1).Happen(new BackButtonAction());
        }
        else if (evening.Shows("Farewell")) evening.Pass(0.5).Press("Start over");
        evening.Until(() => Player(evening) is { } now && now != player && evening.IsHome);
        Assert.False(evening.State.musicMuted);
        // The home screen offers the same as to every new player after the start.
        Assert.Contains(table, evening.Pass(1).Texts);
        evening.Start().Until(() => evening.IsHome);
        Assert.NotEqual(player, Player(evening));
    }

    [Fact]
    public async Task Whoever_is_led_to_a_table_while_they_read_the_farewell_finds_it_there_again()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().Until(() => evening.IsHome);
        var player = Player(evening);
        evening.Test.Stage.Post(() => evening.Game!.Resolve<IPopupService>().Show(PopupNames.AccountDeletion));
        evening.UntilShown("Delete your account?").Pass(0.5).Press("Delete").UntilShown("Are you sure?").Pass(1);
        // Everything takes so long that the player goes on, and is already waiting for an opponent when the account is gone.
        evening.Backstage.Fail(new("deleteUser") { Status = 503, Times = 4 });
        evening.Wire.Trouble = ("/auth/v1", TimeSpan.FromSeconds(5));
        evening.Press("Yes, delete").Until(() => !evening.Shows("Are you sure?")).Pass(0.5).ChooseTable().Search().UntilShown("Farewell");
        Assert.Equal(SceneNames.Matchmaking, evening.State.currentScene);
        evening.Until(() => evening.IsAtTable).UntilShown("Farewell").Pass(0.5).Press("Start over");
        evening.Until(() => Player(evening) is { } now && now != player && evening.IsHome);
    }

    [Fact]
    public async Task A_friend_who_comes_by_a_link_brings_one_reward()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().Until(() => evening.IsHome);
        // A link from outside copies nothing until the player says so.
        evening.Happen(new DeeplinkReceivedAction("com.velloran.cardgame://?action=referralshare")).UntilShown("Bring a friend").Pass(0.5);
        Assert.Equal("", evening.Test.Stage.Window.Clipboard);
        evening.Press("Copy my link").UntilShown("Link copied. Send it to a friend!");
        var (link, player) = (evening.Test.Stage.Window.Clipboard, Player(evening));
        var files = FilesOf(evening).ToDictionary(file => file, File.ReadAllBytes);

        TakeAnotherDevice(evening);
        for (var times = 0; times < 2; times++) evening.Happen(new DeeplinkReceivedAction(link)).Pass(1);
        evening.ChooseTable().Search().Until(() => evening.IsAtTable).Pass(5).OpponentLeaves().UntilShown("Continue");
        evening.Quit();
        foreach (var (name, content) in files) File.WriteAllBytes(name, content);
        evening.Start().UntilShown("Your friend is here").Pass(0.5);
        Assert.Equal((player, 1), (Player(evening), evening.State.referral!.collectableRewards.Count));
    }

    [Fact]
    public async Task Newcomers_who_came_by_a_link_may_close_the_game_before_they_first_get_home()
    {
        await using var evening = await new Evening { GreetsPlayers = true }.OpenServer();
        var friend = Player(evening.Start().UntilShown("Hello!"));
        evening.Quit();
        Array.ForEach(FilesOf(evening), File.Delete);
        evening.Start().Happen(new DeeplinkReceivedAction($"com.velloran.cardgame://?action=referral&userid={friend}"))
            .UntilShown("Hello!").Pass(1);
        Assert.Equal(friend, $"{evening.Backstage.World.Players.Find(Player(evening)!)!.ReferredBy}");
    }

    [Fact]
    public async Task Guests_who_have_to_choose_a_name_cannot_go_on_without_one()
    {
        await using var evening = await Open();
        Link(evening.Start().Until(() => evening.IsHome));
        TakeAnotherDevice(evening);
        foreach (var scene in new[] { SceneNames.PlayerProfileForcedUpdate, SceneNames.PlayerMigration })
        {
            evening.Happen(new DeeplinkReceivedAction("com.velloran.cardgame://?goto=" + scene)).Pass(1);
            Assert.True(evening.IsHome);
        }
        // They have worn the picture of an account that is no longer linked.
        evening.Change((world, player) => world.Inventory.PutToUse(player, "avatar_default")).Start().Until(() => evening.IsHome);
        evening.Test.Stage.Post(() => evening.Game!.Resolve<SceneService>().Open(SceneNames.PlayerProfileForcedUpdate));
        // Whoever would rather not be the player of their account comes back here.
        FillIn(evening.UntilShown("Who’s playing?").Pass(0.5).Press("Continue").Pass(0.5).Press("Use my account"))
            .UntilShown("You’ve played before").Pass(0.5).Press("Stay here");
        evening.UntilShown("Who’s playing?").Pass(0.5).Press("Continue").Pass(0.5).Press("Save").Happen(new BackButtonAction()).Pass(1);
        Assert.Equal(SceneNames.PlayerProfileForcedUpdate, evening.State.currentScene);
        evening.Test.Stage.Scenes[SceneNames.PlayerProfileForcedUpdate]!.Roots.SelectMany(root => root.All<TextField>())
            .Single().Text = "Ada";
        evening.Press("Save").UntilShown("No face yet").Pass(0.5).Press("Choose").Pass(0.5);
        var faces = evening.Test.Find("Faces").Find<GridView<UserInventoryItem>>()!;
        evening.Test.TapAt(faces.CellOf(faces.Items[0])!.Object.WorldBounds.Center);
        evening.Backstage.Fail(new("updateUserProfile") { Status = 500 });
        evening.Pass(0.5).Press("Save").UntilShown("This name can’t be used. Please choose another one.").Pass(0.5);
        evening.Press("Save").UntilShown("Nice to meet you, Ada").Pass(0.5).Press("Continue").Until(() => evening.IsHome);
        evening.Start().Until(() => evening.IsHome);
        Assert.Equal("Ada", evening.State.userProfile!.name);
    }
}
