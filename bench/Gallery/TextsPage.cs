using System.Globalization;

namespace GinRummy.Gallery;

/// <summary>Sizes, languages, tags, inline pictures, and what happens to texts without enough room.</summary>
static class TextsPage
{
    public static void Build(SceneObject page)
    {
        page.Add<Label>("Title").Write("Texts", Look.Title).Size(400, 44).At(Corner.Top, 0, -28);

        var panel = page.Add<Image>("Languages").Show(Look.Panel).Along(Edge.Top, 252, offset: 92, margin: 20).Object;
        var lines = panel.Attach(new Line { Padding = new(20, 18), Gap = 8 });
        panel.Add<Label>("Bold").Write("Sechzehn Augen, größer als üblich", Look.Heading, Corner.Left);
        panel.Add<Label>("Polish").Write("Zażółć gęślą jaźń: karty leżą na stole", Look.Body, Corner.Left);
        panel.Add<Label>("Russian").Write("Ваш ход: возьмите карту из колоды", Look.Body, Corner.Left);
        panel.Add<Label>("Greek").Write("Η σειρά σου, τράβηξε ένα φύλλο", Look.Body, Corner.Left);
        panel.Add<Label>("Tags").Write(
            "A <b>bold</b> word, a <color=#FFD978>golden</color> one, a <size=24>large</size> one and the prize: <sprite=0> 12,500. This text breaks into lines where it has to.",
            Look.Body, Corner.Left);
        panel.Add<Label>("Note").Write("Notes are small and quiet", Look.Note, Corner.Left);

        var tight = page.Add<Image>("Tight").Show(Look.Panel).Along(Edge.Top, 130, offset: 360, margin: 20).Object;
        tight.Add<Label>("Ends").Write("This sentence is much longer than the line that it has been given", Look.Body, Corner.Left)
            .Along(Edge.Top, 30, offset: 14, margin: 20).Fit = new(SingleLine: true);
        tight.Add<Label>("Shrinks").Write("This one makes itself smaller, so that all of it can be read here", Look.Body, Corner.Left)
            .Along(Edge.Top, 30, offset: 48, margin: 20).Fit = new(SingleLine: true, Shrinks: true);
        tight.Add<Label>("Literal").Write("Players write <b>what they like</b> <sprite=0>", Look.Body, Corner.Left)
            .Along(Edge.Top, 30, offset: 82, margin: 20).IsLiteral = true;

        var counter = page.Add<Image>("Counter").Show(Look.Counter).Size(260, 64).At(0, -110);
        var number = counter.Object.Add<Label>("Number").Write("0", new TextStyle(34, 700) { EqualDigits = true, Colour = Look.Gold })
            .Fill(20, 0, 20, 0);
        Count(0);

        AddLivingTexts(page.Add<Image>("Living").Show(Look.Panel).Along(Edge.Bottom, 120, offset: 40, margin: 20).Object);

        void Count(long from) =>
            page.Stage.Tweens.CountUp(from, from + 12_500, 4, value => Write(number, value), number).Then(() => Count(from + 12_500));
    }

    /// <summary>Texts that follow the values they show.</summary>
    static void AddLivingTexts(SceneObject panel)
    {
        var texts = new LocalizationService();
        texts.ParseAndUpdate("""
            <texts>
              <text key="owned">You own {{suitcases}}</text>
              <text key="suitcases">
                <plural var="amount" category="cardinal"><One>{amount} suitcase</One><Other>{amount} suitcases</Other></plural>
              </text>
              <text key="next">
                <plural var="amount" category="ordinal">
                  <One>The {amount}st is yours</One><Two>The {amount}nd is yours</Two><Few>The {amount}rd is yours</Few><Other>The {amount}th is yours</Other>
                </plural>
              </text>
              <text key="prizes"><value>{prize} ×{count}</value><enumeration var="prizes" data="prize" join=", " /><enumeration var="counts" data="count" /></text>
            </texts>
            """, "");
        texts.SetLocaleData("prizes", ["Chips", "Gems", "Card back"]);
        panel.Attach<Context>().Use(Container.Build(panel.Stage, bindings => bindings.Instance(texts)));
        var amount = 0;
        var lines = panel.Add("Lines").Fill(0, 0, 150, 0).Attach(new Line { Padding = new(20, 18), Gap = 8 });
        foreach (var (key, style) in new[] { ("owned", Look.Heading), ("next", Look.Body), ("prizes", Look.Note) })
            lines.Object.AddText(key, style, Corner.Left);
        panel.AddButton("One more", ButtonKind.Gold).OnClick(Add).Size(130, 52).At(Corner.Right, -16);
        Add();

        void Add()
        {
            texts.SetLocaleData("amount", ++amount);
            texts.SetLocaleData("counts", [amount * 500, amount]);
        }
    }

    static void Write(Label label, long value)
    {
        Span<char> text = stackalloc char[32];
        value.TryFormat(text, out var length, "N0", CultureInfo.InvariantCulture);
        label.Set(text[..length]);
    }
}
