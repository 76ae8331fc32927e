namespace GinRummy.SelfPlay;

/// <summary>An opponent is found but never comes to the table. The player reads that, and the search goes on.</summary>
sealed class OpponentDisconnectedAfterAutomatch(Guest guest)
{
    public async Task OpponentLeftAfterAutomatchTest()
    {
        await guest.GoHome();
        using var opponent = new AiPlayer(guest);
        await guest.SitDownWith(opponent);
        await guest.UntilOpen(PopupNames.ErrorMessage, 40);
        Guest.Assert(guest.State.lastError == AppError.OpponentNotConnected, $"The player reads about {guest.State.lastError?.Name}");
        await guest.Click("error.opponentNotConnected.button");
        await guest.UntilOpen(SceneNames.Matchmaking);
    }
}
