using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Routing;
using Microsoft.Extensions.FileProviders;

namespace GinRummy.Server;

/// <summary>Where each path finds who answers it. GraphQL fields are found in <see cref="Query"/> and <see cref="Mutation"/>.</summary>
static class Routes
{
    public const string Notifications = "/social/ws/gin/v2/notification", Lobby = "/social/ws/gin/lobby", Media = "/media", Tracking = Social + "/tracking";

    const string Social = "/social/rest/gin";

    public static void Map(WebApplication app, World world, string assets, Backstage? backstage)
    {
        app.Use(next => context => world.Journal.Follow(context, next));
        app.Use(next => async context =>
        {
            if (!await world.Faults.Strike(context, call => call.StartsWith('/') && context.Request.Path.StartsWithSegments(call))) await next(context);
        });
        app.UseWebSockets(new() { KeepAliveInterval = TimeSpan.Zero });
        app.UseStaticFiles(new StaticFileOptions
        {
            RequestPath = Media,
            FileProvider = new PhysicalFileProvider(Path.Combine(assets, "media")),
            ServeUnknownFileTypes = true,
        });
        app.UseRouting();

        var (graphQl, signIn) = (new GraphQl(world), new SignIn(world));
        app.MapGet("/gen_204", context => context.Answer(StatusCodes.Status204NoContent));
        app.MapGet("/version/{platform}/{version}", new VersionCheck(world.Settings).Answer);
        app.MapPost(Social + "/auth/v1", signIn.Answer);
        app.MapPost(Social + "/graphql", graphQl.AnswerPrivate);
        app.MapPost(Social + "/graphql/public", graphQl.AnswerPublic);
        app.MapPost(Tracking + "/messages", world.Tracking.AnswerSignedIn);
        app.MapPost(Tracking + "/anonymousMessages", world.Tracking.Answer);
        app.Map(Notifications + "/{device}", world.Messages.Answer);
        if (backstage != null) app.Map("/backstage/{act}", backstage.Answer);
    }
}
