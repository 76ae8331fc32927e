namespace GinRummy.Game;

/// <summary>What the player can say at the table. The server's answers come as actions.</summary>
sealed class GinGameService(IGameServerService server)
{
    /// <summary>The table is on the screen, and the match may begin.</summary>
    public void Loaded() => Send("loaded");

    public void DrawCardFromStock() => Move("drawResponse", new { response = DrawResponseType.DrawStockPile }, turnBound: false);
    public void DrawCardFromDiscardPile() => Move("drawResponse", new { response = DrawResponseType.DrawDiscardPile }, turnBound: false);
    public void Pass() => Move("drawResponse", new { response = DrawResponseType.Pass });

    public void DiscardCard(Card discardedCard) => Move("discardResponse", new { response = DiscardResponseType.Discard, discardedCard });

    /// <summary>Also used for gin and big gin. The server chooses the card to discard.</summary>
    public void Knock() => Move("discardResponse", new { response = DiscardResponseType.Knock });

    /// <summary>The player's own clock has run out.</summary>
    public void TurnTimeout() => Move("clientTurnTimeout");

    public void Chat(string message) => Send("sendChatMessage", new { msg = message });
    public void LeaveGame(int slotIndex) => server.Send(Protocol.LeaveGame(slotIndex));
    public void AppFocusChange(bool isBackground) => Send("appFocusChange", new { isBackground });
    public void PingGameServer() => server.Send(Protocol.Ping);
    public void DrawAnimationFinished() => Send("drawFromStockPileComplete");
    public void TutorialConfirm() => Send("tutorialConfirm");
    public void KnockAnimationPaused() => Send("knockAnimationPaused");

    /// <summary>The player doesn't want to see the rest of the round's end.</summary>
    public void Skip() => Send("skip");

    /// <summary>Ends the match at once, on a server for tests. Others ignore it, or anybody could win.</summary>
    public void DebugFinishGame(int winner) => Send("pretermGameFinish", new { winner });

    void Send(string eventName, object? eventProperties = null) => server.Send(Protocol.Write(eventName, eventProperties));

    void Move(string eventName, object? eventProperties = null, bool turnBound = true) =>
        server.SendMove(Protocol.Write(eventName, eventProperties, turnBound));
}
