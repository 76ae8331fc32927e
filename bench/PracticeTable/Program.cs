using GinRummy.PracticeTable;

return args is ["--frames"] ? Figures.Print() : GameWindow.Run("Practice table", window => new Practice(new Stage(window)).Start().Stage);
