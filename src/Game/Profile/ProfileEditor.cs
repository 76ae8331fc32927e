using SkiaSharp;

namespace GinRummy.Game;

/// <summary>Where the player chooses a name and a face.</summary>
sealed class ProfileEditor
{
    const int MostLetters = 40;
    const string Social = "avatar_social";

    /// <summary>The kinds of faces. Each has a tab if there are any.</summary>
    static readonly string[] AvatarTabs = ["avatar_male", "avatar_female", Social];

    static readonly Picture Chosen = Shapes.Panel(22, SKColor.Parse("#3C5389"), SKColor.Parse("#2B3E6B"), edge: Tone.Go.Light);

    readonly AvatarViewInterface face;
    readonly TextField name;
    readonly Label hint;
    readonly Button save;
    readonly SceneObject faces;
    readonly Tabs<string> tabs;
    readonly GridView<UserInventoryItem> grid;
    readonly LocalizationService texts;
    readonly InventoryService inventory;
    readonly IEventStreamDispatcher events;
    readonly SceneObject? offer;
    List<UserInventoryItem> items = [];
    List<string> kinds = [];
    string currentName = "", goodName = "", tab = "";
    bool isOffered;

    /// <param name="account">Offers to link an account, instead of the faces that the account would bring.</param>
    public ProfileEditor(
        SceneObject area, LocalizationService texts, InventoryService inventory, IEventStreamDispatcher events,
        AccountOffer? account = null)
    {
        (Object, this.texts, this.inventory, this.events) = (area, texts, inventory, events);
        face = area.AddAvatar(128);
        face.Object.At(Corner.Top, 0, -20);
        name = area.AddField(texts.Say("profile.edit.name"), MostLetters).Size(340, 52).At(Corner.Top, 0, -164);
        name.Accepts = ProfileNameValidator.IsAllowed;
        name.Focused.AddListener(MindTyping);
        name.Refused.AddListener(() => Hint("profile.edit.letters", isAlert: true));
        hint = area.AddText("profile.edit.hint", Look.Note).Size(500, 20).At(Corner.Top, 0, -222);
        faces = area.Add("Faces").Fill(0, 256, 0, 92);
        tabs = faces.AddTabs<string>().Along(Edge.Top, 48);
        tabs.Selected.AddListener(Open);
        grid = faces.AddGrid<UserInventoryItem>(3, _ => new FaceCell(this)).Fill(0, 60, 0, 0);
        grid.Lines.Swiped.AddListener(Turn);
        if (account != null)
        {
            offer = faces.Add("Account").Fill(0, 60, 0, 0);
            offer.Attach<SwipeReceiverComponent>().onSwipe.AddListener(way => Turn(way == SwipeDirection.Left ? -1 : 1));
            var column = offer.AddColumn(12).Size(400, 0);
            column.AddPlace(116).AddPicture("Account", 108);
            column.AddText("account.offer.title", Look.Heading);
            column.AddText("account.offer.body", Look.Body with { Colour = Look.Quiet });
            account.AddButton(column.AddPlace(72), ThirdPartyConnectEntryPoint.Profile, ButtonKind.Quiet).Size(260, 60).At(Corner.Bottom);
        }
        var buttons = area.Add("Buttons").Along(Edge.Bottom, 60, 16);
        buttons.Attach<Line>();
        (Cancel, save) = buttons.AddChoice("profile.edit.cancel", "profile.edit.save");
        Cancel.OnClick(() => events.Enqueue(new PlayerEditingCancelAction()));
        save.OnClick(Save);
        name.Submitted.AddListener(_ =>
        {
            // Whoever still needs a face chooses it next.
            if (IsAccepted && (Selected != null || !IsRequired)) save.Click();
        });
    }

    public SceneObject Object { get; }
    public Button Cancel { get; }

    /// <summary>Whether the player has to have a name and a face of their own before the game goes on.</summary>
    public bool IsRequired { get; init; }

    public UserInventoryItem? Selected { get; private set; }

    /// <param name="offersAccount">There is an account to link.</param>
    public void Show(string playersName, List<UserInventoryItem> avatars, UserInventoryItem? active, bool offersAccount = false)
    {
        currentName = goodName = playersName;
        name.SetSilently(playersName);
        Hint("profile.edit.hint");
        // The picture of a linked account may not be known on this device.
        items = avatars.FindAll(item => item.clientConfig.GetValueOrDefault(ItemProperties.ShowBehavior) == "always"
            && (item.amount > 0 || item == active || SelectionBehaviour.Of(item, 0) == SelectionBehaviour.Select)
            && !AvatarHelper.IsPlaceholderUrl(item.clientConfig.GetValueOrDefault(ItemProperties.Url)));
        tabs.Clear();
        kinds = [.. AvatarTabs.Where(kind => items.Exists(item => TabOf(item) == kind))];
        isOffered = offersAccount && offer != null;
        if (isOffered && !kinds.Contains(Social)) kinds.Add(Social);
        // The first tab also has the faces that belong to no other.
        texts.SetLocaleData(LocaleDataKeys.ProfileHasOtherFaces,
            items.Exists(item => !AvatarTabs.Contains(item.clientConfig.GetValueOrDefault(ItemProperties.Category))));
        foreach (var kind in kinds) tabs.Add($"profile.edit.tab.{kind}", kind);
        var isAmongThem = active != null && items.Contains(active);
        // Whoever has to choose a face hasn't done so yet if theirs isn't among them.
        Select(isAmongThem || !IsRequired ? active : null);
        tabs.Select(isAmongThem ? TabOf(active!) : AvatarTabs[0]);
    }

