using System.Numerics;

namespace GinRummy.Engine.Tests;

public class PointerTests
{
    readonly TestStage test = new();
    readonly List<string> log = [];

    SceneObject Box(SceneObject parent, string name, params PointerEventKind[] kinds)
    {
        var box = parent.Add(name).Size(100, 100);
        var callbacks = box.Attach<PointerCallbacks>();
        foreach (var kind in kinds) callbacks.On(kind, touch => log.Add($"{name} {touch.Kind}"));
        return box;
    }

    string Take()
    {
        var taken = string.Join(", ", log);
        log.Clear();
        return taken;
    }

    [Fact]
    public void A_tap_reaches_the_topmost_object_and_no_other()
    {
        var clicks = 0;
        var button = test.Canvas.Add<Button>("Play").Size(100, 100).OnClick(() => clicks++);
        test.Tap("Play");
        Assert.Equal(1, clicks);
        button.Interactable = false;
        test.Tap("Play");
        button.Interactable = true;
        test.Canvas.Interactable = false;
        test.Tap("Play");
        test.Canvas.Interactable = true;
        var blocker = test.Canvas.Add<TouchBlocker>("Blocker").Fill();
        test.Tap("Play");
        Assert.Equal(1, clicks);
        button.Object.Lift = 1;
        test.Tap("Play");
        Assert.Equal(2, clicks);
        button.Object.Lift = 0;
        blocker.Object.Touchable = false;
        test.Press(new(270, 480)).Frame().Release(new(10, 10)).Frame();
        Assert.Equal(2, clicks);
        test.Tap("Play");
        Assert.Equal(3, clicks);
    }

    [Fact]
    public void What_would_respond_to_a_click_is_lighter_under_the_pointer_and_darker_while_pressed()
    {
        var middle = new Vector2(270, 480);
        // As on a banner, which also keeps touches off what is below it.
        var button = test.Canvas.Add<TouchBlocker>("Play").Size(100, 100).Object.Attach<Button>();
        Assert.Equal(0, Light());
        test.Move(middle);
        Assert.Equal(1, Light());
        test.Press(middle);
        Assert.Equal(-1, Light());
        test.Release(middle);
        Assert.Equal(1, Light());
        button.Interactable = false;
        Assert.Equal(0, Light());
        button.Interactable = true;
        Assert.Equal(1, Light());
        var cover = test.Canvas.Add<TouchBlocker>("Cover").Fill();
        Assert.Equal(0, Light());
        cover.Object.Destroy();
        Assert.Equal(1, Light());
        ((IWindowContent)test.Stage).PointerLeft();
        Assert.Equal(0, Light());

        float Light()
        {
            test.Play(0.2);
            var drawn = test.Redraws;
            test.Play(1);
            Assert.Equal(drawn, test.Redraws);
            return button.Object.Light;
        }
    }

    [Fact]
    public void A_drag_is_not_a_click_and_goes_to_the_object_that_wants_it()
    {
        var list = Box(test.Canvas, "List", PointerEventKind.BeginDrag, PointerEventKind.Drag, PointerEventKind.EndDrag);
        Box(list, "Row", PointerEventKind.Down, PointerEventKind.Up, PointerEventKind.Click);
        var middle = new Vector2(270, 480);
        test.Press(middle).Move(middle + new Vector2(12, 0)).Release(middle).Frame();
        Assert.Equal("Row Down, Row Up, Row Click", Take());
        test.Press(middle).Move(middle + new Vector2(0, 20)).Move(middle + new Vector2(0, 30)).Release(middle + new Vector2(0, 30)).Frame();
        Assert.Equal("Row Down, Row Up, List BeginDrag, List Drag, List Drag, List EndDrag", Take());
    }

    [Fact]
    public void Objects_that_are_clipped_or_turned_away_are_not_touched()
    {
        var window = test.Canvas.Add("Window").Size(100, 100);
        window.Clips = true;
        Box(window, "Row", PointerEventKind.Click).At(0, 80);
        test.TapAt(new(270, 480 + 60));
        Assert.Equal("", Take());
        test.TapAt(new(270, 480 + 40));
        Assert.Equal("Row Click", Take());
        var card = Box(test.Canvas, "Card", PointerEventKind.Click).Size(20, 200).Turned(90);
        test.TapAt(new(270 + 90, 480));
        test.TapAt(new(270, 480 - 90));
        Assert.Equal("Card Click", Take());
        card.Destroy();
        test.TapAt(new(270 + 90, 480));
        Assert.Equal("", Take());
    }

