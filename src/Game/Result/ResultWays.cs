namespace GinRummy.Game;

/// <summary>The ways on from the result: the buttons at its lower edge, and what the next match costs.</summary>
sealed class ResultWays
{
    /// <summary>Heights above the lower edge.</summary>
    public const float AboveStakes = 140, AboveTable = 218;

    public const float ChoiceHeight = 88;

    readonly SceneObject upsell;
    readonly Label stakes, upsellTitle, upsellStakes;
    readonly Button home, main, otherFriend;
    readonly TablesService tables;
    readonly LocalizationService texts;

    /// <summary>What the green button does. While this is null, it skips the animation.</summary>
    Action? next;

    ResultData? shown;

    public ResultWays(SceneObject canvas, TablesService tables, LocalizationService texts, IEventStreamDispatcher events)
    {
        (this.tables, this.texts) = (tables, texts);
        upsell = canvas.AddPanel("Higher table").Size(500, 76).At(Corner.Bottom, 0, 134);
        upsellTitle = upsell.AddText("", Look.OnTab, Corner.Left).Fill(20, 12, 160, 36);
        upsellStakes = upsell.AddText("", Look.Note, Corner.Left).Fill(20, 40, 160, 12);
        upsell.AddButton("result.upsellTable.higherTable.button", ButtonKind.Gold).Size(124, 54).At(Corner.Right, -16)
            .OnClick(() => events.Enqueue(new NewMatchOnHigherTableRequestedAction()));
        Choice = canvas.Add("Choice").Size(500, ChoiceHeight).At(Corner.Bottom, 0, AboveStakes).Hidden();
        otherFriend = canvas.AddButton("result.newChallenge", ButtonKind.Quiet).Size(500, 60).At(Corner.Bottom, 0, AboveStakes).Hidden()
            .OnClick(() => events.Enqueue(new NewChallengeRequestedAction()));
        stakes = canvas.AddText("", Look.Note).Size(500, 22).At(Corner.Bottom, 0, 106);
        upsellTitle.Fit = upsellStakes.Fit = stakes.Fit = new(SingleLine: true, Shrinks: true);
        home = canvas.AddButton("result.home", ButtonKind.Quiet).Size(150, 68).At(Corner.Bottom, -175, 20)
            .OnClick(() => events.Enqueue(new ResultHomeRequestedAction()));
        main = canvas.AddButton("result.next").Size(338, 68).At(Corner.Bottom, 81, 20).OnClick(() =>
        {
            if (next != null) events.Enqueue(next);
            Pressed.Invoke();
        });
        main.Object.ComesByItself = true;
    }

    /// <summary>The green button was pressed, whatever it does at the moment.</summary>
    public Signal Pressed { get; } = new();

    public bool AreOpen => next != null;

    public IPlaced Main => main;

    /// <summary>What players can take along to the next match.</summary>
    public SceneObject Choice { get; }

    /// <param name="rest">For how many seconds the buttons don't answer when they appear.</param>
    public void Show(ResultData result, bool areOpen, float rest)
    {
        // Players who tap to skip the end of a round may still be tapping when the buttons appear, and the next match costs chips.
        if (areOpen && !AreOpen)
            foreach (var way in new[] { main.Object, home.Object, upsell, otherFriend.Object })
            {
                way.IgnoreTaps(rest);
                way.Opacity = 0;
                way.FadeTo(1, rest).Ease(Easing.InQuad);
            }
        main.Object.Meaning = areOpen ? main : SceneObject.GoOn;
        var hasChoice = areOpen && !result.LeadsOn;
        shown = result;
        next = !areOpen ? null : result.LeadsOn ? new BackButtonAction() : result.isChallenge ? new ChallengeRematchRequestedAction()
            : result.upsellTable != null ? new NewMatchOnSameTableRequestedAction() : new NewMatchRequestedAction();
        main.SetText(!areOpen ? "result.next" : result.isSpecialEvent ? "result.toEvent" : result.isFirstMatch ? "result.home"
            : result.isChallenge ? "result.rematch"
            : result.upsellTable != null ? "result.upsellTable.sameTable.button" : "result.newMatch");
        home.Hidden(!hasChoice);
        main.Hidden(result.isLesson).Size(hasChoice ? 338 : 500, 68).At(Corner.Bottom, hasChoice ? 81 : 0, 20);
        upsell.Active = hasChoice && result.upsellTable != null;
        Choice.Active = areOpen && result.PlaysOn;
        Choice.At(Corner.Bottom, 0, result.upsellTable == null ? AboveStakes : AboveTable);
        otherFriend.Hidden(!areOpen || !result.isChallenge);
        if (result.upsellTable is { } higher)
        {
            upsellTitle.SetText(result.table?.HasMaxTrophiesReached() == true
                ? "result.upsellTable.narrative.maxedCurrentTable" : "result.upsellTable.narrative.default");
            upsellStakes.Text = Describe(higher, "result.upsellTable.next.table.entry");
            upsell.WriteOnce(texts);
        }
        // This comes last, because all other texts are about the table where the player was.
        Update();
    }

    /// <summary>Writes the green button and what it costs, again if the player's chips have changed that.</summary>
    public void Update()
    {
        if (shown is not { } result) return;
        var hasChoice = AreOpen && !result.LeadsOn;
        var stake = result.table is { } table ? Describe(table, "result.upsellTable.current.table.entry") : "";
        if (hasChoice && result is { isChallenge: true, table: null }) stakes.SetText("challenge.fee");
        else stakes.Text = hasChoice ? stake : "";
        // Players who can't pay for the higher table read about that one, and then come back here.
        main.Object.WriteOnce(texts);
    }

    public void HideHigherTable() => upsell.Active = false;

    /// <summary>A table with its stakes, and the trophies that the next win there brings.</summary>
    /// <param name="entry">The text for the entry fee, unless the player has a ticket.</param>
    string Describe(TableConfigVo table, string entry)
    {
        var ticket = tables.GetFreeEntryFeeTicket(table);
        texts.Describe(table, ticket);
        tables.Describe(table, texts);
        List<string> parts =
        [
            "tableName_" + table.id, ticket is { amount: > 0 } ? "result.upsellTable.freeEntryFeeTicketLabel" : entry,
            "result.upsellTable.prize",
        ];
        if (table.trophiesForWin > 0)
            parts.Add(table.HasMaxTrophiesReached() ? "result.upsellTable.maxedTrophies" : "result.upsellTable.tableWinTrophies");
        return string.Join(" · ", parts.Select(texts.Say));
    }
}
