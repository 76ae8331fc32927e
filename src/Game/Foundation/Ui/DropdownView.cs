namespace GinRummy.Game;

/// <summary>Shows one of several texts; a tap opens the list to choose from.</summary>
sealed class DropdownView : Component
{
    const float RowHeight = 46;
    const int MostRows = 7;

    readonly List<string> options = [];
    Label label = null!;
    Image arrow = null!;

    /// <summary>Raised when the player chooses another text.</summary>
    public Signal<string> Selected { get; } = new();

    protected override void Created()
    {
        Object.Attach<Image>().Show(Look.Field);
        Object.Attach<Button>().WithFeedback().OnClick(Open);
        label = Object.Add<Label>("Text").Write("", Look.Body, Corner.Left).Fill(16, 0, 44, 0);
        label.Fit = new(SingleLine: true);
        arrow = Object.AddArrow().Turned(-90);
    }

    /// <summary>Adds texts to the list. The first one is shown until another is chosen.</summary>
    public DropdownView SetOptions(params IEnumerable<string> texts)
    {
        options.AddRange(texts);
        if (label.Text == "") SelectText("");
        return this;
    }

    public string GetSelectedText() => label.Text;

    /// <summary>Shows a text, or the first one if it isn't in the list. Doesn't raise <see cref="Selected"/>.</summary>
    public void SelectText(string text)
    {
        if (options.Count > 0) label.Text = options.Contains(text) ? text : options[0];
    }

    void Open()
    {
        var (field, flyout) = (Object.WorldBounds, Flyout.Open(Object.Scene));
        var height = Math.Min(options.Count, MostRows) * RowHeight + 12;
        var isBelow = field.Bottom - height - 6 >= 8;
        var panel =
            flyout.AddPanel(field.Width, height, field.Center.X, isBelow ? field.Bottom - 6 - height / 2 : field.Top + 6 + height / 2);
        var list = panel.Add<ListView<string>>("Options").Fill(6);
        list.UsualLength = RowHeight;
        list.Make = _ => new Option(text => text == label.Text, text =>
        {
            flyout.Close();
            if (text == label.Text) return;
            label.Text = text;
            Selected.Invoke(text);
        });
        list.SetItems(options);
        list.JumpTo(Math.Max(0, options.IndexOf(label.Text)), 0.5f, 0.5f);
        arrow.TurnTo(90, 0.15f);
        flyout.Closed.AddListener(() => arrow.TurnTo(-90, 0.15f));
    }

    sealed class Option(Func<string, bool> isSelected, Action<string> select) : Row<string>
    {
        Image light = null!, check = null!;
        Label label = null!;

        protected override void Created()
        {
            this.Size(Object.Width, RowHeight);
            Object.Attach<Button>().WithFeedback().OnClick(() => select(Item));
            Object.Attach<GroundLight>();
            light = Object.Add<Image>("Light").Show(Look.TabLight).Fill(0, 1, 0, 1);
            label = Object.Add<Label>("Text").Write("", Look.Body, Corner.Left).Fill(12, 0, 40, 0);
            label.Fit = new(SingleLine: true);
            check = Object.Add<Image>("Check").Show("Check").Size(18, 18).At(Corner.Right, -12);
        }

        protected override void Show(string text)
        {
            label.Text = text;
            light.Enabled = check.Enabled = isSelected(text);
        }
    }
}
