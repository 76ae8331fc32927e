using GinRummy.Gallery;

return args switch
{
    ["--frames"] => Figures.Print(),
    ["--first-picture"] => Figures.MeasureStart(),
    // A page may be named: "Gallery Kit".
    _ => GameWindow.Run("Gallery", window => new Gallery(new Stage(window), args.FirstOrDefault()).Stage),
};
