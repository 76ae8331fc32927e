using System.Numerics;
using GinRummy.PracticeTable;
using SkiaSharp;

namespace GinRummy.Game.Tests;

/// <summary>The table as the player sees and touches it, read from the cards on the stage.</summary>
public sealed class TableTests : IDisposable
{
    static readonly Vector2 Nowhere = new(60, 620);

    readonly TestStage test = new();
    readonly GameView view;
    readonly GameViewInterface widgets;
    readonly PracticeMatch match;
    readonly LocalizationService texts = new();

    public TableTests()
    {
        widgets = new(test.Canvas, texts);
        view = new(widgets, test.Stage, new EventStream(), texts);
        match = new(view, widgets, test.Stage, new Random(7)) { ThinkingTime = 2 };
    }

    public void Dispose() => test.Dispose();

    CardsViewInterface Cards => widgets.cardsViewInterface;
    Vector2 Stock => Cards.stock.Object.WorldPosition;
    Vector2 DiscardPile => Cards.discardPile.WorldPosition;
    Vector2 Hand => Cards.playerHand.WorldBounds.Center;

    /// <summary>The cards of an area as they are drawn, from below.</summary>
    static CardView[] On(SceneObject area) =>
        [.. area.Children.Select(child => child.Get<CardView>()).OfType<CardView>().Where(card => !card.IsDestroyed)];

    CardView Held(Card card) => On(Cards.playerHand).Single(held => held.face == card);

    /// <summary>A point of a hand card that no other card covers.</summary>
    static Vector2 Free(CardView card) => Vector2.Transform(new(-36, 0), card.Object.ToWorld);

    void StartRound()
    {
        test.Stage.Post(() => match.Play().Forget());
        Settle();
    }

    void Settle() => test.PlayUntil(() => match.IsPlayersTurn && view.IsIdle, 30).Play(0.5);

    void AssertTable()
    {
        var expected = match.Expected;
        var hand = On(Cards.playerHand);
        Assert.Equal(expected.Hand, hand.Select(card => card.face));
        Assert.Equal(expected.Opponent, On(Cards.opponentHand).Length);
        Assert.All(On(Cards.opponentHand), card => Assert.False(card.Object.Named("Face")!.Get<Image>()!.Enabled));
        Assert.Equal(expected.Pile, On(Cards.discardPile).Select(card => card.face));

        Assert.All(hand, card => Assert.False(card.Object.IsHeld || test.Stage.Tweens.IsMoving(card)));
        Assert.Equal(hand.Select(card => card.Object.LocalPosition.X).Order(), hand.Select(card => card.Object.LocalPosition.X));
        Assert.All(On(Cards.discardPile), card => Assert.InRange(card.Object.LocalPosition.Length(), 0, 10));
        Assert.All(hand.Concat(On(Cards.discardPile)), card => Assert.Equal(Vector2.One, card.Object.Named("Body")!.Scale));
    }

    [Fact]
    public void Moves_that_arrive_while_the_game_is_closing_are_not_shown()
    {
        StartRound();
        var errors = new List<Exception>();
        test.Stage.Failed += errors.Add;
        test.Stage.Dispose();
        view.MoveStockCardToOpponentsHand();
        Assert.Empty(errors);
    }

    [Fact]
    public void The_buttons_of_a_turn_are_heard()
    {
        var (passed, sounds) = (0, test.Stage.Sounds);
        view.onPassButtonClicked.AddListener(() => passed++);
        foreach (var turn in new[] { 1, 2 })
        {
            view.ShowPlayerButton(GameButtonType.Pass);
            test.Play(1).Tap("table.pass");
            Assert.Equal((turn, 1), (passed, sounds.Count));
            view.HidePlayerButton();
            test.Play(1);
        }
        // Whoever has been tapping there since before sees first what they could take.
        for (var i = 0; i < 3; i++) test.Play(0.3).TapAt(test.Find("table.pass").WorldBounds.Center);
        view.ShowPlayerButton(GameButtonType.Pass);
        for (var i = 0; i < 6; i++) test.Play(0.3).Tap("table.pass");
        Assert.Equal(2, passed);
        test.Play(0.3).Tap("table.pass");
        Assert.Equal(3, passed);
    }

