namespace GinRummy.SelfPlay;

/// <summary>An opponent who is found and never comes to the table.</summary>
sealed class OpponentDisconnectedAfterAutomatch(Guest guest)
{
    public async Task OpponentLeftAfterAutomatchTest()
    {
        await guest.GoHome();
        using var opponent = new AiPlayer(guest);
        await guest.SitDownWith(opponent);
        await guest.UntilOpen(PopupNames.ErrorMessage, 20);
        Guest.Assert(guest.State.lastError == AppError.OpponentNotConnected, $"The player reads about {guest.State.lastError?.Name}");
        await guest.Click("error.opponentNotConnected.button");
        await guest.UntilOpen(SceneNames.Matchmaking);
    }
}
