using System.Buffers.Text;
using System.Text;
using System.Text.Json;
using System.Text.Json.Serialization;

namespace GinRummy.Framework;

/// <summary>Finds the token in the server's answer to a sign-in, or the reason why there is none.</summary>
static class VelloranTokenParser
{
    static readonly JsonSerializerOptions Claims = new() { Converters = { new TextOrNumber() } };

    public enum ResponseStatus
    {
        RemoteSuccess,

        /// <summary>The server doesn't accept the linked account that the player signs in with.</summary>
        RemoteForbidden,
        RemoteAccountsNotLinkable,
        RemoteError,
        RemoteUnexpectedStatus,
        LocalEmptyData,
        LocalParsingError,
        LocalMissingAccessToken,
        LocalWrongExpirationValue,
        LocalAccessTokenComponentMissing,
    }

    public sealed record ParseResult(ResponseStatus status, TokenResponse? response = null, Token? token = null);

    /// <param name="creationTime">The server's current time, in Unix seconds.</param>
    public static ParseResult Parse(string? text, double creationTime)
    {
        if (string.IsNullOrEmpty(text)) return Fail(ResponseStatus.LocalEmptyData, "empty response");
        TokenResponse? response;
        try
        {
            response = JsonSerializer.Deserialize<TokenResponse>(text);
        }
        catch (JsonException error)
        {
            Log.Error($"Not authenticated, invalid token string: {error.Message}");
            return new(ResponseStatus.LocalParsingError);
        }
        if (response?.status != "SUCCESS")
            return Fail(response?.status switch
            {
                "FORBIDDEN" => ResponseStatus.RemoteForbidden,
                "ACCOUNTS_NOT_LINKABLE" => ResponseStatus.RemoteAccountsNotLinkable,
                "ERROR" => ResponseStatus.RemoteError,
                _ => ResponseStatus.RemoteUnexpectedStatus,
            }, $"status '{response?.status}'", response);
        if (response.token is not { accessToken: { Length: > 0 } data } raw)
            return Fail(ResponseStatus.LocalMissingAccessToken, "missing token", response);
        if (!(raw.expiresIn > 0))
            return Fail(ResponseStatus.LocalWrongExpirationValue, $"wrong expiration value '{raw.expiresIn}'", response);
        if (ReadClaims(data) is not { } claims)
            return Fail(ResponseStatus.LocalAccessTokenComponentMissing, "accessTokenComponent is null!", response);
        return new(ResponseStatus.RemoteSuccess, response, new(raw.tokenType ?? "", raw.expiresIn, data, (long)creationTime, claims));
    }

    /// <summary>
    /// Reads the claims, which are the second part of a token. Servers write them in either Base64 alphabet, padded or not.
    /// </summary>
    static AccessToken? ReadClaims(string token)
    {
        if (token.Split('.') is not [_, var part, ..]) return null;
        try
        {
            return JsonSerializer.Deserialize<AccessToken>(Base64Url.DecodeFromChars(part.Replace('+', '-').Replace('/', '_')), Claims);
        }
        catch (Exception error) when (error is FormatException or JsonException)
        {
            return null;
        }
    }

    /// <summary>Times are numbers in most tokens, and text in some.</summary>
    sealed class TextOrNumber : JsonConverter<string>
    {
        public override string? Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) =>
            reader.TokenType == JsonTokenType.Number ? Encoding.UTF8.GetString(reader.ValueSpan) : reader.GetString();

        public override void Write(Utf8JsonWriter writer, string value, JsonSerializerOptions options) => writer.WriteStringValue(value);
    }

    static ParseResult Fail(ResponseStatus status, string reason, TokenResponse? response = null)
    {
        Log.Warn($"Not authenticated, {reason}");
        return new(status, response);
    }
}
