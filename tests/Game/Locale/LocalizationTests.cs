using System.Collections.Concurrent;
using System.Globalization;
using System.Text.RegularExpressions;

namespace GinRummy.Game.Tests;

public sealed class LocalizationTests : IDisposable
{
    readonly GameStage game = new();

    public LocalizationTests() => game.Test.Canvas.Attach<Context>().Use(game.Game);

    LocalizationService Texts => game.Game.Resolve<LocalizationService>();

    void Read(string texts) => Texts.ParseAndUpdate($"<texts>{texts}</texts>", "");

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData("100%", "100%")]
    [InlineData("{name}{name}", "AnnAnn")]
    [InlineData("{coins}, {coins:U}, {coins:K}, {coins:K8}, {coins:n1}", "1,234,567, 1234567, 1.23M, 1,234,567, 1,234,567.0")]
    [InlineData("{minutes}:{seconds:00}", "3:07")]
    [InlineData("{share} {share:0.0} {names}", "0.25 0.3 Ann Bob Cid")]
    [InlineData("<{nothing}{flag}{name:K}>", "<>")]
    [InlineData("{{greeting}} and {{unknown}}{{name}}", "Hello Ann! and {}{Ann}")]
    [InlineData("{", "{")]
    [InlineData("{} {a {name} }}", "{} {a Ann }}")]
    [InlineData("{coins:Q}", "1,234,567")]
    public void Placeholders_show_values_and_other_texts(string text, string shown)
    {
        Texts.SetLocaleData("name", "Ann");
        Texts.SetLocaleData("coins", 1_234_567);
        Texts.SetLocaleData("minutes", 3);
        Texts.SetLocaleData("seconds", 7);
        Texts.SetLocaleData("share", 0.25f);
        Texts.SetLocaleData("flag", true);
        Texts.SetLocaleData("names", ["Ann", "Bob", "Cid"]);
        Read($"""<text key="greeting">Hello {"{name}"}!</text><text key="text">{text.Replace("<", "&lt;")}</text>""");
        Assert.Equal(shown, Texts.LocalizeString("text"));
    }

    /// <summary>Some countries write the era behind each date, and others before it.</summary>
    [Theory]
    [InlineData("dd.MM.yyyy", "04.03.2026 20:05")]
    [InlineData("d/M/yyyy g", "4/3/2026 20:05")]
    [InlineData("g yyyy/M/d", "2026/3/4 20:05")]
    public void Times_look_as_on_the_players_machine_but_for_the_era(string pattern, string shown)
    {
        var own = CultureInfo.CurrentCulture;
        CultureInfo.CurrentCulture = new("") { DateTimeFormat = { ShortDatePattern = pattern, ShortTimePattern = "HH:mm" } };
        var text = Texts.LocalizeTime(new(2026, 3, 4, 20, 5, 0), withDate: true);
        CultureInfo.CurrentCulture = own;
        Assert.Equal(shown, text);
    }

    [Fact]
    public void Texts_can_be_written_while_they_are_seen_in_the_game()
    {
        const string Written = "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n<texts xmlns=\"locale\">\n  <!-- Greets -->\n{0}</texts>\n";
        var file = Path.Combine(game.Folder, "en-US", "home.xml");
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllText(file, string.Format(Written, "  <text key=\"home.hello\">Hello</text>\n"));
        var (texts, observer) = (new LocalizationService { Languages = game.Folder }, new Observer());
        texts.LoadAppLocale("en-US");
        texts.SetApplocaleObserver(observer);
        var (hello, bye) = (Show("home.hello", ""), Show("home.bye", "Bye!"));
        Assert.Equal("Hello", hello.GetText());

        texts.WriteChangesToFile(hello, "Hello {name}");
        texts.AddNewEntryToFile(bye);
        texts.AddNewEntryToFile(Show("cellar.door", "Creak"));
        Assert.Equal(string.Format(Written, "  <text key=\"home.hello\">Hello {name}</text>\n"
            + "  <text key=\"home.bye\">Bye!</text>\n  <text key=\"cellar.door\">Creak</text>\n"), File.ReadAllText(file));
        texts.SetLocaleData("name", "Ann");
        Assert.Equal(("Hello Ann", "Bye!"), (hello.GetText(), texts.LocalizeString("home.bye")));

        // An editor has changed the file.
        Assert.Equal((Path.GetDirectoryName(file), true), (observer.Folder, observer.IsActive));
        File.WriteAllText(file, File.ReadAllText(file).Replace("Bye!", "So long!"));
        observer.Changed();
        texts.ReloadOnChange();
        Assert.Equal("So long!", bye.GetText());

        LocaleText Show(string key, string text)
        {
            var label = game.Test.Canvas.Add<Label>(key).Write(text, Look.Body).Object.Attach<LocaleText>();
            label.SetXmlKey(key);
            texts.Register(label);
            return label;
        }
    }

    sealed class Observer : ILocaleChangeObserver
    {
        public string Folder { get; private set; } = "";
        public bool IsActive { get; private set; }
        public System.Action Changed { get; private set; } = () => { };

        public void SetFile(string file) => Assert.Equal("*.xml", file);
        public void SetAbsolutePath(string path) => Folder = path;
        public void SetChangeCallback(System.Action callback) => Changed = callback;
        public void Start() => IsActive = true;
        public void Stop() => IsActive = false;
    }

    /// <summary>A text may be on the screen before its value is set.</summary>
    [Fact]
    public void A_value_that_has_not_been_set_is_logged_once()
    {
        var warnings = new ConcurrentQueue<string>();
        EngineConsole.Written += Note;
        Read("""<text key="said">{never}</text><text key="late">{late}</text><text key="shown">{nowhere}</text>""");
        for (var i = 0; i < 2; i++)
        {
            Texts.Say("said");
            var labels = new[] { "late", "shown" }.Select(key => game.Test.Canvas.AddText(key)).ToArray();
            Texts.SetLocaleData("late", "here");
            foreach (var label in labels) label.Object.Destroy();
            game.Test.Frame();
        }
        EngineConsole.Written -= Note;
        // Other tests have texts on the screen at the same time.
        Assert.Equal(["never", "nowhere"],
            warnings.Select(text => Regex.Match(text, @"A text shows \{(never|late|nowhere)\}").Groups[1].Value).Where(id => id != ""));

        void Note(ConsoleLine line) => warnings.Enqueue(line.Text);
    }

    [Fact]
    public void Players_names_are_shown_exactly_as_written()
    {
        Texts.SetLocaleData("name", "{coins}<b><sprite=0>");
        Texts.SetLocaleData("coins", 5);
        Read("""<text key="greeting">Hi {name}</text><text key="text"><value>&lt;b>{{greeting}}</value></text>""");
        Assert.Equal("Hi {coins}<b><sprite=0>".Length, game.Test.Canvas.AddText(Texts.LocalizeString("text")!).LetterCount);
    }

    [Theory]
    [InlineData(0, "K", "0"), InlineData(999, "K", "999"), InlineData(1500, "K", "1.5K"), InlineData(-1500, "K", "-1.5K")]
    [InlineData(999_999, "K", "1000K"), InlineData(2_340_000, "K", "2.34M"), InlineData(3_000_000_000, "K", "3B")]
    [InlineData(12_345, "K6", "12,345"), InlineData(12_345, "K5", "12.35K"), InlineData(long.MinValue, "K", "-9223372036.85B")]
    public void Large_numbers_have_a_short_form(long number, string format, string shown) =>
        Assert.Equal(shown, LocaleNumberFormatter.Format(format, number));

    [Fact]
    public void Numbers_are_shortened_if_there_is_no_room()
    {
        Assert.Equal(("12,345", "12.35K"), (Texts.LocalizeNumber(12_345, 5), Texts.LocalizeNumber(12_345, 4)));
        Assert.Equal(("12.5", "1,234.50"), (Texts.LocalizePercentage(12.5), Texts.LocalizePriceValue(1234.5)));
    }

    [Theory]
    [InlineData("1st 2nd 3rd 4th 11th 12th 13th 21st 22nd 23rd 101st 111th -1st", 1, 2, 3, 4, 11, 12, 13, 21, 22, 23, 101, 111, -1)]
    public void Ordinals_follow_English(string expected, params int[] numbers)
    {
        Read("""
            <text key="place"><plural var="rank" category="ordinal">
              <One>{rank}st</One><Two>{rank}nd</Two><Few>{rank}rd</Few><Other>{rank}th</Other>
            </plural></text>
            """);
        Assert.Equal(expected, string.Join(' ', numbers.Select(rank =>
        {
            Texts.SetLocaleData("rank", rank);
            return Texts.LocalizeString("place");
        })));
    }

    [Theory]
    [InlineData("cardinal", "One"), InlineData("ordinal", "One, Two, Few")]
    public void A_text_that_lacks_a_plural_form_is_named(string category, string missing)
    {
        var warnings = new ConcurrentQueue<string>();
        EngineConsole.Written += Note;
        Read($$"""<text key="short {{category}}"><plural var="rank" category="{{category}}"><other>{rank}.</other></plural></text>""");
        EngineConsole.Written -= Note;
        Assert.Contains(warnings, text => text.EndsWith($"'short {category}' lacks a plural form: {missing}"));

        void Note(ConsoleLine line) => warnings.Enqueue(line.Text);
    }

    [Fact]
    public void Conditions_and_flags_choose_a_text()
    {
        Read("""
            <text key="state"><condition var="connection"><equals value="connected">Connected</equals><default>Connect</default></condition></text>
            <text key="sum"><condition var="coins"><equals value="1,000">A thousand</equals></condition></text>
            <text key="vip"><bool var="isVip"><true>Welcome back, {name}</true></bool></text>
            """);
        Texts.SetLocaleData("name", "Ann");
        Assert.Equal(("Connect", null, null), (Texts.LocalizeString("state"), Texts.LocalizeString("sum"), Texts.LocalizeString("vip")));
        Texts.SetLocaleData("connection", "connected");
        Texts.SetLocaleData("coins", 1000);
        Texts.SetLocaleData("isVip", true);
        Assert.Equal(("Connected", "A thousand", "Welcome back, Ann"),
            (Texts.LocalizeString("state"), Texts.LocalizeString("sum"), Texts.LocalizeString("vip")));
    }

    [Theory]
    [InlineData("last", "Ann (3), Bob (5), Cid (5)"), InlineData("first", "Ann (3), Bob (5), Cid (3)"),
        InlineData("loop", "Ann (3), Bob (5), Cid (3)")]
    public void A_text_is_repeated_for_each_element_of_a_list(string repeat, string shown)
    {
        Read($$"""
            <text key="list">
              <value>{name} ({count})</value>
              <enumeration var="names" data="name" join=", " /><enumeration var="counts" data="count" repeat="{{repeat}}" />
            </text>
            """);
        Assert.Equal("", Texts.LocalizeString("list"));
        var label = game.Test.Canvas.AddText("list");
        Texts.SetLocaleData("counts", [3, 5]);
        Texts.SetLocaleData("names", ["Ann", "Bob", "Cid"]);
        Assert.Equal(shown, label.Text);
    }

    [Fact]
    public void Texts_can_share_a_part_that_uses_its_own_value()
    {
        Read("""
            <text key="item.name"><condition var="item"><equals value="xp_boost">XP boost</equals></condition></text>
            <text key="shop"><value>Buy {{item.name}}</value><forward data="shop.item" to="item" /></text>
            """);
        var label = game.Test.Canvas.AddText("shop");
        Texts.SetLocaleData("shop.item", "xp_boost");
        Assert.Equal("Buy XP boost", label.Text);
    }

    [Fact]
    public void Texts_on_the_screen_follow_their_values()
    {
        Read("""
            <text key="suitcases"><plural var="amount" category="cardinal"><One>{amount} suitcase</One><Other>{amount} suitcases</Other></plural></text>
            <text key="outer">You have {{suitcases}}</text>
            """);
        Texts.SetLocaleData("amount", 1);
        var label = game.Test.Canvas.AddText("outer");
        Assert.Equal("You have 1 suitcase", label.Text);
        Texts.SetLocaleData("amount", 2);
        Assert.Equal("You have 2 suitcases", label.Text);

        label.Object.Active = false;
        Texts.SetLocaleData("amount", 3);
        label.Object.Active = true;
        Assert.Equal("You have 3 suitcases", label.Text);

        Read("""<text key="outer">Open {{suitcases}}</text>""");
        Assert.Equal("Open 3 suitcases", label.Text);
        Texts.ParseAndUpdate("<texts><text key=\"outer\">Broken", "");
        Texts.ParseAndUpdate("""<!DOCTYPE texts [<!ENTITY a "Tricked">]><texts><text key="outer">&a;</text></texts>""", "");
        Assert.Equal("Open 3 suitcases", label.Text);
    }

    [Fact]
    public void Texts_that_refer_to_themselves_do_not_hang_the_game()
    {
        Read("""
            <text key="self">I {{self}}</text><text key="a">a{{b}}</text><text key="b">b{{c}}</text><text key="c">c{{a}}{x}</text>
            <text key="loop1"><value>{y}</value><forward data="one" to="y" propagate="true" /></text>
            <text key="loop2"><value>{y}</value><forward data="two" to="y" propagate="true" /></text>
            """);
        var labels = Array.ConvertAll(["self", "a", "b", "c", "loop1", "loop2"], key => game.Test.Canvas.AddText(key));
        Texts.SetLocaleData("x", "!");
        Texts.SetLocaleData("one", 1);
        Texts.SetLocaleData("two", 2);
        Assert.Equal(["I ", "abc!", "bca!", "cab!"], labels.Take(4).Select(label => label.Text));
    }

    [Fact]
    public void A_value_can_change_its_type_and_reports_changes()
    {
        var changes = 0;
        Texts.localeData.onChange.AddListener(_ => changes++);
        Texts.SetLocaleData("id", "5");
        Texts.SetLocaleData("id", 5);
        Texts.SetLocaleData("id", 5);
        Texts.SetLocaleData("id", 0.3f);
        Texts.SetLocaleData("id", 0.30001f);
        Assert.Equal((3, 0.3f), (changes, Texts.GetLocaleData("id")));
    }

    [Fact]
    public void A_text_shown_once_is_not_updated_and_another_key_shows_another_text()
    {
        var label = game.Test.Canvas.AddText("a");
        var text = label.Object.Get<LocaleText>()!;
        text.AutoLocalize = AutoLocalizeType.Once;
        Assert.Equal("a", label.Text);
        Read(
            """<text key="a">{x}</text><text key="b"><condition var="x"><equals value="1">One</equals><equals value="2">Two</equals></condition></text>""");
        Assert.Equal(AutoLocalizeType.Manual, text.AutoLocalize);
        Texts.SetLocaleData("x", "new");
        Assert.Equal("", label.Text);
        text.AutoLocalize = AutoLocalizeType.KeepUpdated;
        Assert.Equal("new", label.Text);
        label.Localize("b");
        text.ConditionIndex = 1;
        Assert.Equal("Two", label.Text);
    }

    [Fact]
    public void Every_language_gets_the_games_own_texts()
    {
        Texts.LoadAppLocale("de-DE");
        Assert.Equal("Guest", Texts.LocalizeString("guest"));
    }

    [Theory]
    [InlineData(200_000, "2d 7h"), InlineData(3_725, "1h 2m"), InlineData(125, "2:05"), InlineData(5, "0:05"), InlineData(0, "0:00")]
    public void Countdowns_show_what_matters(int seconds, string shown)
    {
        Texts.LoadAppLocale("en-US");
        game.Game.Resolve<TimerService>().StartCountdown(seconds, "countdown");
        game.Test.Frame(0);
        Assert.Equal(shown, Texts.LocalizeString("countdown"));
    }

    [Fact]
    public void A_text_is_written_letter_by_letter()
    {
        var finished = 0;
        var label = game.Test.Canvas.AddText("<b>Hi</b>, <sprite=0>!");
        var writer = new TypeWriterText { delayInSeconds = 0.1f, punctuationMultiplier = 3, punctuationEnabled = true };
        writer.onWritingFinished.AddListener(() => finished++);
        label.Object.Attach(writer);
        game.Test.Play(0.05);
        Assert.Equal(0, label.MostVisible);
        game.Test.Play(0.2);
        Assert.Equal(2, label.MostVisible);
        game.Test.Play(0.2);
        Assert.Equal(2, label.MostVisible);
        game.Test.Play(0.1);
        Assert.Equal((3, 0), (label.MostVisible, finished));
        game.Test.Play(0.3);
        Assert.Equal((6, 1), (label.MostVisible, finished));
        writer.StartWriting();
        game.Test.Play(0.1);
        writer.SkipTyping();
        game.Test.Play(1);
        Assert.Equal((int.MaxValue, 2), (label.MostVisible, finished));
    }
}
