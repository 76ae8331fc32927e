namespace GinRummy.Game;

/// <summary>Outside accounts that players can link, to continue their game on another device.</summary>
[Flags]
enum ThirdPartyConnectFlags { None = 0, Facebook = 1, Apple = 2 }

enum ThirdPartyConnectionState { Idle, Connecting, Connected, NotAuthenticated, NeedsOverwrite }

/// <summary>The player's linked account.</summary>
struct FacebookData
{
    public string? userId;

    /// <summary>The web address of the player's picture there.</summary>
    public string? avatarUrl;
}

/// <summary>The login that the game remembers from the last time.</summary>
record struct FacebookLoginData(FacebookAccessToken? facebookToken)
{
    public readonly IEnumerable<string>? permissions => facebookToken?.permissions;
}

partial struct AppState
{
    /// <summary>How far the linking of an account has come.</summary>
    public ThirdPartyConnectionState connectionProgressState;

    /// <summary>The accounts that are linked.</summary>
    public ThirdPartyConnectFlags thirdPartyConnections;

    /// <summary>The account that is being linked, or was last.</summary>
    public ThirdPartyConnectFlags connectingThirdPartyType;

    /// <summary>Where the player began to link it; see <see cref="ThirdPartyConnectEntryPoint"/>.</summary>
    public string? thirdPartyLoginEntryPoint;

    public FacebookData facebook;
    public FacebookLoginData previousFacebookLoginData;
    public AppleConnectData appleConnect;
}

/// <summary>The player's name and picture have arrived from the linked account.</summary>
sealed record ThirdPartyDataLoadingCompleteAction(string? avatarUrl, string? name) : Action;

sealed record FacebookDataLoadingFailedAction(string? error) : Action;

/// <summary>What Facebook answered.</summary>
sealed record FacebookGraphResult(string? error, string? rawResult);

/// <summary>Facebook has refused a request.</summary>
sealed record FacebookRequestErrorAction : Action
{
    public FacebookGraphResult? rawResult;
    public int httpError, facebookErrorCode;
    public string? message, type;

    /// <summary>The login has ended, and the player has to sign in there again.</summary>
    public bool IsLoginOver => type == "OAuthException";
}

partial class SceneNames
{
    public const string FacebookLogin = "FacebookLogin", FacebookReauthenticate = "FacebookLogin_Expired";
}

/// <summary>The server decides whether players are offered the chance to link an account.</summary>
static class AccountLinking
{
    const string Feature = "FacebookLogin";

    public static bool IsOffered(AppState state) => state.featureFlags?.Contains(Feature) == true;

    /// <summary>The player can link an account, and hasn't.</summary>
    public static bool IsOpen(AppState state) => IsOffered(state) && !state.thirdPartyConnections.HasFlag(ThirdPartyConnectFlags.Facebook);
}

/// <summary>
/// Removes the account's picture from the player's profile once the account is no longer linked. One of the game's own pictures stays.
/// </summary>
sealed class LinkedPicture(InventoryService inventory, ActivateInventoryItemProcess activation, ProfileService profiles)
{
    public void TakeOff(UserProfile? player)
    {
        if (!AvatarHelper.IsFacebookAvatar(player?.avatarUrl)) return;
        player.avatarUrl = AvatarHelper.Generic;
        if (AvatarHelper.GetDefaultAvatarItem(inventory) is { } item) activation.Execute(item, inventory.GetActiveItem(item.type)).Forget();
        profiles.SaveProfile(player.name ?? "", player.avatarUrl, isFacebookConnect: false).Forget();
    }
}

/// <summary>For screens that go on by themselves when the player doesn't link an account after all.</summary>
sealed class TrackCancelledLinkCommand(ITrackingService tracking) : ICommand<ThirdPartyVLConnectCanceledAction>
{
    public void Execute(AppState state, ThirdPartyVLConnectCanceledAction action) =>
        tracking.TrackCancelledLink(state.connectingThirdPartyType, state.thirdPartyLoginEntryPoint);
}

static class LoginTracking
{
    public static void TrackCancelledLink(this ITrackingService tracking, ThirdPartyConnectFlags account, string? entryPoint)
    {
        if (account != ThirdPartyConnectFlags.None) tracking.Track($"{account}_Connect_Cancel", 1, new() { ["entry_point"] = entryPoint });
    }

    public static void TrackRefusedLogin(this ITrackingService tracking) =>
        tracking.TrackCancelledLink(ThirdPartyConnectFlags.Facebook, ThirdPartyConnectEntryPoint.TokenExpired);
}

/// <summary>A question with two answers. Either answer first closes the popup.</summary>
abstract class YesNoView
{
    /// <param name="question">The beginning of the keys of its texts.</param>
    protected YesNoView(SceneObject canvas, string question, Popup popup, IEventStreamDispatcher events, Action yes, Action no)
    {
        var panel = canvas.AddDialog();
        panel.AddTitle(question + ".title");
        panel.AddBody(question + ".body");
        var (decline, confirm) = panel.AddChoice(question + ".no", question + ".yes");
        decline.OnClick(() => Answer(no));
        confirm.OnClick(() => Answer(yes));

        void Answer(Action answer)
        {
            popup.Close();
            events.Enqueue(answer);
        }
    }
}