    static string TabOf(UserInventoryItem item) =>
        item.clientConfig.GetValueOrDefault(ItemProperties.Category) is { } category && AvatarTabs.Contains(category)
            ? category : AvatarTabs[0];

    void Open(string kind)
    {
        tab = kind;
        var offers = isOffered && kind == Social;
        offer?.Active = offers;
        grid.Hidden(offers);
        grid.SetItems(items.Where(item => TabOf(item) == kind));
    }

    void Turn(int way)
    {
        if (kinds.ElementAtOrDefault(kinds.IndexOf(tab) - way) is not { } next) return;
        Object.PlaySound("swipe");
        tabs.Select(next);
    }

    void Select(UserInventoryItem? item)
    {
        var before = Selected;
        Selected = item;
        face.Show(Wear(item));
        foreach (var changed in new[] { before, item }.OfType<UserInventoryItem>()) grid.Refresh(changed);
    }

    /// <summary>A face in the player's frame.</summary>
    ProfileUrls Wear(UserInventoryItem? item) => AvatarHelper.GetProfileUrls(inventory) with
    {
        avatarUrl = item == null ? null : inventory.GetParameter(item, ItemProperties.Url),
    };

    /// <summary>
    /// Dims the faces while the player types. Afterwards the last good name takes the place of an invalid one, or nothing does if they have
    /// none, and for a moment the hint says what was wrong. But if they are tapping on "Save", the invalid name stays: the old one would be
    /// saved, and look like what they wanted.
    /// </summary>
    void MindTyping(bool isTyping)
    {
        faces.FadeTo(isTyping ? 0.35f : 1, 0.15f);
        var isShort = !isTyping && !IsAccepted;
        Hint(isShort ? "profile.edit.short" : "profile.edit.hint", isAlert: isShort);
        if (isTyping) return;
        if (IsAccepted) goodName = name.Text;
        else if (!IsSaving)
        {
            name.SetSilently(goodName);
            hint.After(2, () => Hint("profile.edit.hint"));
        }
    }

    bool IsSaving => Object.Stage.Pointer is { IsDown: true } finger && save.Object.WorldBounds.Contains(finger.Position);

    void Hint(string text, bool isAlert = false)
    {
        hint.StopTweens();
        hint.SetText(text).Colour = isAlert ? Look.AlertText : null;
    }

    /// <summary>
    /// Whether the name can be saved. A player without a name may leave it empty and only choose a face, unless a name is needed.
    /// </summary>
    bool IsAccepted => ProfileNameValidator.IsValid(name.Text) || !IsRequired && name.Text == currentName;

    void Refuse(string why)
    {
        Hint(why, isAlert: true);
        Object.PlaySound("error");
        Object.Stage.Tweens.Value(1, 0, 0.35f, left => name.Object.Shift = new(MathF.Sin(left * 6 * MathF.PI) * 8 * left, 0), name);
    }

    void Save()
    {
        if (!IsAccepted)
        {
            Refuse("profile.edit.short");
            return;
        }
        var avatarUrl =
            Selected == null ? "" : Selected.clientConfig.GetValueOrDefault(
                AvatarHelper.IsFacebookAvatarItem(Selected) ? ItemProperties.Url : ItemProperties.LegacyAvatarUrl, "");
        events.Enqueue(new SaveProfileToBackendAction(name.Text.Trim(), avatarUrl, Selected));
    }

    /// <summary>
    /// Waits until the server has agreed. If it refuses, the player can choose another name. Players who have
    /// already left the editor are told wherever they are.
    /// </summary>
    public async Task<bool> Follow(Task saving)
    {
        var stage = Object.Stage;
        // It may still say that another name was refused.
        Hint("profile.edit.hint");
        save.SetBusy();
        try
        {
            await saving;
            return true;
        }
        catch (ResponseException)
        {
            if (Object is { IsLeft: false, IsActive: true }) Refuse("profile.edit.refused");
            else stage.Overlay.Canvas.Tell(texts.Say("profile.edit.refused"));
            return false;
        }
        finally
        {
            save.SetBusy(false);
        }
    }

    /// <summary>A face that can be chosen.</summary>
    sealed class FaceCell(ProfileEditor editor) : Row<UserInventoryItem>
    {
        Image panel = null!, check = null!;
        AvatarViewInterface face = null!;

        protected override void Created()
        {
            this.Size(Object.Width, 113);
            var button = Object.Attach<Button>();
            panel = Object.Add<Image>("Panel").Show(Look.Panel).Fill();
            button.Face = panel.Object;
            face = panel.Object.AddAvatar(100);
            check = panel.Object.AddTick(28).At(Corner.TopRight, -8, -8);
            button.WithFeedback().OnClick(() => editor.Select(Item));
        }

        protected override void Show(UserInventoryItem item)
        {
            var isSelected = item == editor.Selected;
            panel.Show(isSelected ? Chosen : Look.Panel);
            check.Hidden(!isSelected);
            face.Show(editor.Wear(item));
        }
    }
}