    [Fact]
    public void However_many_kinds_of_stickers_there_are_each_has_its_tab()
    {
        ViewTemplate art = place => place;
        widgets.stickerMenu.Fill([.. Enumerable.Range(0, 9).Select(i => new StickerPage($"2026/{i}", art, [new(new($"{i}", ""), art, art)]))],
            "2026/1");
        widgets.stickerMenu.Allow();
        test.Tap("Chat").Play(1);
        var tab = test.Find("2026/2").WorldBounds.Center;
        test.Drag(tab, tab - new Vector2(300, 0)).Play(2).Tap("2026/8").Play(0.5);
        Assert.Equal("8", test.Find("Sticker menu").Find<GridView<Sticker>>()!.Items.Single().data.chatMessage);
    }

    [Fact]
    public void What_the_table_explains_does_not_cover_the_chat()
    {
        ViewTemplate art = place => place;
        widgets.stickerMenu.Fill([new("", art, [.. Enumerable.Range(0, 12).Select(i => new Sticker(new($"{i}", ""), art, art))])], "");
        widgets.stickerMenu.Allow();
        test.Tap("Chat").Play(1);
        var before = Chat();
        widgets.feedback.Explain("table.knock.hint", after: 0);
        test.Play(1);
        Assert.Equal(before, Chat());

        SKColor[] Chat()
        {
            using var screen = test.Picture();
            using var chat = new SKBitmap();
            screen.ExtractSubset(chat, SKRectI.Create(40, 100, 460, 380));
            return chat.Pixels;
        }
    }

    [Theory]
    [InlineData(false), InlineData(true)]
    public void A_turn_can_be_played_by_tapping(bool slowly)
    {
        test.HasSlowHands = slowly;
        StartRound();
        AssertTable();
        test.TapAt(Stock);
        Settle();
        AssertTable();
        Assert.Equal(11, match.Expected.Hand.Length);
        var card = On(Cards.playerHand)[3];
        var before = card.Object.LocalPosition.Y;
        var lowerEdge = Vector2.Transform(new(-36, -70), card.Object.ToWorld);
        var other = On(Cards.playerHand)[1].Object;
        var place = other.LocalPosition;
        test.TapAt(Free(other.Get<CardView>()!)).Play(0.5);
        Assert.NotEqual(place, other.LocalPosition);
        test.TapAt(lowerEdge).Play(0.5);
        Assert.Equal(place, other.LocalPosition);
        Assert.Equal(before + 0.3f * CardPictures.Size.Y, card.Object.LocalPosition.Y, 1f);
        test.TapAt(lowerEdge).Play(1.2);
        Assert.Contains(card, On(Cards.discardPile));
        Settle();
        AssertTable();
        test.TapAt(DiscardPile);
        Settle();
        AssertTable();
        // Nothing else can be drawn, and the card on the stock shows it.
        Assert.Equal(1, On(Cards.stock.topCardContainer)[^1].Object.Named("Shade")!.Opacity);
        Assert.Equal(10, match.Discards.Count);
    }

    [Theory]
    [InlineData(false), InlineData(true)]
    public void A_card_can_be_thrown_while_the_hand_still_closes_up_around_a_new_one(bool isFromPile)
    {
        StartRound();
        var card = On(Cards.playerHand)[0];
        test.TapAt(isFromPile ? DiscardPile : Stock).PlayUntil(() => card.Holder!.Answers(card));
        Assert.Contains(On(Cards.playerHand), held => test.Stage.Tweens.IsMoving(held));
        test.TapAt(Free(card)).Play(0.1).TapAt(Free(card)).Play(1);
        Assert.Contains(card, On(Cards.discardPile));
        Settle();
        AssertTable();
    }

    [Fact]
    public void A_card_that_is_tapped_while_the_new_one_is_still_on_its_way_is_selected_but_the_new_one_is_not()
    {
        StartRound();
        var selections = 0;
        view.onPlayerCardGotSelected.AddListener(() => selections++);
        test.TapAt(Stock).Play(0.1).TapAt(Stock);
        Settle();
        Assert.Equal(0, selections);
        test.Drag(Free(On(Cards.playerHand)[0]), DiscardPile);
        Settle();
        var card = On(Cards.playerHand)[0];
        test.TapAt(Stock).Play(0.25).TapAt(Free(card));
        Assert.False(card.Holder!.Answers(card));
        // Those who have seen nothing happen tap again, and don't mean to throw it.
        test.PlayUntil(() => card.Holder.Answers(card)).TapAt(Free(card)).Play(1);
        Assert.Contains(card, On(Cards.playerHand));
        test.TapAt(DiscardPile).Play(1);
        Assert.Contains(card, On(Cards.discardPile));
    }

