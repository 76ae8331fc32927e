using SkiaSharp;

namespace GinRummy.Game;

/// <summary>
/// The methods that screens are built with: each adds one of the game's widgets, in a suitable size. Their texts can be keys; any other
/// text is shown as it is.
/// </summary>
/// <example><code>
/// canvas.AddBackdrop(Look.Night);
/// var settings = canvas.AddScroll().Fill(20, 96, 20, 0).Content;
/// music = settings.AddRow("Music").AddSwitch().At(Corner.Right, -16);
/// play = canvas.AddButton("Play").At(Corner.Bottom, 0, 40);
/// </code></example>
static class Widgets
{
    /// <summary>Covers the whole window, however wide it is.</summary>
    public static Image AddBackdrop(this SceneObject canvas, Picture picture)
    {
        var backdrop = canvas.Add<Image>("Backdrop").Show(picture);
        backdrop.KeepsShape = false;
        backdrop.Object.Attach<WholeWindow>();
        return picture == Look.Night ? backdrop.AddSides() : backdrop;
    }

    /// <summary>In a wide window, shows cards beside the column.</summary>
    public static Image AddSides(this Image backdrop)
    {
        backdrop.Object.Add("Sides").Fill().Attach<Sides>();
        return backdrop;
    }

    /// <summary>Darkens the whole window. What lies behind it can't be touched.</summary>
    public static Shade AddVeil(this SceneObject canvas, SKColor colour, string name = "Veil")
    {
        var veil = canvas.Add<Shade>(name);
        veil.Colour = colour;
        veil.Object.Attach<WholeWindow>();
        veil.Object.Attach<TouchBlocker>();
        return veil;
    }

    public static Label AddText(this SceneObject parent, string text = "", TextStyle? style = null, Corner? alignment = null) =>
        parent.Add<Label>("Text").Write(text, style ?? Look.Body, alignment).Localize(text);

    /// <summary>Shows another text, given by its key or as it is.</summary>
    public static Label SetText(this Label label, string text) => label.Write(text).Localize(text);

    /// <summary>A picture from the assets folder. In a column it keeps its height and is centred.</summary>
    public static Image AddPicture(this SceneObject parent, string name, float width, float height = 0)
    {
        if (height == 0) height = width;
        var image = parent.Add<Image>(name).Show(name).Size(width, height);
        if (parent.Get<Line>() is { Direction: Axis.Vertical }) image.Object.Attach<FixedSize>().Height = height;
        return image;
    }

    /// <summary>An arrow at the right end of something that opens. It can be turned.</summary>
    public static Image AddArrow(this SceneObject parent)
    {
        var arrow = parent.Add("Place").Size(18, 18).At(Corner.Right, -18).AddPicture("Next", 18);
        arrow.Tint = Look.Quiet;
        return arrow;
    }

    public static SceneObject AddPanel(this SceneObject parent, string name = "Panel") => parent.Add<Image>(name).Show(Look.Panel).Object;

    /// <summary>A text on a dark pill, as long as the text is.</summary>
    public static Label AddPill(this SceneObject parent, string text) => parent.Add("Pill").FitPill().AddText(text, Look.OnPill);

    /// <summary>Makes an object a dark pill as long as its text.</summary>
    public static SceneObject FitPill(this SceneObject pill)
    {
        pill.Size(100, 32).Attach<Image>().Show(Look.Counter);
        pill.Attach(new FitContent { Width = true, Height = false });
        pill.Attach(new Line { Direction = Axis.Horizontal, Padding = new(14, 0) });
        return pill;
    }

    /// <summary>Counts down to a moment.</summary>
    /// <param name="text">See <see cref="Countdown.Key"/>.</param>
    public static Countdown AddCountdown(this SceneObject parent, string text = "") =>
        parent.Add("Countdown").Attach(new Countdown { Key = text });

