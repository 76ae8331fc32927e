namespace GinRummy.Game;

/// <summary>The game has started. Each feature reads what it stored last time.</summary>
/// <param name="remembered">Holds the features' <see cref="Setting{T}"/>s.</param>
sealed record AppStartedAction(ILocalStorage remembered) : Action
{
    public string? appVersion, clientId, advertisingId, vendorId;
    public bool trackingEnabled;
}

/// <summary>The game has been started for the first time on this device.</summary>
sealed record AppInstalledAction(string clientId, string vendorId, string advertisingId) : Action, IMayGoUnheard;

/// <summary>Everything that the first screen needs has been loaded.</summary>
sealed record AppSetupProcessCompleteAction : Action;

/// <summary>Why the game can't start.</summary>
enum BootError { InvalidVersion, LoadingUserDataFailed, FacebookNotAuthenticated, AssetManagerInitializeFailed, UpdatingLocaleFailed }

sealed record AppSetupFailedAction(BootError error) : Action;

/// <summary>The game should close.</summary>
sealed record CloseApplicationAction : Action;

sealed record AppQuitAction : Action, IMayGoUnheard;

/// <summary>The player wants to see the game's page in the store, to get a new version.</summary>
sealed record OpenStoreAction : Action;

/// <summary>The window was minimised.</summary>
sealed record EnterBackgroundAction : Action;

sealed record EnterForegroundAction : Action;

/// <summary>The player was away for so short a time that they can go on.</summary>
sealed record ReturnedInTimeAction : Action, IMayGoUnheard;

/// <summary>A match begins.</summary>
sealed record GamePlayStartedAction : Action;

sealed record GamePlayFinishedAction : Action;