    [Fact]
    public void A_card_can_be_tapped_where_it_lay_before_the_others_made_room_for_the_new_one()
    {
        match.Latency = 0;
        StartRound();
        var card = On(Cards.playerHand)[5];
        var place = Free(card);
        test.TapAt(Stock).Play(0.4).TapAt(place).Play(1).TapAt(DiscardPile).Play(1);
        Assert.Contains(card, On(Cards.discardPile));
    }

    [Fact]
    public void The_new_card_can_be_thrown_back_as_soon_as_the_hand_opens()
    {
        StartRound();
        test.TapAt(Stock).PlayUntil(() => match.Drawn != null);
        var card = Held(match.Drawn!);
        test.PlayUntil(() => card.Holder!.Answers(card)).TapAt(Free(card)).Play(1).TapAt(DiscardPile).Play(1);
        Assert.Contains(card, On(Cards.discardPile));
    }

    [Fact]
    public void A_card_that_moved_under_the_finger_is_not_thrown_before_the_player_can_have_seen_that_it_is_selected()
    {
        StartRound();
        var first = On(Cards.playerHand)[0];
        test.TapAt(Stock).PlayUntil(() => first.Holder!.Answers(first));
        var card = On(Cards.playerHand).First(held => test.Stage.Tweens.IsMoving(held));
        test.TapAt(Free(card)).Play(0.1).TapAt(Free(card)).Play(1);
        Assert.Contains(card, On(Cards.playerHand));
        test.TapAt(Free(card)).Play(1);
        Assert.Contains(card, On(Cards.discardPile));
    }

    [Fact]
    public void A_meld_is_not_marked_while_one_of_its_cards_is_dragged_even_right_after_a_draw()
    {
        StartRound();
        while (match.Expected.Melds == 0) PlayTurn();
        var melded = On(Cards.playerHand)[^1];
        test.TapAt(Stock).PlayUntil(() => melded.Holder!.Answers(melded)).Press(Free(melded)).Frame().Move(Nowhere).Play(1);
        Assert.True(melded.Object.IsHeld);
        Assert.All(On(Cards.playerHand)[^3..], card => Assert.Equal(0, card.Object.Named("Group1")!.Opacity));
    }

    [Theory]
    [InlineData(false), InlineData(true)]
    public void A_raised_card_can_be_thrown_by_a_tap_on_the_discard_pile_or_its_empty_place(bool isEmpty)
    {
        StartRound();
        test.TapAt(isEmpty ? DiscardPile : Stock);
        Settle();
        Assert.Equal(isEmpty, On(Cards.discardPile).Length == 0);
        test.TapAt(DiscardPile).Play(1);
        Assert.Equal(11, On(Cards.playerHand).Length);
        var card = On(Cards.playerHand)[3];
        test.TapAt(Free(card)).Play(0.5).TapAt(DiscardPile).Play(1.2);
        Assert.Contains(card, On(Cards.discardPile));
        Settle();
        AssertTable();
    }

    [Theory]
    [InlineData(false), InlineData(true)]
    public void A_tap_that_set_out_before_the_opponents_card_had_landed_does_not_take_it_but_the_next_one_does(bool slowly)
    {
        StartRound();
        test.TapAt(Stock);
        Settle();
        var card = Free(Held(match.Discards[0]));
        test.TapAt(card).Play(0.5).TapAt(card).Play(1).PlayUntil(() => match.IsPlayersTurn && IsOpen());
        test.HasSlowHands = slowly;
        test.TapAt(DiscardPile).Play(0.3);
        Assert.True(IsOpen());
        test.TapAt(DiscardPile);
        Settle();
        Assert.Equal(11, match.Expected.Hand.Length);

        bool IsOpen() => On(Cards.discardPile)[^1] is var top && top.Holder!.Answers(top);
    }

