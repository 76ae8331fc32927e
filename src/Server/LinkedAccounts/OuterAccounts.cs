using System.Security.Cryptography;
using System.Text.Json;
using Microsoft.AspNetCore.Http;

namespace GinRummy.Server;

partial record Settings
{
    /// <summary>See assets/server/accounts.json.</summary>
    public required AccountSettings Accounts { get; init; }
}

/// <param name="LoginDays">How many days pass before a player has to sign in to the account again.</param>
/// <param name="Features">Parts of the client that are switched on in addition to <see cref="Settings.Features"/>.</param>
/// <param name="Pictures">The pictures that the accounts have, below assets/media.</param>
sealed record AccountSettings(double LoginDays, string[] Features, string[] Pictures);

/// <summary>
/// An account like those that players have with other companies. The real ones can't be reached from here, so the server keeps its own.
/// </summary>
sealed class OuterAccount
{
    public string Id { get; set; } = "";
    public string Name { get; set; } = "";
    public byte[] Salt { get; set; } = [];
    public byte[] Password { get; set; } = [];

    /// <summary>The player who has linked it.</summary>
    public long? Player { get; set; }

    public List<OuterLogin> Logins { get; set; } = [];

    /// <summary>How many wrong passwords were entered since the last right one, and until when no other may be tried.</summary>
    public int Mistakes { get; set; }
    public long RestsUntil { get; set; }
}

/// <summary>A login to the account.</summary>
/// <param name="Token">The token's digest.</param>
sealed record OuterLogin(string Token, long Until);

partial class World
{
    public OuterAccounts OuterAccounts => field ??= new(this);
}

/// <summary>Signs players in to their accounts with other companies, and unlinks them.</summary>
sealed class OuterAccounts(World world) : Feature
{
    const int MaxName = 40, LeastPassword = 4, MaxPassword = 200, Rounds = 100_000, MaxMistakes = 5, MaxLogins = 20;

    /// <summary>The item that stands for the picture of a linked account. Players put it to use like their other faces.</summary>
    const string Face = "avatar_facebook";

    static readonly TimeSpan Rest = TimeSpan.FromMinutes(1);

    public static string KeyOf(string name) => Tokens.Digest(name.Trim().ToUpperInvariant());

    /// <summary>The account of a login that is still valid.</summary>
    public OuterAccount? Find(string? token) =>
        token?.Split('.') is [var key, _] && world.Records.Find<OuterAccount>(key) is { } account
        && account.Logins.Exists(login => login.Until > world.Now && login.Token == Tokens.Digest(token)) ? account : null;

    /// <param name="name">The name that the player signs in with.</param>
    public OuterAccount? FindByName(string name) => world.Records.Find<OuterAccount>(KeyOf(name));

    /// <summary>Who has linked an account has its picture among their faces, also if it had none at that time.</summary>
    public override void CatchUp(Player player)
    {
        if (player.Computer == null && player.Has(Face) == 0 && PicturesOf(player).Any()) player.Items[Face] = 1;
    }

    /// <summary>The paths of the pictures that the player's linked accounts have.</summary>
    public IEnumerable<string> PicturesOf(Player player) =>
        world.Records.All<OuterAccount>().Where(account => account.Player == player.Id).Select(PictureOf).OfType<string>();

    string? PictureOf(OuterAccount account) => world.Settings.Accounts.Pictures is [_, ..] pictures
        ? $"{Routes.Media}/{pictures[Convert.ToInt32(account.Id[..4], 16) % pictures.Length]}" : null;

    /// <summary>Adds no routes while players can't link accounts.</summary>
    public override void Map(Routes routes)
    {
        if (world.Settings.Accounts.Features.Length == 0) return;
        routes.Post("/accounts/sign-in", Enter);
        routes.Post("/accounts/me", Describe);
        routes.Call<Link>("/auth/unlinkThirdPartyAccount", Unlink);
    }

