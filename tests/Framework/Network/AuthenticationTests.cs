namespace GinRummy.Framework.Tests;

public sealed class AuthenticationTests
{
    const string Auth = "/social/rest/gin/auth/v1", Query = "{me {userId}}", Answer = """{"data":{"me":{"userId":"1"}}}""";

    [Fact]
    public void One_token_serves_all_calls_even_after_a_restart()
    {
        using var client = new Client();
        var calls = Enumerable.Range(0, 3).Select(_ => client.Send(Query)).ToArray();
        Assert.All(client.Finish(Task.WhenAll(calls)), answer => Assert.Equal(Answer, answer.Data));
        Assert.Equal("1", client.Get<IAccountService>().UserId.Value);
        Assert.Single(client.Wire.CallsOf(Auth));

        client.Restart();
        Assert.Equal("1", client.Get<IAccountService>().UserId.Value);
        Assert.Equal(Answer, client.Ask(Query));
        Assert.Empty(client.Wire.CallsOf(Auth));

        // Another version of the game gets its own token.
        client.Storage.SetClientVersion(7);
        client.Restart();
        Assert.Equal(Answer, client.Ask(Query));
        Assert.Single(client.Wire.CallsOf(Auth));
    }

    [Theory]
    [InlineData("user_found", 200, "True"), InlineData("MULTIPLE_USERS_FOUND", 200, "True"), InlineData("NOTHING_FOUND", 200, "False")]
    [InlineData("Perhaps", 200, "Unexpected response"), InlineData("", 400, "Could not check")]
    public void The_server_says_whether_somebody_has_played_on_this_device(string answer, int status, string expected)
    {
        using var client = new Client(
            install: bindings => bindings.Instance(new AuthenticationConfig("auth", "device", false, UserCheckUrl: "check")));
        client.Server.Fail(new("/check") { Status = status, Body = answer });
        Assert.Contains(expected, client.Finish(Ask()));

        async Task<string> Ask()
        {
            try { return $"{await client.Get<IAccountService>().HasAccount()}"; }
            catch (ResponseException error) { return error.Message; }
        }
    }

    [Fact]
    public void Refused_tokens_are_replaced_once_for_all_calls()
    {
        using var client = new Client();
        client.Ask(Query);
        client.Server.RefuseTokens();
        client.Wire.Forget();
        var calls = Enumerable.Range(0, 5).Select(_ => client.Send(Query)).ToArray();
        Assert.All(client.Finish(Task.WhenAll(calls)), answer => Assert.Equal(Answer, answer.Data));
        Assert.Equal([.. Enumerable.Repeat(200, 5), .. Enumerable.Repeat(401, 5)],
            client.Wire.CallsOf("/graphql").Select(call => call.Status).Order());
        Assert.Single(client.Wire.CallsOf(Auth));
    }

    [Fact]
    public void A_server_that_refuses_every_token_is_asked_four_times()
    {
        using var client = new Client();
        client.Server.Fail(new("/social/rest/gin/graphql") { Status = 401, Times = 10 });
        var error = Assert.Throws<ResponseException>(() => client.Ask(Query));
        Assert.Equal(("Not authenticated", 0), (error.Message, error.StatusCode));
        Assert.Equal(4, client.Wire.CallsOf("/graphql").Length);
        client.Server.Heal();
        Assert.Equal(Answer, client.Ask(Query));
    }

    [Fact]
    public void A_token_is_renewed_a_minute_before_it_expires()
    {
        using var client = new Client(options => options with { TokenLifetime = TimeSpan.FromMinutes(5) });
        client.Ask(Query);
        client.Play(7 * 60);
        Assert.InRange(Assert.Single(client.Wire.PausesOf(Auth)), 4 * 60 - 2, 4 * 60 + 2);
        client.Ask(Query);
        Assert.All(client.Wire.CallsOf("/graphql"), call => Assert.Equal(200, call.Status));
    }

    [Fact]
    public void A_token_that_is_asked_for_during_a_renewal_comes_right_after_it()
    {
        using var client = new Client(options => options with { TokenLifetime = TimeSpan.FromMinutes(5) });
        client.Ask(Query);
        client.Wire.Forget();
        client.Wire.Trouble = (Auth, TimeSpan.FromSeconds(4));
        client.Play(4 * 60 + 1);
        var refresh = client.Get<ITokenService>().RefreshToken(false);
        client.Wire.Trouble = null;
        client.PlayUntil(() => client.Wire.CallsOf(Auth).Length == 1);
        client.PlayUntil(() => refresh.IsCompletedSuccessfully, 1);
        Assert.Equal(2, client.Wire.CallsOf(Auth).Length);
    }

    [Fact]
    public void Tokens_that_expire_at_once_do_not_flood_the_server()
    {
        using var client = new Client(options => options with { TokenLifetime = TimeSpan.FromMilliseconds(1) });
        client.Get<IAccountService>();
        client.Play(60);
        Assert.InRange(client.Wire.CallsOf(Auth).Length, 2, 13);
    }