    [Fact]
    public void The_object_on_top_is_touched_first()
    {
        var (below, above) = (Box(test.Canvas, "Below", PointerEventKind.Click), Box(test.Canvas, "Above", PointerEventKind.Click));
        below.Lift = above.Lift = 1;
        var fading = test.Canvas.Add("Fading");
        fading.Touchable = false;
        Box(fading, "Lifted", PointerEventKind.Click).Lift = 2;
        Box(test.Canvas, "Vanished", PointerEventKind.Click).Scale = Vector2.Zero;
        test.TapAt(new(270, 480)).TapAt(new(20, 20));
        Assert.Equal("Above Click", Take());
    }

    [Fact]
    public void A_cancelled_press_clicks_nothing_and_drops_nothing()
    {
        var (middle, ends) = (new Vector2(270, 480), new List<bool>());
        var card = test.Canvas.Add("Card").Size(100, 100);
        card.Attach<PointerCallbacks>().On(PointerEventKind.Down, _ => { }).On(PointerEventKind.Click, _ => log.Add("Click"))
            .On(PointerEventKind.Up, touch => ends.Add(touch.IsCancelled))
            .On(PointerEventKind.Drag, _ => log.Add("Drag")).On(PointerEventKind.EndDrag, touch => ends.Add(touch.IsCancelled));
        test.Stage.Scenes.Register("Popup", popup => popup.Canvas.Add<TouchBlocker>("Veil").Fill());
        test.Stage.Overlay.Canvas.Add("Cover").Fill().Active = false;
        var cover = test.Stage.Overlay.Named("Cover")!;
        cover.Attach<TouchBlocker>();
        foreach (var disturb in new System.Action[]
        {
            () => test.Leave(), () => test.Minimise().Restore(), () => cover.Active = true, () => test.Stage.Scenes.Load("Popup"),
            () => ((IWindowContent)test.Stage).PointerLeft(isCancelled: true),
        })
        {
            foreach (var way in new[] { 0, 200 })
            {
                test.Press(middle).Frame().Move(middle + new Vector2(way, 0)).Frame();
                log.Clear();
                disturb();
                test.Play(0.1).Move(middle + new Vector2(way, 10)).Frame().Release(middle).Frame();
                Assert.Equal(("", true, false), (Take(), ends[^1], test.Stage.Pointer.IsDown));
                cover.Active = false;
                if (test.Stage.Scenes["Popup"] is { } popup) test.Stage.Scenes.Unload(popup);
                test.Frame();
            }
        }
        test.Tap("Card");
        Assert.Equal(("Click", false), (Take(), ends[^1]));
    }

    [Fact]
    public void A_swipe_within_one_frame_is_a_swipe()
    {
        Box(test.Canvas, "Page", PointerEventKind.BeginDrag, PointerEventKind.Drag, PointerEventKind.EndDrag, PointerEventKind.Click);
        test.Press(new(270, 480)).Release(new(300, 480)).Frame();
        Assert.Equal("Page BeginDrag, Page Drag, Page EndDrag", Take());
    }

    [Fact]
    public void An_event_sent_during_another_does_not_replace_it()
    {
        var box = test.Canvas.Add("Box");
        box.Attach<PointerCallbacks>().On(PointerEventKind.Down, _ => test.Stage.Pointer.CancelClick());
        box.Attach<PointerCallbacks>().On(PointerEventKind.Down, _ => log.Add("Down")).On(PointerEventKind.Up, _ => log.Add("Up"));
        test.Press(new(270, 480)).Frame();
        Assert.Equal("Up, Down", Take());
    }

    [Fact]
    public void A_second_tap_in_the_same_frame_does_not_reach_a_popup_that_the_first_one_closed()
    {
        var clicks = 0;
        test.Stage.Scenes.Register("Popup", scene => scene.Canvas.Add<Button>("Buy").OnClick(() =>
        {
            clicks++;
            test.Stage.Scenes.Unload(scene);
        }));
        test.Stage.Scenes.Load("Popup");
        test.Play(0.1);
        var middle = new Vector2(270, 480);
        test.Press(middle).Release(middle).Press(middle).Release(middle).Frame();
        Assert.Equal(1, clicks);
    }

