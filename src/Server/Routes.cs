using System.Collections;
using System.Text.Json;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Http.Features;
using Microsoft.AspNetCore.Routing;
using Microsoft.Extensions.FileProviders;

namespace GinRummy.Server;

/// <summary>Undoes everything that a call has done so far, and answers it.</summary>
sealed class Refusal(object answer) : Exception("The call is refused.")
{
    public object Answer => answer;
}

/// <summary>
/// Leads each path to the code that answers it. GraphQL fields are found in <see cref="Query"/> and <see cref="Mutation"/>.
/// </summary>
sealed class Routes(IEndpointRouteBuilder app, World world)
{
    public const string Notifications = "/social/ws/gin/v2/notification", Lobby = "/social/ws/gin/lobby", Media = "/media",
        Tracking = Social + "/tracking";

    const string Social = "/social/rest/gin";

    const int MaxOfStrangers = 16 * 1024;

    /// <summary>
    /// A call by a signed-in player, such as "/shop/v4/purchase". It takes effect completely or not at all, and only once.
    /// </summary>
    public void Call<T>(string path, Func<Visit, T, object> act) => app.MapPost(Social + path, async context =>
    {
        if (world.Identify(context) is not { } player)
        {
            await context.Answer(StatusCodes.Status401Unauthorized);
            return;
        }
        var request = await JsonSerializer.DeserializeAsync<T>(context.Request.Body, Json.Options, context.RequestAborted)
            ?? throw new JsonException("The request is empty.");
        if (request is ICollection { Count: > Projection.MaxList }) throw new JsonException("The list is too long.");
        try
        {
            await context.Answer(
                world.Change(context, player, visit => JsonSerializer.SerializeToUtf8Bytes(act(visit, request), Json.Options)));
        }
        catch (Refusal refusal) { await context.Answer(JsonSerializer.SerializeToUtf8Bytes(refusal.Answer, Json.Options)); }
    });

    /// <summary>A call that strangers can make too. It is short, so that thousands of them need little memory.</summary>
    public void Post(string path, RequestDelegate answer) => app.MapPost(path, context =>
    {
        context.Features.Get<IHttpMaxRequestBodySizeFeature>()!.MaxRequestBodySize = MaxOfStrangers;
        return answer(context);
    });

    /// <summary>A socket for signed-in players. Each call is made in a transaction.</summary>
    public void Socket(string path, Action<Player, Connection> begin, Action<Player, Connection, string> receive, Action<Connection> end) =>
        app.Map(path, context => world.Connections.Serve(context, begin, receive, end));

    public static void Map(WebApplication app, World world, string assets, Backstage? backstage, string? guestKey)
    {
        app.Use(next => context => world.Log.Follow(context, next));
        app.Use(next => context => IsFromPage(context.Request) ? context.Answer(StatusCodes.Status403Forbidden) : next(context));
        app.Use(next => async context =>
        {
            if (!await world.Faults.Strike(context, call => call.StartsWith('/') && context.Request.Path.StartsWithSegments(call)))
                await next(context);
        });
        app.UseWebSockets(new() { KeepAliveInterval = world.SocketPatience, KeepAliveTimeout = world.SocketPatience });
        var calls = new CallLimit(world);
        app.Use(next => context => calls.Pass(context, next));
        app.UseStaticFiles(new StaticFileOptions
        {
            RequestPath = Media,
            FileProvider = new PhysicalFileProvider(Path.Combine(assets, "media")),
            ServeUnknownFileTypes = true,
        });
        app.UseRouting();

        var (graphQl, signIn) = (new GraphQl(world), new SignIn(world, guestKey));
        app.MapGet("/gen_204", context => context.Answer(StatusCodes.Status204NoContent));
        app.MapGet("/version/{platform}/{version}", new VersionCheck(world.Settings).Answer);
        app.MapPost(Social + "/graphql", graphQl.AnswerPrivate);
        app.MapPost(Tracking + "/messages", world.Tracking.AnswerSignedIn);
        if (backstage != null) app.MapPost("/backstage/{act}", backstage.Answer);

        var routes = new Routes(app, world);
        routes.Post(Social + "/auth/v1", signIn.Answer);
        routes.Post(Social + "/graphql/public", graphQl.AnswerPublic);
        routes.Post(Tracking + "/anonymousMessages", world.Tracking.Answer);
        world.Pushes.Map(routes);
        foreach (var feature in world.Features) feature.Map(routes);
    }

    /// <summary>
    /// Web pages must not use the server. Their browser sends the page's origin, or reaches us by a host name that the page has pointed to
    /// this machine.
    /// </summary>
    static bool IsFromPage(HttpRequest request) =>
        request.Headers.Origin.Count > 0 || request.Host.Host is not ("127.0.0.1" or "localhost");
}
