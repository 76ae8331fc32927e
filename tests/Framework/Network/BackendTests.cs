namespace GinRummy.Framework.Tests;

public sealed class BackendTests : IDisposable
{
    const string Query = "{me {userId}}", GraphQl = "/social/rest/gin/graphql";

    readonly Client client = new();
    public void Dispose() => client.Dispose();

    [Fact]
    public void A_busy_server_is_asked_again_but_a_failing_one_is_not()
    {
        client.Ask(Query);
        client.Wire.Forget();
        client.Server.Fail(new(GraphQl) { Status = 503, Times = 2 });
        client.Ask(Query);
        Assert.Equal([1, 3], client.Wire.PausesOf(GraphQl));
        Assert.Single(client.Wire.CallsOf(GraphQl).Select(RequestId).Distinct());

        client.Wire.Forget();
        client.Server.Fail(new(GraphQl) { Status = 500, Body = "why" });
        var error = Assert.Throws<ResponseException>(() => client.Ask(Query));
        Assert.Equal((500, "why"), (error.StatusCode, error.Response));
        Assert.Single(client.Wire.CallsOf(GraphQl));

        static string RequestId(Call call) => call.Headers.Split('\n').Single(header => header.StartsWith("X-Request-ID: "));
    }

    [Fact]
    public void Queries_for_the_player_soon_fail_if_there_is_no_answer()
    {
        client.Wire.Silent = GraphQl;
        var start = client.Now;
        Assert.Equal(0, Assert.Throws<ResponseException>(() => client.Ask(Query)).StatusCode);
        Assert.InRange(client.Now - start, 14, 16);
    }

    [Fact]
    public void Calls_say_who_makes_them()
    {
        var id = client.Get<Device>().Id;
        var backend = client.Get<IBackendService>();
        var request =
            new Request("social/rest/gin/graphql") { body = "{\"query\": \"{me {userId}}\"}", headers = new() { ["X-Extra"] = "1" } };
        client.Finish(backend.MakeRequest(request, Cancel));
        var call = client.Wire.CallsOf(GraphQl).Single();
        Assert.Equal("?guest_id=" + id, call.Query);
        Assert.Contains("Authorization: Bearer gin.", call.Headers);
        Assert.Contains("X-Extra: 1", call.Headers);

        client.Wire.Forget();
        request = request with { authenticate = false, parameters = new() { ["guest_id"] = "me" } };
        Assert.Equal(401, Assert.Throws<ResponseException>(() => client.Finish(backend.MakeRequest(request, Cancel))).StatusCode);
        call = client.Wire.CallsOf(GraphQl).Single();
        Assert.Equal("?guest_id=me", call.Query);
        Assert.Contains("X-Device-ID: " + id, call.Headers);
        Assert.DoesNotContain("Authorization", call.Headers);
        Assert.Equal(["guest_id"], request.parameters.Keys);
    }

    [Fact]
    public void A_call_cancelled_while_nobody_is_signed_in_is_never_sent()
    {
        client.Server.Fail(new("/social/rest/gin/auth") { Status = 500 });
        using var drop = new CancellationTokenSource();
        var call = client.Get<IGraphQlService>().MakePrivateRequest(Query, drop.Token);
        client.Play(1);
        drop.Cancel();
        client.Play(10);
        Assert.True(call.IsCanceled);
        Assert.Empty(client.Wire.CallsOf(GraphQl));
        client.Ask(Query);
        Assert.Single(client.Wire.CallsOf(GraphQl));
    }

    [Fact]
    public void Queries_go_to_the_right_address_and_keep_their_quotes()
    {
        var graphQl = client.Get<IGraphQlService>();
        Assert.Contains("Marta", client.Ask("""mutation {updateUserProfile(name: "Marta") {name}}"""));
        var request = new GraphQlRequest("mutation($name:String) {updateUserProfile(name: $name) {name}}", new { name = "\"Paul\"" });
        Assert.Contains("Paul", client.Finish(graphQl.MakePrivateRequest(request, Cancel)).Data);
        Assert.Equal(404,
            Assert.Throws<ResponseException>(() => client.Finish(graphQl.MakeRequest(request, "/stored/7", Cancel))).StatusCode);
        Assert.Single(client.Wire.CallsOf(GraphQl + "/stored/7"));

        Assert.StartsWith("{\"data\":{\"serverUnixTime\":",
            client.Finish(graphQl.MakePublicRequest(new GraphQlRequest("{serverUnixTime}"), Cancel)).Data);
        Assert.Equal(("", ""),
            client.Wire.CallsOf("/public").Select(call => (call.Query, call.Headers.Contains("Authorization") ? "signed" : "")).Single());
    }

    [Fact]
    public void A_request_is_repeated_until_its_answer_is_accepted_but_at_most_three_times()
    {
        var (graphQl, answers) = (client.Get<IGraphQlService>(), 0);
        graphQl.MakePrivateRequest(new GraphQlRequest(Query), new LimitedRetryStrategy(), _ => ++answers == 10);
        client.Play(30);
        Assert.Equal((3, 3), (answers, client.Wire.CallsOf(GraphQl).Length));

        client.Server.Fail(new(GraphQl) { Status = 500 });
        graphQl.MakePrivateRequest(new GraphQlRequest(Query), new ForeverRetryStrategy(), _ => ++answers == 10);
        client.Play(30);
        Assert.Equal((10, 3 + 1 + 7), (answers, client.Wire.CallsOf(GraphQl).Length));
    }

    static CancellationToken Cancel => TestContext.Current.CancellationToken;
}
