using System.Net;
using System.Runtime.CompilerServices;

namespace GinRummy.Tests;

/// <summary>What a machine may be set to, and no test depends on.</summary>
static class Machine
{
    /// <summary>A proxy can't know the servers on this machine.</summary>
    [ModuleInitializer]
    internal static void ForgetProxy() => HttpClient.DefaultProxy = new WebProxy();
}
