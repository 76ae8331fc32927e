namespace GinRummy.Game;

/// <summary>
/// What a player who can't pay is offered, depending on where it happens: packages, or the best fit from some sections.
/// </summary>
sealed record OutOfFundsConfigDTO
{
    public OutOfFundsSpecialEventsDTO specialEvents = new();
    public OutOfFundsTableStakesDTO tableStakes = new();
    public OutOfFundsClubsDTO clubs = new();
}

sealed record OutOfFundsSpecialEventsDTO { public OutOfFundsSpecialEventsModesDTO[] modes = []; }

sealed record OutOfFundsSpecialEventsModesDTO
{
    public string name = "";
    public OutOfFundsSpecialEventsModesLifeDTO life = new();
    public OutOfFundsSpecialEventsModesEntryDTO entry = new();
    public string[] bestFitSections = [];
}

sealed record OutOfFundsSpecialEventsModesLifeDTO { public string[] packages = []; }

sealed record OutOfFundsSpecialEventsModesEntryDTO(string? package = null);

sealed record OutOfFundsTableStakesDTO
{
    public string[] bestFitSections = [];
    public OutOfFundsTableStakesTablesDTO[] tables = [];
}

sealed record OutOfFundsTableStakesTablesDTO(string tableId = "", string? package = null);

sealed record OutOfFundsClubsDTO { public OutOfFundsClubsCreationDTO clubsCreation = new(); }

sealed record OutOfFundsClubsCreationDTO { public string[] bestFitSections = [], packages = []; }

partial record VelloranConfiguration { public OutOfFundsConfigDTO? out_of_funds_config; }

partial struct AppState { public OutOfFundsConfigDTO? outOfFundsConfig; }
