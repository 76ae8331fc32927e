using System.Text.Json;

namespace GinRummy.Server;

/// <summary>
/// Matches to which one player invites another. The host pays for both, and there is nothing to win but honour and experience.
/// </summary>
sealed class Challenges(World world, Lobby lobby)
{
    /// <summary>After this time at the latest, hosts hear that their guest has gone.</summary>
    static readonly TimeSpan Pause = TimeSpan.FromSeconds(3);

    readonly List<Challenge> open = [];

    ChallengeTerms Terms => world.Configuration["lobby_direct_challenge_configuration"].Deserialize<ChallengeTerms>(Json.Options)!;

    public void Create(Player host, Connection line, string? variant, Player? guest)
    {
        if (guest == null || guest.Id == host.Id || !world.Settings.Variants.Contains(variant))
        {
            Lobby.Refuse(line, Lobby.Generic);
            return;
        }
        if (open.Find(other => other.Guest == host.Id && other.Host.Player == guest.Id) is { } same)
        {
            // The other player has already challenged this one: let them play that match, even if this one would have chosen another.
            Accept(host, line, same.Id);
            return;
        }
        var fee = new Goods(Terms.ChallengerCurrency, Terms.ChallengerStake);
        if (world.Subscriptions.Has(host, "DIRECT_CHALLENGE")) fee = fee with { Amount = 0 };
        if (host.Has(fee.Name) < fee.Amount)
        {
            Lobby.Refuse(line, Lobby.NoMoney);
            return;
        }
        var challenge = Invite(new(host.Id, line, fee), guest, variant!);
        Lobby.Tell(line, "DirectChallengeCreated", new { challengeId = challenge.Id });
    }

    public Challenge Invite(Party host, Player guest, string variant)
    {
        var challenge = new Challenge(Guid.NewGuid().ToString("N"), host, guest.Id, variant);
        open.Add(challenge);
        var mayAsk = world.Players.Find(host.Player)!.MayChallenge(guest);
        if (guest.Computer != null || !mayAsk)
        {
            // Hosts who are blocked, or no longer friends, aren't told so. To them it looks as if the guest had said no.
            var accepts =
                mayAsk && world.Friends.StatusOf(guest) == OnlineStatus.Online && world.Random.NextDouble() < world.Settings.Social.Accepts;
            challenge.End = world.Timers.Set(TimeSpan.FromSeconds(world.Settings.Waits.Search), () =>
            {
                if (accepts) Accept(guest, null, challenge.Id);
                else Refuse(guest, challenge.Id);
            });
            return challenge;
        }
        challenge.IsTold = true;
        world.Pushes.Send(guest, "challenge", new
        {
            stake = $"{host.Fee?.Amount ?? 0}",
            challengeId = challenge.Id,
            endpoint = world.Pushes.HostOf(guest) is { } address ? $"ws://{address}" : "",
            gameVariant = variant,
            invitingId = $"{host.Player}",
            winnings = "0",
        });
        challenge.End = world.Timers.Set(TimeSpan.FromSeconds(Terms.DirectChallengeTimeout), () => TimeOut(challenge));
        LookAfter(challenge);
        return challenge;
    }

    /// <summary>Nobody waits for a guest who has closed the game.</summary>
    void LookAfter(Challenge challenge) => world.Timers.Set(Pause, () =>
    {
        if (!open.Contains(challenge)) return;
        if (world.Pushes.Reaches(world.Players.Find(challenge.Guest)!)) LookAfter(challenge);
        else TimeOut(challenge);
    });

    public bool IsOpen(Player guest, string? id) => open.Exists(challenge => challenge.Id == id && challenge.Guest == guest.Id);

    public bool IsHost(Player player) => open.Exists(challenge => challenge.Host.Player == player.Id);

    public void Accept(Player guest, Connection? line, string? id)
    {
        if (Take(guest, id) is { } challenge) lobby.Seat(null, challenge.Variant, challenge.Host, new(guest.Id, line));
        else Lobby.Refuse(line, Lobby.ChallengeIsOver);
    }

    public void Refuse(Player guest, string? id)
    {
        if (Take(guest, id) is { } challenge) Cancel(challenge, timeout: false);
    }

    /// <summary>The host has disconnected.</summary>
    public void Leave(Connection line) => open.FindAll(challenge => challenge.Host.Line == line).ForEach(Close);

    /// <summary>The host now wants to play something else, perhaps on another device.</summary>
    public void CallOff(Player host, Connection line)
    {
        foreach (var challenge in open.FindAll(challenge => challenge.Host.Player == host.Id))
        {
            Close(challenge);
            if (challenge.Host.Line != line) Lobby.Refuse(challenge.Host.Line, Lobby.Generic);
        }
    }

    void TimeOut(Challenge challenge)
    {
        Close(challenge);
        Cancel(challenge, timeout: true);
    }

    static void Cancel(Challenge challenge, bool timeout) =>
        Lobby.Tell(challenge.Host.Line, "DirectChallengeCanceled", new { challengeId = challenge.Id, timeout });

    /// <summary>Each can be answered once, by its guest.</summary>
    Challenge? Take(Player guest, string? id)
    {
        var challenge = open.Find(challenge => challenge.Id == id && challenge.Guest == guest.Id);
        if (challenge != null) Close(challenge);
        return challenge;
    }

    /// <summary>However it ends, it leaves the screens of all the guest's devices.</summary>
    void Close(Challenge challenge)
    {
        open.Remove(challenge);
        challenge.End?.Dispose();
        if (!challenge.IsTold) return;
        var guest = world.Players.Find(challenge.Guest)!;
        // The guest has room for only so many unseen pushes. A host who invites again and again must not push out the others.
        guest.Unseen.RemoveAll(push => push.Key == "challenge" && (string?)push.Value?["challengeId"] == challenge.Id
            || push.Key == "challengeAborted" && (string?)push.Value?["invitingId"] == $"{challenge.Host.Player}");
        world.Pushes.Send(guest, "challengeAborted", new { challengeId = challenge.Id, invitingId = $"{challenge.Host.Player}" });
    }
}

sealed record ChallengeTerms(int DirectChallengeTimeout, int ChallengerStake, string ChallengerCurrency);

/// <summary>An invitation that its guest has yet to answer.</summary>
sealed record Challenge(string Id, Party Host, long Guest, string Variant)
{
    public IDisposable? End { get; set; }

    /// <summary>Whether the guest was told. Computer players aren't, and neither are players who want no challenges.</summary>
    public bool IsTold { get; set; }
}