    [Fact]
    public void Sign_in_is_retried_with_growing_pauses_until_it_succeeds()
    {
        using var client = new Client();
        client.Server.Fail(new(Auth) { Body = """{"status":"ERROR"}""", Times = 5 });
        client.Server.Fail(new(Auth) { Status = 500, Times = 5 });
        Assert.Equal(Answer,
            client.Finish(
                client.Get<IGraphQlService>().MakeRequest(new GraphQlRequest(Query), "", TestContext.Current.CancellationToken)).Data);
        Assert.Equal([2, 3, 4, 5, 6, 7, 8, 9, 10, 10], client.Wire.PausesOf(Auth));
    }

    [Fact]
    public void A_player_whose_linked_account_is_refused_continues_as_a_guest()
    {
        using var client = new Client();
        client.Ask(Query);
        client.Storage.Login = ("FB", "facebook-login");
        client.Wire.Forget();
        var linking = client.Get<ITokenService>().RefreshToken(forceAccountLinking: true);
        var call = client.Send(Query);

        client.PlayUntil(() => linking.IsCompleted);
        Assert.Equal("FORBIDDEN", Assert.IsType<RefreshTokenException>(linking.Exception!.InnerException).TokenResponse!.status);
        Assert.Equal(("NONE", ""), client.Storage.Login);
        Assert.Equal(Answer, client.Finish(call).Data);
        Assert.Contains("\"thirdPartyToken\":\"facebook-login\",\"testAccount\":false,\"forceThirdPartyAccount\":true",
            client.Wire.CallsOf(Auth)[0].Body);
        Assert.Contains("\"thirdPartyToken\":\"\",\"testAccount\":false,\"forceThirdPartyAccount\":false",
            client.Wire.CallsOf(Auth)[1].Body);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_new_sign_in_requested_offline_waits_for_the_network(bool hasToken)
    {
        using var client = new Client();
        if (hasToken) client.Ask(Query);
        var network = client.Get<INetworkStatusService>().Status;
        client.Server.Fail(new("/gen_204") { Status = 200, Times = 1000 });
        client.Get<IAccountService>();
        client.Play(90);
        Assert.False(network.Value.IsOnline);

        client.Wire.Forget();
        var refresh = client.Get<ITokenService>().RefreshToken(false);
        client.Play(30);
        Assert.Empty(client.Wire.CallsOf(Auth));
        client.Server.Heal();
        client.PlayUntil(() => refresh.IsCompletedSuccessfully);
        Assert.Single(client.Wire.CallsOf(Auth));
    }

    [Theory]
    [InlineData("", "LocalEmptyData")]
    [InlineData("{", "LocalParsingError")]
    [InlineData("[]", "LocalParsingError")]
    [InlineData("null", "RemoteUnexpectedStatus")]
    [InlineData("""{"status": "success"}""", "RemoteUnexpectedStatus")]
    [InlineData("""{"status": "ACCOUNTS_NOT_LINKABLE"}""", "RemoteAccountsNotLinkable")]
    [InlineData("""{"status": "SUCCESS", "token": {"expiresIn": 60}}""", "LocalMissingAccessToken")]
    [InlineData("""{"status": "SUCCESS", "token": {"expiresIn": 0, "accessToken": "a.e30.b"}}""", "LocalWrongExpirationValue")]
    [InlineData("""{"status": "SUCCESS", "token": {"expiresIn": 60, "accessToken": "e30"}}""", "LocalAccessTokenComponentMissing")]
    [InlineData("""{"status": "SUCCESS", "token": {"expiresIn": 60, "accessToken": "a.e.b"}}""", "LocalAccessTokenComponentMissing")]
    [InlineData("""{"status": "SUCCESS", "token": {"expiresIn": 60, "accessToken": "a.bnVsbA.b"}}""", "LocalAccessTokenComponentMissing")]
    [InlineData("""{"status": "SUCCESS", "token": {"expiresIn": 60.7, "accessToken": "a.e30.b"}}""", "RemoteSuccess", null)]
    [InlineData("""{"status": "SUCCESS", "token": {"expiresIn": 60.7, "accessToken": "a.eyJwcm4iOiLDvj8/w74ifQ==.b"}}""",
        "RemoteSuccess", "þ??þ")]
    [InlineData("""{"status": "SUCCESS", "token": {"expiresIn": 60.7, "accessToken": "a.eyJwcm4iOiLDvj8_w74ifQ.b"}}""",
        "RemoteSuccess", "þ??þ")]
    // With the times as numbers: {"prn":"7","exp":1,"iat":1.5}
    [InlineData("""{"status": "SUCCESS", "token": {"expiresIn": 60.7, "accessToken": "a.eyJwcm4iOiI3IiwiZXhwIjoxLCJpYXQiOjEuNX0.b"}}""",
        "RemoteSuccess", "7")]
    public void Reads_the_answers_of_the_server(string answer, string status, string? userId = null)
    {
        var result = VelloranTokenParser.Parse(answer, 100.9);
        Assert.Equal(status, result.status.ToString());
        Assert.Equal(status == "RemoteSuccess" ? (160, userId) : default((long, string?)?),
            result.token is { } token ? (token.InvalidAfter, token.ServerUserId) : null);
    }
}