    /// <summary>Signs in. The first player to use a name creates the account.</summary>
    async Task Enter(HttpContext context)
    {
        var (name, password) =
            await JsonSerializer.DeserializeAsync<Credentials>(context.Request.Body, Json.Options, context.RequestAborted)
            ?? throw new JsonException("The request is empty.");
        if (string.IsNullOrWhiteSpace(name) || name.Length > MaxName || password is not { Length: >= LeastPassword and <= MaxPassword })
            throw new JsonException("The name or the password is missing, too short or too long.");
        var key = KeyOf(name);
        var (rests, salt) = world.Transact(() =>
            world.Records.Find<OuterAccount>(key) is { } known ? (Rests(known), known.Salt) : (false, RandomNumberGenerator.GetBytes(16)));
        if (rests)
        {
            await context.Answer(StatusCodes.Status429TooManyRequests);
            return;
        }
        // Hashing is slow on purpose. In a transaction, everybody else would have to wait for it.
        var digest = Rfc2898DeriveBytes.Pbkdf2(password, salt, Rounds, HashAlgorithmName.SHA256, 32);
        var answer = world.Transact(() =>
        {
            var account = world.Records.Find<OuterAccount>(key)
                ?? world.Records.Add(key, new OuterAccount { Id = key[..16], Name = name.Trim(), Salt = salt, Password = digest });
            if (Rests(account)) return null;
            if (CryptographicOperations.FixedTimeEquals(account.Password, digest)) return Open(key, account);
            if (++account.Mistakes % MaxMistakes == 0) account.RestsUntil = world.In(Rest);
            return null;
        });
        if (answer == null) await context.Answer(StatusCodes.Status403Forbidden);
        else await context.Answer(JsonSerializer.SerializeToUtf8Bytes(answer, Json.Options));
    }

    bool Rests(OuterAccount account) => world.IsAhead(account.RestsUntil, Rest);

    object Open(string key, OuterAccount account)
    {
        var (token, seconds) = ($"{key}.{Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(32))}",
            (long)(world.Settings.Accounts.LoginDays * World.Day));
        account.Mistakes = 0;
        account.Logins.RemoveAll(login => login.Until <= world.Now);
        account.Logins.Add(new(Tokens.Digest(token), world.Now + seconds));
        if (account.Logins.Count > MaxLogins) account.Logins.RemoveAt(0);
        return new { account.Id, account.Name, Token = token, ExpiresIn = seconds };
    }

    async Task Describe(HttpContext context)
    {
        var token = context.Request.Headers.Authorization.ToString().Split(' ')[^1];
        var known = world.Transact(() => Find(token) is { } account ? new
        {
            account.Id,
            First_name = account.Name,
            Picture = PictureOf(account) is { } path ? $"http://{context.Request.Host}{path}" : null,
        } : null);
        if (known == null) context.Response.StatusCode = StatusCodes.Status400BadRequest;
        await context.Response.Body.WriteAsync(JsonSerializer.SerializeToUtf8Bytes(
            (object?)known ?? new { Error = new { Type = "OAuthException", Code = 190, Message = "The login has ended." } }, Json.Options),
            context.RequestAborted);
    }

    /// <summary>Separates the account from the player.</summary>
    object Unlink(Visit visit, Link link)
    {
        var account = world.Records.All<OuterAccount>()
            .FirstOrDefault(account => account.Id == link.ThirdPartyUid && account.Player == visit.Player.Id);
        if (account != null)
        {
            account.Player = null;
            visit.Player.Items.Remove(Face);
            if (visit.Player.InUse.Contains(Face)) world.Inventory.PutToUse(visit.Player, "avatar_default");
        }
        return new { Status = account != null ? "SUCCESS" : "NOT_LINKED" };
    }

    sealed record Link(string? ThirdPartyUid);
    sealed record Credentials(string? Name, string? Password);
}