    /// <param name="isTapping">Whoever has been tapping there since before must first look at the card, and so pause.</param>
    [Theory]
    [InlineData(false), InlineData(true)]
    public void After_a_tap_that_came_too_early_the_next_one_also_takes_a_card_that_has_landed_on_an_empty_pile(bool isTapping)
    {
        StartRound();
        var taps = 0;
        view.onTopDiscardPileCardClicked.AddListener(() => taps++);
        test.Stage.Post(view.MoveDiscardPileCardToOpponentsHand);
        test.Play(3);
        Assert.Empty(On(Cards.discardPile));
        if (isTapping) test.TapAt(DiscardPile);
        test.Stage.Post(() =>
        {
            view.OnOpponentDiscardsCard(new(CardRank.King, CardSuit.Clubs));
            view.ActivateDiscardPile();
        });
        test.Play(0.6).TapAt(DiscardPile).Play(0.3);
        Assert.Equal(0, taps);
        test.TapAt(DiscardPile);
        Assert.Equal(isTapping ? 0 : 1, taps);
        if (isTapping)
        {
            test.Play(0.6).TapAt(DiscardPile);
            Assert.Equal(0, taps);
            test.Play(1).TapAt(DiscardPile);
        }
        Assert.Equal(1, taps);
    }

    [Fact]
    public void Whoever_has_been_tapping_a_card_that_the_opponent_may_take_first_gets_it_once_they_pass()
    {
        StartRound();
        var isTaken = false;
        view.onTopDiscardPileCardClicked.AddListener(() => isTaken = true);
        test.Stage.Post(view.DeActivateDiscardPile);
        test.Play(2);
        for (var i = 0; i < 4; i++) test.TapAt(DiscardPile).Play(0.5);
        test.Stage.Post(view.ActivateDiscardPile);
        test.Play(0.2).TapAt(DiscardPile);
        Assert.True(isTaken);
    }

    [Fact]
    public void The_stock_lights_up_under_the_mouse_only_while_a_card_can_be_drawn()
    {
        StartRound();
        Assert.True(IsLit(Stock));
        test.TapAt(Stock);
        Settle();
        Assert.False(IsLit(Stock));

        bool IsLit(Vector2 place)
        {
            test.Move(place).Play(0.3);
            return Cards.stock.Object.All<Component>().Any(part => part.Object.Light > 0);
        }
    }

    [Fact]
    public void A_turn_can_be_played_by_dragging()
    {
        StartRound();
        test.Drag(DiscardPile, Nowhere).Play(1);
        Assert.Equal((10, 1), (On(Cards.playerHand).Length, On(Cards.discardPile).Length));
        test.Drag(Stock, Hand);
        Settle();
        AssertTable();
        var card = On(Cards.playerHand)[5];
        test.Drag(Free(card), Nowhere).Play(1.5);
        AssertTable();
        test.Drag(Free(card), DiscardPile).Play(1.2);
        Assert.Contains(card, On(Cards.discardPile));
        Settle();
        AssertTable();
    }

    [Fact]
    public void A_card_can_only_be_discarded_on_the_pile_and_while_there_is_time()
    {
        StartRound();
        test.Drag(Stock, Hand);
        Settle();
        var card = Held(match.Discards[4]);
        var place = Free(card);
        test.Drag(place, place + new Vector2(0, 100)).Play(1);
        AssertTable();

        test.Press(place).Play(0.35).Move(DiscardPile).Frame().Leave().Release(DiscardPile).Play(1);
        AssertTable();

        test.Press(place).Play(0.35).Move(DiscardPile).Frame();
        test.Stage.Post(() =>
        {
            view.DeactivatePlayerHand();
            view.ResetCardLocations();
        });
        test.Frame().Release(DiscardPile).Play(1);
        Assert.Equal(11, match.Discards.Count);
        AssertTable();
    }

    [Fact]
    public void A_card_from_the_stock_can_go_straight_to_the_discard_pile()
    {
        match.Latency = 0.5f;
        StartRound();
        test.Drag(Stock, DiscardPile, 0.1).Play(2);
        Assert.Equal(match.Drawn, On(Cards.discardPile)[^1].face);
        AssertTable();
    }

    [Fact]
    public void A_card_that_is_dragged_quickly_stays_under_the_finger_and_is_discarded_even_right_after_the_menu()
    {
        StartRound();
        test.TapAt(Stock);
        Settle();
        var menu = test.Canvas.Add<Button>("Menu").Fill();
        test.Play(0.5);
        menu.Object.Destroy();
        var card = On(Cards.playerHand)[3];
        var (finger, place) = (Free(card), card.Object.WorldPosition);
        test.Frame().Press(finger).Frame().Move(Nowhere).Frame();
        Assert.Equal(place - finger, card.Object.WorldPosition - Nowhere);
        test.Move(Hand).Frame().Move(DiscardPile).Frame().Release(DiscardPile).Play(1.2);
        Assert.Contains(card, On(Cards.discardPile));
    }

