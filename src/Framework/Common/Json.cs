using System.Text.Encodings.Web;
using System.Text.Json;

namespace GinRummy.Framework;

/// <summary>Writes records as the servers want them, whether they have fields or properties.</summary>
static class Json
{
    static readonly JsonSerializerOptions Options = new() { IncludeFields = true, Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    public static string Write(object data) => JsonSerializer.Serialize(data, Options);
}
