using System.Text.RegularExpressions;

namespace GinRummy.Game;

sealed class CreateClubView
{
    readonly ClubEmblem emblem;
    readonly Switch isPrivate;
    readonly DropdownView language;
    readonly Button confirm, edit, close;
    readonly Label title, counter;
    readonly Popup popup;
    readonly LocalizationService texts;

    public CreateClubView(
        SceneObject canvas, Popup popup, ClubsService clubs, StyleService styles, LocalizationService texts, IPopupService popups,
        IEventStreamDispatcher events)
    {
        (this.popup, this.texts) = (popup, texts);
        var limits = styles.Current.clubs?.clubCreation ?? new();
        var mostDescription = Limit(limits.clubDescription.clubDescriptionMaxChar, usual: 120);
        texts.SetLocaleData(LocaleDataKeys.ClubDescriptionLimit, mostDescription);
        LeastNameLength = Limit(limits.clubName.clubNameMinChar, usual: 2);
        var panel = canvas.AddDialog(500);
        title = panel.AddTitle("");
        var head = panel.AddPlace(136);
        edit = head.Add<Button>("Emblem").Size(128, 128).At(Corner.Left).OnClick(() => popups.Show(PopupNames.EditClubLogo)).WithFeedback();
        edit.Face = edit.Object.Add("Face").Fill();
        emblem = edit.Face.AddClubEmblem(122);
        var pencil = edit.Face.Add<Image>("Pencil").Show(Look.Menu).Size(42, 42).At(Corner.BottomRight);
        pencil.Object.AddPicture("Edit", 22);

        var name = head.Add("Name").Fill(146, 28, 0, 0);
        Name = new(name, texts, "name", Limit(limits.clubName.clubNameMaxChar, usual: 24));
        Name.Field.Along(Edge.Top, 52, 0);
        var about = panel.AddPlace(118);
        Description = new(about, texts, "description", mostDescription, hasLines: true);
        Description.Field.Along(Edge.Top, 92, 0);
        counter = about.AddText("", Look.Note, Corner.Right).Along(Edge.Bottom, 20, 0);

        var type = panel.AddPlace(48);
        type.AddText("clubs.createEdit.popup.type", Look.Body, Corner.Left).Fill(4, 0, 80, 0).Fit = new(Shrinks: true);
        isPrivate = type.AddSwitch("Private").At(Corner.Right);
        var talk = panel.AddPlace(48);
        talk.AddText("clubs.createEdit.popup.language", Look.Body, Corner.Left)
            .Fill(4, 0, 250, 0).Fit = new(SingleLine: true, Shrinks: true);
        language = talk.AddDropdown(clubs.availableLanguages).Size(220, 48).At(Corner.Right);
        confirm = panel.AddButton("clubs.createEdit.popup.confirm").OnClick(() => events.Enqueue(new CreateClubConfirmClickAction(Draft)));
        close = panel.AddCloseButton().OnClick(popup.Close);

        Name.Changed.AddListener(Update);
        Description.Changed.AddListener(Update);

        static int Limit(int own, int usual) => own > 0 ? own : usual;
    }

    public ClubTextField Name { get; }
    public ClubTextField Description { get; }
    public int LeastNameLength { get; }

    /// <summary>Leading and trailing spaces don't count.</summary>
    ClubDraft Draft => new(Name.Text.Trim(), Description.Text.Trim(), isPrivate.IsOn ? ClubType.Private : ClubType.Public,
        language.GetSelectedText(), new());

    public void Show(ClubDraft club, ClubsEmblemDTO? sign)
    {
        title.SetText("clubs.createEdit.popup.title");
        confirm.SetText("clubs.createEdit.popup.confirm");
        Name.Text = club.name;
        Description.Text = club.description;
        isPrivate.SetActive(club.type == ClubType.Private);
        language.SelectText(club.language);
        ShowEmblem(sign);
        Update();
    }

    public void ShowEmblem(ClubsEmblemDTO? sign) => emblem.Show(sign);