    [Fact]
    public void A_tap_is_meant_for_what_was_there_when_the_finger_set_out()
    {
        var clicks = new List<string>();
        var (face, question) = (Add(test.Canvas, "Face"), Add(test.Canvas, "Question"));
        question.Active = false;
        test.Play(1).Tap("Face");
        question.Active = true;
        // Whoever goes on tapping hasn't seen the question.
        for (var i = 0; i < 5; i++) test.Play(0.3).Tap("Question");
        Assert.Equal(["Face"], Take());
        test.Play(0.5).Tap("Question").Play(0.1).Tap("Question");
        Assert.Equal(["Question", "Question"], Take());
        // It can't do any harm if the new thing only continues what is being shown.
        question.Active = false;
        var lesson = Add(test.Canvas, "Lesson");
        (lesson.Meaning, lesson.ComesByItself) = (SceneObject.GoOn, true);
        for (var i = 0; i < 3; i++) test.Play(0.3).Tap("Lesson");
        Assert.Equal(["Lesson", "Lesson"], Take());
        lesson.Active = false;
        question.Active = true;
        test.Play(1).Tap("Question");
        Assert.Equal(["Question"], Take());
        // A slow double tap that closes the question.
        question.Active = false;
        test.Play(0.42).Tap("Face");
        Assert.Empty(Take());
        test.Play(0.5).Tap("Face").Play(0.1).Tap("Face");
        Assert.Equal(["Face", "Face"], Take());

        // In between, something else lay there: it may have been meant as well.
        test.Play(1);
        question.Active = true;
        test.Frame();
        question.Active = false;
        test.Play(0.1).Tap("Face");
        Assert.Empty(Take());

        // On a slow computer, the question can't be seen before the next frame.
        test.Play(1);
        question.Active = true;
        test.Frame().Press(new(270, 480)).Frame(1).Release(new(270, 480)).Frame();
        Assert.Empty(Take());
        question.Active = false;

        // Where nothing could be tapped, new things answer at once.
        face.Active = false;
        test.Canvas.Add<TouchBlocker>("Veil").Fill().Object.ToBack();
        test.Play(1);
        face.Active = true;
        test.Frame().Tap("Face");
        Assert.Equal(["Face"], Take());

        SceneObject Add(SceneObject parent, string name) =>
            parent.Add<Button>(name).Size(100, 100).OnClick(() => clicks.Add(name)).Object;

        string[] Take()
        {
            var taken = clicks.ToArray();
            clicks.Clear();
            return taken;
        }
    }

    [Fact]
    public void Whoever_taps_on_and_on_gets_the_way_on_once_they_have_had_time_to_see_it()
    {
        var clicks = 0;
        test.Canvas.Add<Button>("Face").Size(100, 100);
        test.Play(1).Tap("Face");
        test.Canvas.Add<Button>("Next match").Size(100, 100).OnClick(() => clicks++).Object.ComesByItself = true;
        for (var i = 0; i < 6; i++) test.Play(0.3).Tap("Next match");
        Assert.Equal(0, clicks);
        test.Play(0.3).Tap("Next match");
        Assert.Equal(1, clicks);

        // Whoever pauses has looked.
        test.Find("Next match").Active = false;
        for (var i = 0; i < 3; i++) test.Play(0.3).TapAt(test.Canvas.WorldBounds.Center);
        test.Find("Next match").Active = true;
        test.Play(0.3).Tap("Next match");
        Assert.Equal(1, clicks);
        test.Play(0.8).Tap("Next match");
        Assert.Equal(2, clicks);
    }

    [Fact]
    public void A_single_tap_does_not_delay_a_button_that_comes_up_there()
    {
        var clicks = 0;
        var next = test.Canvas.Add<Button>("Next match").Size(100, 100).OnClick(() => clicks++).Object;
        (next.Meaning, next.ComesByItself) = (SceneObject.GoOn, true);
        test.Play(1).Tap("Next match");
        next.Meaning = next;
        test.Play(0.7).Tap("Next match");
        Assert.Equal(2, clicks);

        // Some players know where a button will come.
        next.Active = false;
        test.Play(2).TapAt(test.Canvas.WorldBounds.Center);
        next.Active = true;
        test.Play(0.4).Tap("Next match");
        Assert.Equal(3, clicks);
    }
}