    /// <summary>A button whose face sinks when it is pressed.</summary>
    public static Button AddButton(this SceneObject parent, string text, ButtonKind? kind = null)
    {
        var (face, foot, letters) = kind ?? ButtonKind.Go;
        var button = parent.Add<Button>(text == "" ? "Button" : text).Size(200, 60);
        button.Object.Add<Image>("Foot").Show(foot).Fill(0, 5, 0, 0);
        button.Face = button.Object.Add<Image>("Face").Show(face).Fill(0, 0, 0, 5).Object;
        button.Face.AddText(text, letters).Fill(12, 6, 12, 6).Fit = new(Shrinks: true);
        return button.WithFeedback();
    }

    /// <summary>Gives a button a sound when it is tapped, and takes away its colours while it is disabled.</summary>
    public static Button WithFeedback(this Button button, string sound = "tap")
    {
        button.InteractableChanged.AddListener(answers =>
        {
            // The button turns only half grey: without any colour it would look brown beside the blue panels, which keep theirs.
            foreach (var image in button.Object.All<Image>().Where(image => image.Picture != Look.Panel)) image.Grey = answers ? 0 : 0.5f;
        });
        button.Feedback = () => button.PlaySound(sound);
        return button;
    }

    public static Button SetText(this Button button, string text)
    {
        button.Object.Named("Text")!.Get<Label>()!.SetText(text);
        return button;
    }

    /// <summary>
    /// Shows that a tapped button is busy. It can't be tapped again until this is reset, which may happen after the button is gone.
    /// </summary>
    public static Button SetBusy(this Button button, bool busy = true)
    {
        if (button.Object.IsDestroyed) return button;
        var face = button.Face ?? button.Object;
        var spinner = face.Child("Busy")?.Get<Spinner>() ?? face.Add<Spinner>("Busy").Size(32, 32);
        spinner.Colour = face.Find<Label>()?.Style.Colour ?? SKColors.White;
        foreach (var child in face.Children) child.Opacity = busy ? 0 : 1;
        spinner.Hidden(!busy).Object.Opacity = 1;
        button.Object.Interactable = !busy;
        return button;
    }

    /// <summary>Two small buttons at the right end of a question: a cross, and a check for what most players want.</summary>
    public static (Button No, Button Yes) AddAnswers(this SceneObject question)
    {
        return (Add("No", "Close", ButtonKind.Quiet, -76), Add("Yes", "Check", ButtonKind.Go, -14));

        Button Add(string name, string picture, ButtonKind kind, float x)
        {
            var answer = question.AddButton("", kind).Size(54, 54).At(Corner.Right, x);
            answer.Face!.AddPicture(picture, 24).Tint = kind.Letters.Colour;
            answer.Object.Name = name;
            return answer;
        }
    }

    /// <summary>A check on a green disc, for what is done or chosen.</summary>
    public static Image AddTick(this SceneObject parent, float size = 26)
    {
        var disc = parent.Add<Image>("Tick").Show(Look.Filling(size, Tone.Go)).Size(size, size);
        disc.Object.AddPicture("Check", MathF.Round(size * 0.58f)).Tint = Tone.Go.Ink;
        return disc;
    }

    /// <summary>A small button that is only a picture, such as for settings or help.</summary>
    public static Button AddIconButton(this SceneObject parent, string picture)
    {
        var button = parent.Add<Button>(picture).Size(52, 52);
        button.Face = button.Object.Add<Image>("Face").Show(Look.Panel).Fill().Object;
        button.Face.AddPicture(picture, 26);
        return button.WithFeedback();
    }

    /// <summary>The dark ground along the upper or lower edge of a screen. It goes on to the edges of the window.</summary>
    public static void AddBar(this SceneObject screen, Edge edge, float thickness) =>
        screen.Add<Image>("Bar").Show(Look.Bar).Along(edge, thickness + Look.Overhang, -Look.Overhang, -Look.Overhang)
            .Object.Attach<TouchBlocker>();