    [Theory]
    [InlineData(15, 15, 1, 0), InlineData(17, 17, 0, 1), InlineData(100, 0, 0, 1)]
    public void A_card_is_selected_if_it_was_hardly_moved_and_otherwise_goes_back(float way, float end, int chosen, int dragged)
    {
        StartRound();
        test.TapAt(Stock);
        Settle();
        var (selections, drags) = (0, 0);
        view.onPlayerCardGotSelected.AddListener(() => selections++);
        view.onPlayerCardDraggingInvalid.AddListener(() => drags++);
        var point = Free(On(Cards.playerHand)[2]);
        test.Press(point).Play(1).Move(point + new Vector2(way, 0)).Play(1).Release(point + new Vector2(end, 0)).Play(1);
        Assert.Equal((chosen, dragged), (selections, drags));
    }

    [Fact]
    public void Locked_melds_stay_in_the_hand_and_the_layout_changes_in_the_middle_of_a_turn()
    {
        StartRound();
        while (match.Expected.Melds == 0) PlayTurn();
        test.TapAt(Stock);
        Settle();
        Lock(true);
        test.Play(1);
        AssertTable();
        var melded = On(Cards.playerHand)[^1];
        test.TapAt(Free(melded)).Play(0.3).TapAt(Free(melded)).Drag(Free(melded), DiscardPile).Play(1);
        AssertTable();
        var place = melded.Object.LocalPosition;
        Lock(false);
        test.Play(0.5);
        Lock(true);
        // The card is still moving, and doesn't show the lock yet.
        test.Play(0.1).TapAt(Free(melded)).Play(1);
        Assert.Equal(place, melded.Object.LocalPosition);
        Lock(false);
        test.Play(0.5).Drag(Free(melded), DiscardPile).Play(1);
        Assert.Contains(melded, On(Cards.discardPile));

        void Lock(bool isLocked) => test.Stage.Post(() =>
        {
            view.UpdateToArchLayout(isLocked);
            view.SetMeldProtection(isLocked);
        });
    }

    [Fact]
    public void The_hand_spreads_over_a_wide_window_and_the_drawn_card_stands_out()
    {
        StartRound();
        test.TapAt(Stock);
        Settle();
        var card = Held(match.Drawn!);
        var thrown = On(Cards.playerHand).First(other => other != card);
        Assert.Equal(18, card.Object.LocalPosition.Y - thrown.Object.LocalPosition.Y, 0.1f);
        ((IWindowContent)test.Stage).Resized(1280, 800, 1);
        test.Play(0.2);
        Assert.InRange(Gap(), 85, CardPictures.Size.X);
        AssertTable();
        test.Drag(Free(thrown), DiscardPile).Play(1.5);
        ((IWindowContent)test.Stage).Resized(540, 960, 1);
        Settle();
        Assert.InRange(Gap(), 40, 50);
        Assert.Equal(On(Cards.playerHand)[0].Object.LocalPosition.Y, card.Object.LocalPosition.Y, 0.1f);
        AssertTable();

        float Gap() => On(Cards.playerHand)[1].Object.WorldPosition.X - On(Cards.playerHand)[0].Object.WorldPosition.X;
    }

    [Fact]
    public void The_first_touch_on_a_meld_explains_its_protection()
    {
        StartRound();
        while (match.Expected.Melds == 0) PlayTurn();
        test.TapAt(Stock);
        Settle();
        var steps = new List<string>();
        view.SetMeldProtectionTutorialEnabled(true);
        view.onMeldProtectionTutorialStartTriggered.AddListener(card =>
        {
            steps.Add("touched");
            view.StartMeldProtectionTutorial(card);
        });
        view.onMeldProtectionTutorialShown.AddListener(() => steps.Add("shown"));
        view.onMeldProtectionTutorialFinished.AddListener(() => steps.Add("finished"));
        var melded = Free(On(Cards.playerHand)[^1]);
        test.Drag(melded, DiscardPile).Play(1.5);
        Assert.Equal(["touched", "shown", "finished"], steps);
        // It says where the lock is, so the player can still read it when the lock appears.
        Assert.Equal(1, Cards.meldBreakNotificationAnimator.Object.Opacity);
        test.TapAt(melded).Play(4);
        Assert.Equal((3, 0), (steps.Count, Cards.meldBreakNotificationAnimator.Object.Opacity));
        AssertTable();
    }

