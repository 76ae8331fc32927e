using GinRummy.PracticeTable;

return args switch
{
    ["--frames"] => Figures.Print(),
    ["--film", var file, var from, var to, var step, var size, .. var events] => Film.Shoot(file, from, to, step, size, events),
    _ => GameWindow.Run("Practice table", window => new Practice(new Stage(window)).Start().Stage),
};
