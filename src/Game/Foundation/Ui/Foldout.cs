namespace GinRummy.Game;

/// <summary>An item that can be tapped within a <see cref="Foldout"/>.</summary>
sealed class FoldoutOption(string label)
{
    public string label { get; } = label;
    public Signal<FoldoutOption> onClick { get; } = new();
}

/// <summary>A heading that opens and closes the content below it. Its height changes with that, so put it into a column.</summary>
sealed class Foldout : Component
{
    Label heading = null!;
    Image arrow = null!;

    /// <summary>The content that can be hidden: a column.</summary>
    public SceneObject Content { get; private set; } = null!;

    public bool IsOpen { get; private set; }

    /// <summary>Raised with the new state whenever it opens or closes.</summary>
    public Signal<bool> onEnabled { get; } = new();

    protected override void Created()
    {
        Object.Attach<FitContent>();
        Object.Attach<Line>().Gap = 8;
        var header = Object.Add<Button>("Header").WithFeedback().OnClick(() => SetSelected(!IsOpen)).Object;
        header.Attach<FixedSize>().Height = 52;
        header.Add<Image>("Panel").Show(Look.Panel).Fill();
        heading = header.AddText("", Look.OnTab, Corner.Left).Fill(20, 0, 48, 0);
        heading.Fit = new(SingleLine: true);
        arrow = header.AddArrow();
        Content = Object.Add("Content");
        Content.Attach(new Line { Gap = 8, Padding = new(12, 0) });
        Content.Active = false;
    }

    public Foldout SetLabel(string text)
    {
        heading.SetText(text);
        return this;
    }

    /// <summary>Opens or closes it.</summary>
    public void SetSelected(bool selected)
    {
        IsOpen = Content.Active = selected;
        arrow.TurnTo(selected ? -90 : 0, 0.15f);
        onEnabled.Invoke(selected);
    }

    public Button AddItem(FoldoutOption option)
    {
        var button = Content.AddButton(option.label, ButtonKind.Quiet).OnClick(() => option.onClick.Invoke(option));
        button.Object.Attach<FixedSize>().Height = 52;
        return button;
    }
}
