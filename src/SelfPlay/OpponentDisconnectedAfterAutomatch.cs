namespace GinRummy.SelfPlay;

/// <summary>An opponent is found but never comes to the table. The search continues without a message.</summary>
sealed class OpponentDisconnectedAfterAutomatch(Guest guest)
{
    public async Task OpponentLeftAfterAutomatchTest()
    {
        await guest.GoHome();
        using var opponent = new AiPlayer(guest);
        await guest.SitDownWith(opponent);
        await guest.UntilOpen(SceneNames.Matchmaking, 40);
        Guest.Assert(!guest.IsOpen(PopupNames.ErrorMessage), "The player reads about somebody who never came");
    }
}