    void PlayTurn()
    {
        test.TapAt(Stock);
        Settle();
        test.Drag(Free(Held(match.Discards[^1])), DiscardPile);
        Settle();
    }

    [Fact]
    public void A_card_that_is_destroyed_on_its_way_does_not_hold_up_the_game()
    {
        StartRound();
        test.TapAt(Stock).PlayUntil(() => match.Discards.Count > 0).Play(0.1);
        var drawn = On(Cards.playerHand).Single(card => card.face == match.Drawn);
        Assert.True(test.Stage.Tweens.IsMoving(drawn));
        drawn.Object.Destroy();
        Settle();
        test.Drag(Free(On(Cards.playerHand)[0]), DiscardPile);
        Settle();
        AssertTable();
    }

    [Fact]
    public void A_player_who_thinks_for_long_is_reminded_twice_and_otherwise_the_screen_is_hardly_redrawn()
    {
        var hints = 0;
        Cards.stock.pileAnimator.OnEnter("DealerCardReminder", () => hints++);
        StartRound();
        test.Stage.Post(() => widgets.player.timer.StartTimer(30));
        test.Play(1);
        var before = test.Redraws;
        test.Play(24);
        Assert.Equal(2, hints);
        Assert.InRange(test.Redraws - before, 40, 24 * 5);
    }

    [Theory]
    [InlineData("Knock"), InlineData("Gin"), InlineData("BigGin"), InlineData("Undercut")]
    public void A_round_ends_with_the_cards_and_points_that_the_server_sent(string ending)
    {
        var result = Enum.Parse<RoundResult>(ending);
        StartRound();
        foreach (var knocker in new[] { Player.LocalPlayer, Player.Opponent })
        {
            test.Stage.Post(() => match.Show(result, knocker));
            var (sums, counted, isCelebrated) = ((Player: "", Opponent: ""), 0.0, false);
            test.PlayUntil(() =>
            {
                isCelebrated |= test.Stage.Scenes.Named($"{result}") != null;
                var now = (widgets.layoff.scorePlayer.Number.Text, widgets.layoff.scoreOpponent.Number.Text);
                if (now != sums) (sums, counted) = (now, test.Stage.RealTime);
                return match.LastEnd is { } end && end.result == result && widgets.layoff.scoreFinal.Object.Active;
            }, 30);
            Assert.Equal(result != RoundResult.Knock, isCelebrated);
            // From the knock to the next deal, no news covers the hands.
            Assert.NotNull(test.Stage.Scenes.Find<BannerPause>());
            if (knocker == Player.Opponent) Assert.Equal("opponentKnocked", texts.GetLocaleData("feedbackReason"));
            var data = match.LastEnd!;
            var (knockers, others) = knocker == Player.LocalPlayer
                ? (Cards.playerLayoff, Cards.opponentLayoff) : (Cards.opponentLayoff, Cards.playerLayoff);
            Card[] laidOff = [.. data.tableMelds.SelectMany(meld => meld).Except(data.knocker.cards)];
            Assert.Equal(data.knocker.cards.Concat(laidOff).ToHashSet(), On(knockers).Select(card => card.face!).ToHashSet());
            Assert.Equal(data.other.cards.Except(laidOff).ToHashSet(), On(others).Select(card => card.face!).ToHashSet());
            Assert.Equal(result is RoundResult.Knock ? 3 : result is RoundResult.Undercut ? 2 : 0, laidOff.Length);

            var (left, kept) = (Points(data.other.deadwood.Except(laidOff)), Points(data.knocker.deadwood));
            Assert.Equal(knocker == Player.LocalPlayer ? ($"{kept}", $"{left}") : ($"{left}", $"{kept}"), sums);
            Assert.Equal(data.winnerRoundScore, Math.Abs(left - kept));
            test.PlayUntil(() => !widgets.layoff.scorePlayer.Object.Active);
            // Long enough to add up the cards oneself.
            Assert.InRange(test.Stage.RealTime - counted, 3, 10);
            if (isCelebrated) Assert.EndsWith(ending, $"{texts.GetLocaleData("ingame.bonus.type")}", StringComparison.OrdinalIgnoreCase);
            Assert.Equal((long)data.winnerGameScore,
                texts.GetLocaleData(data.winner == Player.LocalPlayer ? "playerScore" : "opponentScore"));
            Settle();
            Assert.Null(test.Stage.Scenes.Find<BannerPause>());
            AssertTable();
        }

        static int Points(IEnumerable<Card> cards) => cards.Sum(card => card.points);
    }

