using System.Net;
using System.Runtime.CompilerServices;

namespace GinRummy.Tests;

/// <summary>Makes tests independent of the machine's settings.</summary>
static class Machine
{
    /// <summary>A proxy can't reach the servers on this machine.</summary>
    [ModuleInitializer]
    internal static void ForgetProxy() => HttpClient.DefaultProxy = new WebProxy();
}