    /// <summary>A club is being founded or changed, which can't be cancelled.</summary>
    public void SetBusy(bool busy = true)
    {
        popup.IsBusy = busy;
        confirm.SetBusy(busy);
        foreach (var button in new[] { edit, close }) button.Interactable = !busy;
        Name.Field.Interactable = Description.Field.Interactable = isPrivate.Interactable = !busy;
        language.Object.Interactable = !busy;
    }

    /// <summary>Updates the character counts, and lets the player confirm only if no text is marked as wrong.</summary>
    void Update()
    {
        texts.SetLocaleData(LocaleDataKeys.ClubDescriptionLength, Description.Text.Length);
        counter.SetText("clubs.createEdit.popup.description.counter");
        confirm.Interactable = !Name.HasError && !Description.HasError;
    }
}

/// <summary>A text about a club. Forbidden words stay marked until the player edits the text.</summary>
sealed class ClubTextField
{
    /// <summary>The characters allowed here in addition to those of a player's name.</summary>
    const string Signs = "_.:-,+#/*=?!;";

    readonly Label marked, note;
    readonly LocalizationService texts;
    readonly string name;

    /// <param name="name">The field's name in its text keys.</param>
    /// <param name="hasLines">The text may wrap to several lines. The player can't enter line breaks.</param>
    public ClubTextField(SceneObject parent, LocalizationService texts, string name, int limit, bool hasLines = false)
    {
        (this.texts, this.name) = (texts, name);
        Field = parent.AddField(texts.Say($"clubs.createEdit.popup.{name}.placeholder"), limit);
        Field.Accepts = letter => ProfileNameValidator.IsAllowed(letter) || Signs.Contains(letter);
        Field.HasLines = hasLines;
        marked = Field.Object.AddText("", Look.Body, hasLines ? Corner.TopLeft : Corner.Left).Fill(14, 8, 14, 8).Hidden();
        marked.Fit = new(Shrinks: true);
        marked.Object.Touchable = false;
        note = Field.Object.AddText("", Look.Note with { Colour = Look.AlertText }, Corner.TopLeft)
            .Along(Edge.Bottom, 38, -44, margin: 4).Hidden();
        note.Fit = new(Shrinks: true);
        Field.Changed.AddListener(_ => Changed.Invoke());
        Field.Refused.AddListener(() => Say("clubs.createEdit.popup.letters"));
        Field.Focused.AddListener(isFocused =>
        {
            if (isFocused || !HasError) ShowPlain();
        });
    }

    public TextField Field { get; }
    public string Text { get => Field.Text; set => Field.SetSilently(value); }
    public bool HasError => marked.Object.Active;

    /// <summary>Raised when the text has changed, or has been marked as wrong.</summary>
    public Signal Changed { get; } = new();

    /// <param name="code">One of <see cref="ClubsResultCode"/>.</param>
    public void ShowError(string code, string[]? words = null)
    {
        texts.SetLocaleData(string.Format(LocaleDataKeys.ClubTextErrorCode, name), code);
        Say($"clubs.createEdit.popup.{name}.error");
        marked.Text = Mark(Field.Text, words ?? []);
        marked.Hidden(false);
        Field.Style = Look.Body with { Colour = SkiaSharp.SKColors.Transparent };
        Changed.Invoke();
    }

    void Say(string text) => note.SetText(text).Hidden(false);

    void ShowPlain()
    {
        note.Hidden();
        marked.Hidden();
        Field.Style = Look.Body;
        Changed.Invoke();
    }

    /// <summary>Colours whole words, wherever they occur.</summary>
    static string Mark(string text, string[] words)
    {
        var any = string.Join('|', words.Select(word => Regex.Escape(Label.Literal(word))));
        return words.Length == 0
            ? Label.Literal(text) : Regex.Replace(Label.Literal(text), $@"(?<!\w)({any})(?!\w)", "<color=#FF6B6F>$1</color>");
    }
}

partial class LocaleDataKeys
{
    public const string
        ClubTextErrorCode = "clubs.createEdit.popup.{0}.errorCode",
        ClubDescriptionLength = "clubs.createEdit.popup.description.charAmount",
        ClubDescriptionLimit = "clubs.createEdit.popup.description.charMax";
}
