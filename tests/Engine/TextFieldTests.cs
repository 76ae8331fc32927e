using System.Numerics;

namespace GinRummy.Engine.Tests;

public class TextFieldTests
{
    readonly TestStage test = new();
    readonly TextField field;
    readonly List<string> changes = [];

    public TextFieldTests()
    {
        field = test.Canvas.Add<TextField>("Name").Size(300, 44);
        field.Placeholder = "Your name, as others shall see it";
        field.Changed.AddListener(changes.Add);
    }

    [Fact]
    public void Typing_goes_where_the_cursor_is_and_replaces_the_selection()
    {
        test.Type("lost");
        Assert.Equal("", field.Text);
        test.Tap("Name").Type("Gin").Type(" Rumy").PressKey(Key.Left).Type("m");
        Assert.Equal("Gin Rummy", field.Text);
        test.PressKey(Key.Home).PressKey(Key.Right, KeyModifiers.Shift | KeyModifiers.Control);
        Assert.Equal("Gin", field.Selection);
        test.PressKey(Key.X, KeyModifiers.Control).PressKey(Key.Delete).PressKey(Key.End).Type(" ").PressKey(Key.V, KeyModifiers.Control);
        Assert.Equal("Rummy Gin", field.Text);
        test.PressKey(Key.A, KeyModifiers.Control).PressKey(Key.Backspace);
        Assert.Equal("", changes[^1]);
        test.Type("a👍🏽").PressKey(Key.Backspace);
        Assert.Equal("a", field.Text);
    }

    [Fact]
    public void On_a_Mac_Option_takes_a_word_and_Command_everything_up_to_the_end()
    {
        test.Tap("Name").Type("one two three").PressKey(Key.Backspace, KeyModifiers.Option);
        test.PressKey(Key.Left, KeyModifiers.Command).Type("x");
        Assert.Equal("xone two ", field.Text);
        test.PressKey(Key.Right, KeyModifiers.Option).PressKey(Key.Backspace, KeyModifiers.Command);
        Assert.Equal(" two ", field.Text);
    }

    [Fact]
    public void Keys_that_change_the_line_stay_within_the_text()
    {
        field.Size(120, 80).HasLines = true;
        test.Tap("Name").PressKey(Key.Down).Type("a").PressKey(Key.Enter).Type("bcd");
        test.PressKey(Key.Up).Type("e").PressKey(Key.Down).Type("f");
        Assert.Equal("ae\nbcfd", field.Text);
        field.Text = "one two three four";
        test.PressKey(Key.Up).Type("x");
        test.PressKey(Key.Home).PressKey(Key.Down).PressKey(Key.End).Type("y").PressKey(Key.Home).Type("z");
        Assert.Equal("one twox zthree foury", field.Text);
        // Where no line breaks are wanted, the key ends the typing, and nothing is refused.
        field.Accepts = char.IsLetter;
        field.Refused.AddListener(() => Assert.Fail("refused"));
        test.PressKey(Key.Enter).Type("g");
        Assert.Equal("one twox zthree foury", field.Text);
    }

    [Fact]
    public void Text_can_be_typed_whatever_keys_were_pressed_before()
    {
        var random = new Random(7);
        Key[] keys =
        [
            Key.Left, Key.Right, Key.Up, Key.Down, Key.Home, Key.End, Key.Backspace, Key.Delete, Key.Enter, Key.A, Key.C, Key.X, Key.V,
        ];
        field.Size(120, 80).HasLines = true;
        test.Tap("Name");
        for (var i = 0; i < 2000; i++)
        {
            for (var presses = random.Next(6); presses > 0; presses--)
                test.PressKey(keys[random.Next(keys.Length)], (KeyModifiers)random.Next(4));
            if (random.Next(3) == 0) test.TapAt(test.Find("Name").WorldPosition + new Vector2(random.Next(-60, 60), random.Next(-40, 40)));
            var before = field.Text.Length - field.Selection.Length;
            test.Type("👍🏽");
            Assert.Equal(before + "👍🏽".Length, field.Text.Length);
            if (field.Text.Length > 200) field.Text = "";
        }
    }

    [Fact]
    public void The_tab_key_goes_from_field_to_field()
    {
        test.Canvas.Add<TextField>("Closed").Size(300, 44).At(0, 100).Interactable = false;
        var other = test.Canvas.Add<TextField>("Password").Size(300, 44).At(0, -100);
        other.Text = "old";
        test.Tap("Name").Type("Ada").PressKey(Key.Tab).Type("new").PressKey(Key.Tab).Type("Bea").PressKey(Key.Tab, KeyModifiers.Shift);
        Assert.Equal(("Bea", "new", true), (field.Text, other.Text, other.HasFocus));

        // While the form is being sent, none of them respond.
        test.Canvas.Interactable = false;
        test.PressKey(Key.Tab);
        Assert.True(other.HasFocus);
    }