    /// <summary>The bar at the top of a screen, with its title. Returns the back button. News is shown below it.</summary>
    public static Button AddHeader(this SceneObject canvas, string title)
    {
        canvas.AddBar(Edge.Top, 76);
        canvas.Attach(new BannerPlace(76));
        canvas.AddText(title, Look.Title).Size(380, 48).At(Corner.Top, 0, -14).Fit = new(SingleLine: true, Shrinks: true);
        return canvas.AddIconButton("Back").At(Corner.TopLeft, 16, -12);
    }

    /// <summary>Something to win: its picture, and how much of it.</summary>
    public static Prize AddPrize(this SceneObject parent, string picture, string amount) =>
        parent.Add<Prize>("Prize").Show(picture, amount);

    /// <summary>A panel that can be tapped: a picture, a title, and a note below it.</summary>
    public static Tile AddTile(this SceneObject parent, string picture, string title, string note = "")
    {
        var tile = parent.Add<Tile>(title);
        tile.Picture.Show(picture);
        tile.Title.SetText(title);
        tile.Note.SetText(note);
        return tile;
    }

    /// <summary>News on the upper right corner of something.</summary>
    public static Badge AddBadge(this SceneObject parent) => parent.Add<Badge>("Badge").At(Corner.TopRight, 6, 6);

    /// <summary>A pill with a picture and an amount.</summary>
    public static Counter AddCounter(this SceneObject parent, string picture)
    {
        var counter = parent.Add<Counter>(picture);
        counter.Icon.Show(picture);
        return counter;
    }

    /// <summary>A player's face in its frame.</summary>
    public static AvatarViewInterface AddAvatar(this SceneObject parent, float size = 64) => new(parent, size);

    /// <summary>A player's face, name and a note below it.</summary>
    public static PlayerTag AddPlayer(this SceneObject parent, float size = 52) => parent.Add("Player").Attach(new PlayerTag(size));

    /// <summary>Text written by a player, shown exactly as it is: tags in it have no effect, and it isn't used as a key.</summary>
    public static Label AddPlayersText(this SceneObject parent, string text = "", TextStyle? style = null, Corner? alignment = null) =>
        parent.Add("Text").Attach(new Label { IsLiteral = true }).Write(text, style ?? Look.Body, alignment);

    public static Tabs<T> AddTabs<T>(this SceneObject parent) => parent.Add<Tabs<T>>("Tabs").Size(400, 48);

    public static Switch AddSwitch(this SceneObject parent, string name = "Switch") => parent.Add<Switch>(name).Size(60, 34);

    public static Slider AddSlider(this SceneObject parent, string name = "Slider") => parent.Add<Slider>(name).Size(240, 34);

    public static DropdownView AddDropdown(this SceneObject parent, params IEnumerable<string> options) =>
        parent.Add<DropdownView>("Dropdown").Size(240, 48).SetOptions(options);

    /// <summary>A field for typing text, up to a maximum number of characters.</summary>
    public static TextField AddField(this SceneObject parent, string placeholder, int limit = 0) =>
        parent.Add<Image>("Field").Show(Look.Field).Size(320, 48).Object
            .Attach(new TextField { Placeholder = placeholder, Limit = limit, Style = Look.Body });

    public static ProgressBar AddProgressBar(this SceneObject parent, Tone? tone = null)
    {
        var bar = parent.Add<ProgressBar>("Progress").Size(240, 18);
        bar.Tone = tone ?? Tone.Go;
        return bar;
    }

    /// <summary>Turns for as long as it is shown.</summary>
    public static Spinner AddSpinner(this SceneObject parent) => parent.Add<Spinner>("Spinner").Size(48, 48);

    /// <summary>Things one below the other, each as wide as the column.</summary>
    public static SceneObject AddColumn(this SceneObject parent, float gap = 12)
    {
        var column = parent.Add("Column");
        column.Attach<FitContent>();
        column.Attach<Line>().Gap = gap;
        return column;
    }