    [Fact]
    public void A_card_that_changes_melds_twice_at_once_shows_the_last_one()
    {
        StartRound();
        var card = On(Cards.playerHand)[0];
        card.TriggerGroup2();
        card.TriggerGroup1();
        test.Play(0.5);
        Assert.Equal((1, 0), (card.Object.Named("Group1")!.Opacity, card.Object.Named("Group2")!.Opacity));
    }

    [Fact]
    public void Cards_are_laid_off_in_an_order_in_which_each_of_them_fits()
    {
        StartRound();
        test.Stage.Post(() => match.Show(RoundResult.Knock, Player.LocalPlayer));
        var laidOff = new List<Card>();
        test.PlayUntil(() =>
        {
            if (match.LastEnd is { } end)
                laidOff.AddRange(On(Cards.playerLayoff).Select(card => card.face!).Except(end.knocker.cards).Except(laidOff));
            return laidOff.Count == 3;
        }, 30);
        Assert.Equal(
            [new(CardRank.Two, CardSuit.Clubs), new(CardRank.Ace, CardSuit.Clubs), new(CardRank.Eight, CardSuit.Spades)], laidOff);
    }

    [Theory]
    [InlineData(0, 11), InlineData(0, 5, 5), InlineData(4, 3, 3), InlineData(2, 5, 3), InlineData(3, 7, 6), InlineData(1, 9, 7, 3)]
    public void The_rank_of_every_card_can_be_read_when_a_hand_is_laid_open(int deadwood, params int[] melds)
    {
        foreach (var (player, place) in new[] { (Player.LocalPlayer, Cards.playerLayoff), (Player.Opponent, Cards.opponentLayoff) })
        {
            var hand = new LayoffHand(place, player);
            var factory = new CardViewFactory();
            hand.Take(new(Run(3, deadwood), [.. melds.Select((length, suit) => Run(suit, length))]), card =>
            {
                var view = factory.CreateCardView(Cards.playerHand);
                view.SetFace(card);
                return view;
            });
            _ = hand.LayOpen().ToArray();
            test.Play(3);
            var cards = On(place);
            Assert.Equal(deadwood + melds.Sum(), cards.Length);
            foreach (var (i, card) in cards.Index())
            {
                var bounds = card.Object.WorldBounds;
                Assert.InRange(bounds.Left, test.Canvas.WorldBounds.Left, test.Canvas.WorldBounds.Right - bounds.Width);
                var rank = new Vector2(bounds.Left + 15, bounds.Top - 25);
                Assert.DoesNotContain(cards[(i + 1)..], above => above.Object.WorldBounds.Contains(rank));
            }
        }

        static Card[] Run(int suit, int length) =>
            [.. Enumerable.Range(0, length).Select(rank => new Card((CardRank)rank, (CardSuit)suit))];
    }

    [Fact]
    public void The_points_of_a_round_are_shown_even_if_the_melds_on_the_table_do_not_match_the_hands()
    {
        StartRound();
        test.Stage.Post(() => match.Show(RoundResult.Knock, Player.LocalPlayer));
        test.PlayUntil(() => match.LastEnd != null, 20);
        Settle();
        var isShown = false;
        view.onKnockAnimationComplete.AddListener(() => isShown = true);
        Card[] twice = [match.LastEnd!.other.deadwood[0]];
        test.Stage.Post(() => view.ShowPlayerKnock(match.LastEnd with { tableMelds = [twice, twice] }));
        test.PlayUntil(() => isShown, 20);
    }

    [Fact]
    public void The_server_can_pause_the_end_of_a_round_when_the_knocking_players_hand_is_shown()
    {
        StartRound();
        var steps = new List<string>();
        view.onKnockAnimationPaused.AddListener(() => steps.Add("paused"));
        view.onKnockAnimationComplete.AddListener(() => steps.Add("complete"));
        test.Stage.Post(() => match.Show(RoundResult.Knock, Player.LocalPlayer));
        test.PlayUntil(() => match.LastEnd != null, 20);
        test.Stage.Post(view.PauseKnockAnimation);
        test.Play(20);
        Assert.Equal(["paused"], steps);
        Assert.Equal((10, 0), (On(Cards.playerLayoff).Length, On(Cards.opponentLayoff).Length));
        test.Stage.Post(view.ResumeKnockAnimation);
        Settle();
        Assert.Equal(["paused", "complete"], steps);
    }

