namespace GinRummy.Game;

static class Explanations
{
    /// <summary>
    /// Ends the popup behind an "i": adds a button to go on, a cross, and a button to the help for players who want to know more.
    /// </summary>
    /// <param name="read">The text of the button.</param>
    /// <param name="close">Closes the popup.</param>
    public static void AddEnd(this SceneObject panel, string read, System.Action close)
    {
        panel.AddButton(read).OnClick(close);
        panel.AddCloseButton().OnClick(close);
        panel.AddHelpButton().OnClick(close);
    }

    /// <summary>Adds the button that leads to the help, in the corner opposite the cross.</summary>
    public static Button AddHelpButton(this SceneObject panel)
    {
        var help = panel.Add<Button>("Help").Size(48, 48).At(Corner.TopLeft, 2, -2).WithFeedback();
        help.Object.Attach<FixedSize>().IgnoresGroup = true;
        help.Object.Attach<GroundLight>();
        var sign = help.Object.AddPicture("Help", 22);
        sign.Tint = Look.Quiet;
        help.Face = sign.Object;
        return help.OnClick(() => panel.Above<Context>()!.Container!.Resolve<IEventStreamDispatcher>().Enqueue(new RequestHelpAction()));
    }
}
