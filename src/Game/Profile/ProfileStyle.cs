namespace GinRummy.Game;

partial record Styles { public ProfileStyle? profile; }

sealed record ProfileStyle { public List<ProfileStatStyle> stats = []; }

sealed record ProfileStatStyle(string stat = "", string? prefab = null);