    [Fact]
    public void Whoever_hurries_the_end_of_a_round_and_leaves_the_table_hurries_nothing_else()
    {
        StartRound();
        test.Stage.Post(() => match.Show(RoundResult.Knock, Player.LocalPlayer));
        test.PlayUntil(() => widgets.layoff.AnswersTaps, 20);
        view.HurryKnockAnimation();
        Assert.Equal(4, test.Stage.TimeScale);
        view.Dispose();
        Assert.Equal(1, test.Stage.TimeScale);
    }

    [Fact]
    public void Whoever_taps_on_where_skip_comes_up_hurries_the_end_of_the_match_until_they_have_seen_it()
    {
        StartRound();
        var (hurried, skipped) = (0, 0);
        view.onKnockAnimationTapped.AddListener(() => hurried++);
        view.onSkipLayoffButtonClicked.AddListener(() => skipped++);
        test.Stage.Post(() => match.Show(RoundResult.Knock, Player.LocalPlayer));
        test.PlayUntil(() => widgets.layoff.AnswersTaps, 20);
        for (var i = 0; i < 3; i++) test.Play(0.5).Tap("Player buttons");
        Assert.Equal(3, hurried);
        view.ShowPlayerButton(GameButtonType.Skip);
        test.Play(0.5).Tap("Player buttons");
        Assert.Equal((4, 0), (hurried, skipped));
        test.Play(1).Tap("Player buttons");
        Assert.Equal((4, 1), (hurried, skipped));

        // A double-click that set out before the button came up.
        test.Play(2);
        view.ShowPlayerButton(GameButtonType.Skip);
        test.Play(0.3).Tap("Player buttons").Play(0.15).Tap("Player buttons");
        Assert.Equal((6, 1), (hurried, skipped));
    }

    /// <summary>
    /// Taps and drags anything at any time, ten times as fast as in a game, while the match goes on. A held card never slips from the
    /// finger, and at the end every card is in its place.
    /// </summary>
    [Theory]
    [InlineData(1), InlineData(2)]
    public void Two_hundred_moves_with_restless_fingers(int seed)
    {
        var random = new Random(seed);
        match.ThinkingTime = 0.4f;
        (CardView? Card, Vector2 Grip) held = default;
        StartRound();
        test.Stage.TimeScale = 10;
        for (var gestures = 0; match.Moves < 200; gestures++)
        {
            Assert.True(gestures < 5000, $"The match stands still after {match.Moves} moves");
            var point = Something();
            test.Press(point);
            Frames(random.Next(1, 3));
            if (random.Next(3) > 0)
            {
                var to = Something();
                var steps = random.Next(1, 12);
                for (var i = 1; i <= steps; i++)
                {
                    test.Move(point = Vector2.Lerp(point, to, (float)i / steps));
                    Frames(random.Next(1, 3));
                }
            }
            test.Release(point);
            Frames(random.Next(0, 6));
            if (random.Next(12) == 0) test.Stage.Post(Interfere);
        }
        Settle();
        test.Play(1);
        AssertTable();

        void Frames(int count)
        {
            for (; count > 0; count--)
            {
                test.Frame();
                var card = Cards.playerHand.Parent!.All<CardView>().FirstOrDefault(card => card.Object.IsHeld);
                var grip = card == null ? default : card.Object.WorldPosition - test.Stage.Pointer.Position;
                if (card != null && card == held.Card) Assert.InRange(Vector2.Distance(grip, held.Grip), 0, 0.01f);
                held = (card, grip);
            }
        }

        Vector2 Something()
        {
            var hand = On(Cards.playerHand);
            return random.Next(7) switch
            {
                0 => Stock,
                1 => DiscardPile,
                2 => new(random.Next(540), random.Next(960)),
                _ => hand.Length > 0 ? Free(hand[random.Next(hand.Length)]) : Hand,
            };
        }

        void Interfere()
        {
            var isProtected = random.Next(3) == 0;
            if (random.Next(2) == 0) view.UpdateToArchLayout(isProtected);
            else view.UpdateToStraightLayout(isProtected);
            view.SetMeldProtection(isProtected);
            view.ResetCardLocations();
        }
    }
}
