using Microsoft.AspNetCore.Http;

namespace GinRummy.Server;

/// <summary>Tells clients whether they are still new enough to play.</summary>
sealed class VersionCheck(Settings settings)
{
    public Task Answer(HttpContext context) => context.Answer(
        !Version.TryParse((string?)context.Request.RouteValues["version"], out var version) ? StatusCodes.Status400BadRequest
        : version < settings.OldestClient ? StatusCodes.Status404NotFound
        : StatusCodes.Status204NoContent);
}
