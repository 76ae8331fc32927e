using GinRummy.Gallery;

return args switch
{
    ["--frames"] => Figures.Print(),
    ["--first-picture"] => Figures.MeasureStart(),
    _ => GameWindow.Run("Gallery", window => new Gallery(new Stage(window)).Stage),
};
