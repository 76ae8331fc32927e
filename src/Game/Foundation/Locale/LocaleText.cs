namespace GinRummy.Game;

enum AutoLocalizeType
{
    /// <summary>Updates the text with every change for as long as it is on the screen.</summary>
    KeepUpdated,
    Once,

    /// <summary>Doesn't look anything up, but shows the text that <see cref="LocaleText.SetText"/> gives it.</summary>
    Manual,
}

/// <summary>Shows the text of a key on its object's <see cref="Label"/>, in the player's language and always up to date.</summary>
sealed class LocaleText : Component
{
    LocalizationService? localizationService;
    Label label = null!;

    public Signal onTextChange { get; } = new();

    public string xmlKey { get; private set; } = "";

    /// <summary>The id of a value that the text needs but that hasn't been set yet, if there is one.</summary>
    public string? Lacking { get; set; }

    public AutoLocalizeType AutoLocalize
    {
        get;
        set
        {
            field = value;
            if (value == AutoLocalizeType.Manual) Unregister();
            else Register();
        }
    }

    /// <summary>The index of the condition's text that is shown, by its position in the file.</summary>
    public int ConditionIndex { get; set { field = value; Choose(value); } }

    protected override void Created()
    {
        label = Object.Get<Label>() ?? throw new InvalidOperationException($"{Object.Path} has no label to show a text on");
        if (Object.Get<LocaleText>() != this) Log.Warn($"More than one locale text in {Object.Scene.Name} on {Object.Path}");
    }

    protected override void OnEnabled()
    {
        localizationService ??= Object.Above<Context>()?.Container?.Resolve<LocalizationService>();
        Register();
    }

    protected override void OnDisabled() => Unregister();

    void Register()
    {
        if (IsRunning && AutoLocalize != AutoLocalizeType.Manual) localizationService?.Register(this);
    }

    void Unregister() => localizationService?.Unregister(this);

    /// <summary>Shows the text of another key. For the same key, it refreshes the text.</summary>
    public void SetXmlKey(string key)
    {
        Unregister();
        xmlKey = key;
        Register();
    }

    public string GetText() => label.Text;

    /// <summary>Shows the given text. Null keeps the old one.</summary>
    public void SetText(string? text)
    {
        if (AutoLocalize == AutoLocalizeType.Once) AutoLocalize = AutoLocalizeType.Manual;
        if (text != null) label.Text = text;
        onTextChange.Invoke();
    }

    /// <summary>Shows the text of the key as it is now, even where it isn't kept up to date.</summary>
    public void UpdateLocale()
    {
        if (!string.IsNullOrWhiteSpace(xmlKey)) SetText(localizationService?.LocalizeString(xmlKey));
    }

    void Choose(int index)
    {
        if (localizationService?.GetContentByKey(xmlKey) is not { } entry)
            Log.Warn($"Can't choose number {index} of the text {xmlKey} on {Object.Path}, because there is no such text");
        else if (entry is ConditionalContent choice && choice.GetConditions() is var conditions && index >= 0 && index < conditions.Count)
            localizationService.SetLocaleData(choice.LocaleDataId, conditions[index]);
    }
}

static class LocaleTexts
{
    /// <summary>Makes a label show the text of a key from now on. If there is no such key, it keeps its text.</summary>
    public static Label Localize(this Label label, string key)
    {
        if ((label.Object.Get<LocaleText>() ?? (key == "" ? null : label.Object.Attach<LocaleText>())) is { } text) text.SetXmlKey(key);
        return label;
    }

    /// <summary>
    /// Writes the texts of a popup once and doesn't update them, since the screen below may change the same values for its own texts.
    /// </summary>
    public static void WriteOnce(this SceneObject popup, LocalizationService texts)
    {
        foreach (var text in popup.All<LocaleText>())
        {
            text.AutoLocalize = AutoLocalizeType.Manual;
            text.SetText(texts.LocalizeString(text.xmlKey));
        }
    }
}