    [Fact]
    public void Two_quick_taps_select_a_word()
    {
        field.Text = "Gin Rummy";
        var inTheFirstWord = test.Find("Name").WorldPosition - new Vector2(120, 0);
        test.TapAt(inTheFirstWord).Play(1).TapAt(inTheFirstWord);
        Assert.Equal("", field.Selection);
        test.TapAt(inTheFirstWord);
        Assert.Equal("Gin", field.Selection);
    }

    [Fact]
    public void Filter_and_limit_hold_for_typed_and_pasted_text()
    {
        field.Accepts = char.IsAsciiLetterOrDigit;
        field.Limit = 8;
        var refused = 0;
        field.Refused.AddListener(() => refused++);
        test.Window.Clipboard = "12-34\n56<b>789";
        test.Tap("Name").Type("a b").PressKey(Key.V, KeyModifiers.Control).Type("x");
        Assert.Equal(("ab123456", 2), (field.Text, refused));
        (field.Accepts, field.Limit) = (null, 0);
        field.Text = "";
        test.Window.Clipboard = "See you\r\ntomorrow\n";
        test.PressKey(Key.V, KeyModifiers.Control);
        Assert.Equal("See you tomorrow", field.Text);
        field.SetSilently("set by code");
        Assert.Equal("See you tomorrow", changes[^1]);
    }

    [Fact]
    public void Focus_comes_with_a_tap_and_goes_with_a_tap_elsewhere()
    {
        var focus = new List<bool>();
        string? sent = null;
        field.Focused.AddListener(focus.Add);
        field.Submitted.AddListener(text => sent = text);
        test.Tap("Name").Type("hello");
        Assert.NotNull(test.Window.TextInput);
        test.TapAt(new(20, 20));
        Assert.Null(test.Window.TextInput);
        test.Tap("Name").PressKey(Key.Enter);
        Assert.Equal(("hello", false), (sent, field.HasFocus));
        field.KeepsFocus = true;
        test.Play(1).Tap("Name").TapAt(new(20, 20)).PressKey(Key.Enter).Type("!");
        Assert.Equal("hello!", field.Text);
        Assert.Equal([true, false, true, false, true], focus);
        field.Object.Active = false;
        Assert.False(field.HasFocus);

        var unused = 0;
        test.Stage.Keyboard.Unhandled += _ => unused++;
        test.Stage.Keyboard.SetFocus(test.Canvas.Add<Greedy>("Greedy"));
        test.PressKey(Key.Escape).Find("Greedy").Destroy();
        test.Frame().PressKey(Key.Escape);
        Assert.Equal(2, unused);
    }

    [Fact]
    public void Text_being_composed_is_shown_before_it_counts()
    {
        test.Tap("Name").Type("ab");
        IWindowContent window = test.Stage;
        window.TextComposed("ni");
        test.Frame();
        Assert.Equal("ab", field.Text);

        // Until then, keys are meant for the input method.
        var unused = 0;
        test.Stage.Keyboard.Unhandled += _ => unused++;
        field.Submitted.AddListener(_ => Assert.Fail("The text wasn't complete"));
        test.PressKey(Key.Enter).PressKey(Key.Backspace).Type("你");
        Assert.Equal("ab你", field.Text);
        window.TextComposed("ha");
        window.KeyPressed(Key.Escape, KeyModifiers.None);
        window.TextComposed("");
        window.KeyReleased(Key.Escape);
        test.Frame();
        Assert.Equal(0, unused);
        test.PressKey(Key.Escape);
        Assert.Equal(2, unused);
    }

    [Fact]
    public void A_field_takes_no_text_behind_a_popup_or_in_a_disabled_group()
    {
        var unused = new List<string>();
        test.Stage.Keyboard.Unhandled += key => unused.Add(key.Text);
        test.Tap("Name").Type("a");
        test.Stage.Scenes.Register("Popup", _ => { });
        test.Stage.Scenes.Load("Popup");
        test.Play(0.1);
        test.Stage.Ground.IsFrozen = true;
        test.Type("b");
        test.Stage.Ground.IsFrozen = false;
        test.Type("c").TapAt(new(20, 20));
        test.Canvas.Interactable = false;
        test.Tap("Name").Type("d");
        Assert.Equal(("ac", "b,d"), (field.Text, string.Join(',', unused)));
    }

    /// <summary>Uses every key, and never gives up the focus.</summary>
    sealed class Greedy : Component, IKeyTarget
    {
        public bool On(KeyEvent key) => true;
        public void FocusChanged(bool focused) { }
    }
}