    /// <summary>An area of a given height in a column, in which things can be placed freely.</summary>
    public static SceneObject AddPlace(this SceneObject column, float height)
    {
        var place = column.Add("Place");
        place.Attach<FixedSize>().Height = height;
        return place;
    }

    /// <summary>Things side by side around the middle, each as wide as it is and as high as the line. Hidden ones leave no gap.</summary>
    public static SceneObject AddLine(this SceneObject parent, float gap = 12)
    {
        var line = parent.Add("Line");
        line.Attach(new Line { Direction = Axis.Horizontal, Alignment = Corner.Center, SizesAlong = false, Gap = gap });
        return line;
    }

    /// <summary>Things of one size side by side around the middle. Those that don't fit go on in further lines.</summary>
    public static SceneObject AddCells(this SceneObject parent, float width, float height, float gap = 12)
    {
        var cells = parent.Add("Cells");
        var grid = cells.Attach(new Grid { Cell = new(width, height), Gap = new(gap) });
        grid.Alignment = grid.LastRow = Corner.Center;
        return cells;
    }

    /// <summary>A column that scrolls if it is too long for its area. Add things to its content.</summary>
    public static ScrollView AddScroll(this SceneObject parent, float gap = 12)
    {
        var view = parent.Add<ScrollView>("Scroll");
        view.Content.Attach(new Line { Gap = gap, Padding = new(0, 8) });
        return view;
    }

    /// <summary>A row of a column: what it is about at the left, and room for a widget at the right.</summary>
    public static SceneObject AddRow(this SceneObject column, string text, float height = 64)
    {
        var row = column.AddPanel(text);
        row.Attach<FixedSize>().Height = height;
        row.AddText(text, Look.OnTab, Corner.Left).Fill(20, 0, 100, 0).Fit = new(SingleLine: true, Shrinks: true);
        return row;
    }

    public static Foldout AddFoldout(this SceneObject column, string text) => column.Add<Foldout>(text).SetLabel(text);

    /// <summary>Scrolls any number of rows, of one kind or many.</summary>
    public static ListView<T> AddList<T>(
        this SceneObject parent, Func<T, Row<T>> make, float usualLength = 100, float gap = 12, float before = 0, float after = 0) =>
        parent.Add("List").Attach(new ListView<T> { Make = make, UsualLength = usualLength, Gap = gap, Before = before, After = after });

    /// <summary>Scrolls any number of cells, with a given number per line.</summary>
    public static GridView<T> AddGrid<T>(this SceneObject parent, int perLine, Func<T, Row<T>> make,
        float usualLength = 100, float gap = 12, float before = 0, float after = 0)
    {
        var grid = parent.Add("Grid").Attach(new GridView<T> { Make = make, PerLine = _ => perLine });
        grid.Gap = gap;
        grid.Lines.UsualLength = usualLength;
        grid.Lines.Before = before;
        grid.Lines.After = after;
        return grid;
    }

    /// <summary>Pages that the player can turn, with dots below.</summary>
    public static Carousel<T> AddCarousel<T>(this SceneObject parent, Func<T, Row<T>> make)
    {
        var carousel = parent.Add<Carousel<T>>("Carousel");
        carousel.Make = make;
        return carousel;
    }

    /// <summary>Explains something in a few words, right beside it, until the player taps.</summary>
    public static void Explain(this IPlaced it, string text)
    {
        var (place, flyout) = (it.Object.WorldBounds, Flyout.Open(it.Object.Scene));
        var panel = flyout.AddPanel(300, 60, place.Center.X, place.Center.Y);
        var label = panel.AddText(text).Fill(20, 14, 20, 14);
        panel.Height = label.Measure(Axis.Vertical).Preferred + 28;
        var hasRoomAbove = place.Top + panel.Height + 16 < it.Object.Stage.Canvas.Top;
        var middle = hasRoomAbove ? place.Top + 8 + panel.Height / 2 : place.Bottom - 8 - panel.Height / 2;
        panel.WorldPosition = panel.WorldPosition with { Y = middle };
    }
}
