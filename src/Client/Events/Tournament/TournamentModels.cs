using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Client.Events;

public enum TournamentState { PreRegister, Register, Selection, InProgress, Finish, Canceled }

/// <summary>The tabs of a tournament's window, with the ids that the server uses.</summary>
public enum TournamentTab
{
    InformationTab, RegisterTab, ViewTournamentPlayerListTab, ConfigsTeamTab, EnterTab, LeaveTournamentTab, SpectateMatchTab, MatchScheduleTab,
    ViewTournamentTeamListTab, TournamentRewards,
}

/// <summary>How the player can register for a tournament, if at all.</summary>
public enum RegisterStates : byte { RegisterSingle, RegisterTeam, RegisterPremade, RegisterCurrency, RegisterDone, None = 255 }

/// <summary>A text of the tournament language file, with an optional number.</summary>
public readonly record struct TournamentText(int Key, byte DataType, int DataValue)
{
    public const byte PLAIN = 0, WITH_VALUE = 1;

    /// <summary>The result of a refused action. A text id follows it.</summary>
    public const byte REFUSED = 1;

    public static readonly ResultTexts Refusals = new(title: Phrase.Notice) { { REFUSED, static packet => TextById(packet.GetInt32()) } };

    /// <summary>Returns a text of the tournament language file, or an empty one for a negative key.</summary>
    public static string Of(int key) => key < 0 ? "" : LanguageManager.GetText(LanguageFile.Tournament, key);

    public static TournamentText Read(InPacket packet) => new(packet.GetInt32(), packet.GetUInt8(), packet.GetInt32());

    public override string ToString() => DataType switch
    {
        PLAIN => Of(Key),
        WITH_VALUE => CurrencyConverter.Fill(Of(Key), DataValue),
        _ => "",
    };
}

/// <summary>The state of a tournament as text, with a colour.</summary>
/// <param name="ColorID">An item colour within texts, and a palette colour for labels and icons.</param>
public readonly record struct TournamentStatus(int StateKey, byte ColorID, TournamentText Extra)
{
    public string State => TournamentText.Of(StateKey);
    public string Addition => Extra.Key < 0 ? "" : $" - {Extra.ToString().SetColorID(ColorID)}";
    public string Headline => T(2599, "{0}", State.SetColorID(ColorID)) + Addition;

    public static TournamentStatus Read(InPacket packet) => new(packet.GetInt32(), packet.GetUInt8(), TournamentText.Read(packet));

    /// <summary>The remaining time, with the server's label for it.</summary>
    public static string RemainingText(string timeLabel, long seconds) =>
        string.IsNullOrWhiteSpace(timeLabel) ? "" : T(2600, "({0} {1})", timeLabel, MyUtil.SecToString(seconds, seconds: false));
}

/// <summary>A tournament in the list.</summary>
public sealed record TournamentModel(uint Id, string Name, TournamentStatus Status, bool IsActive)
{
    public static TournamentModel Read(InPacket packet) => new(packet.GetUInt32(), packet.GetString(), TournamentStatus.Read(packet), packet.GetBool());
}

/// <summary>A round in the schedule.</summary>
public sealed record TournamentScheduleModel(TournamentText Round, string Date, long RemainingTime, byte CountMatch, byte Color)
{
    public static TournamentScheduleModel Read(InPacket packet) =>
        new(TournamentText.Read(packet), Date: packet.GetString(), RemainingTime: packet.GetInt64(), CountMatch: packet.GetUInt8(), Color: packet.GetUInt8());
}

/// <summary>The rewards for a place.</summary>
public sealed record TournamentRewardRankModel(byte ID, List<Item> Items)
{
    public static TournamentRewardRankModel Read(InPacket packet) => new(packet.GetUInt8(), packet.List(packet.GetUInt8(), static one => one.GetItem()));
}

/// <summary>A team that the server offers to join, unless it is locked.</summary>
public sealed record TournamentPremadeModel(uint Id, string Name, Sprite Icon, bool IsLock)
{
    public static TournamentPremadeModel Read(InPacket packet) => new(packet.GetUInt32(), packet.GetString(), packet.GetEmblem(), packet.GetBool());
}

/// <summary>A participant, alone or in a team.</summary>
/// <param name="Value">Points or stake. Null in the list of a team's members.</param>
/// <param name="Active">Whether the row is highlighted.</param>
public sealed record TournamentParticipantModel(string Name, byte ClassId, int Level, long? Value, byte TypeOfPlayer, bool Active)
{
    public const byte CAPTAIN = 1, MEMBER = 2, RESERVE = 3;

    public static TournamentParticipantModel Read(InPacket packet) =>
        new(packet.GetString(), ClassId: packet.GetUInt8(), Level: packet.GetInt32(), Value: packet.GetInt64(),
            TypeOfPlayer: packet.GetUInt8(), Active: packet.GetBool());

    public static TournamentParticipantModel ReadMember(InPacket packet) =>
        new(packet.GetString(), ClassId: packet.GetUInt8(), Level: packet.GetInt32(), Value: null,
            TypeOfPlayer: packet.GetUInt8(), Active: packet.GetBool());

    public override string ToString()
    {
        var role = TypeOfPlayer switch
        {
            CAPTAIN => T(2664, "Captain"),
            MEMBER => T(2665, "Crew"),
            RESERVE => T(2690, "Reserve"),
            _ => default,
        };
        return $"{Name} ({DatabaseManager.GetCharacterName(ClassId)} - {Level}) {role}".TrimEnd();
    }
}

/// <summary>A participating team.</summary>
/// <param name="Value">The team's points.</param>
/// <param name="Active">Whether the row is highlighted.</param>
public sealed record TournamentTeamModel(uint TeamID, Sprite IconTeam, string Name, int Value, bool Active)
{
    public static TournamentTeamModel Read(InPacket packet) =>
        new(packet.GetUInt32(), packet.GetEmblem(), packet.GetString(), packet.GetInt32(), packet.GetBool());
}

/// <summary>A match that can be watched. Only teams have emblems.</summary>
public sealed record TournamentSpectateModel(uint Id, string NameA, byte ColorA, string NameB, byte ColorB, Sprite? IconA, Sprite? IconB)
{
    public static TournamentSpectateModel Read(InPacket packet)
    {
        var id = packet.GetUInt32();
        var useIcons = packet.GetBool();
        return new(id, NameA: packet.GetString(), ColorA: packet.GetUInt8(), NameB: packet.GetString(), ColorB: packet.GetUInt8(),
            IconA: useIcons ? packet.GetEmblem() : null, IconB: useIcons ? packet.GetEmblem() : null);
    }
}
