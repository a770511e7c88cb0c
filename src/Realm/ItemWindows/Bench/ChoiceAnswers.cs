using Talveria.Client.ItemWindows;

namespace Talveria.Realm;

/// <summary>The requirement for an item that the player chooses for a craft.</summary>
/// <param name="WriteRest">Writes the craft's data after the chosen item in the answer.</param>
public sealed record Choice(ItemRequirement Requirement, Action<OutPacket, Thing> WriteRest);

/// <summary>Answers the item picker of recipes and pet training. Worn items are not offered.</summary>
sealed class ChoiceAnswers : Answers
{
    const byte DONE = 0, NOT_ASKED = 1, UNFIT = 2;

    public ChoiceAnswers(PracticeRealm realm) : base(realm)
    {
        OnRequest(PacketCode.ITEM_REQUIREMENT_LIST, List);
        OnRequest(PacketCode.ITEM_REQUIREMENT_SELECT, Select);
    }

    static Choice? Find(byte type, Session player, InPacket packet) => type switch
    {
        ItemRequirementRequest.MIX_MATERIAL => MixAnswers.ReadChoice(player, packet),
        ItemRequirementRequest.PET_TRAINER_UPGRADE => PetTrainerAnswers.ReadChoice(player, packet),
        _ => null,
    };

    static OutPacket List(Session player, InPacket packet, OutPacket answer)
    {
        if (Find(packet.GetUInt8(), player, packet) is not { Requirement: var want }) return answer.AddUInt8(NOT_ASKED);
        var carried = player.Bags.Carried(want.Fits);
        if (carried.Count == 0 && player.Bags.CarriedOrWorn(want.Fits).Count > 0) player.Warn(T("You are wearing what fits here. Take it off first."));
        return want.Write(answer.AddUInt8(DONE)).AddChoices(carried);
    }

    static OutPacket Select(Session player, InPacket packet, OutPacket answer)
    {
        var type = packet.GetUInt8();
        var spot = Spot.Read(packet);
        if (Find(type, player, packet) is not { } choice) return answer.AddUInt8(NOT_ASKED);
        if (player.Bags.Carried(spot) is not { } thing || !choice.Requirement.Fits(thing)) return answer.AddUInt8(UNFIT);
        choice.WriteRest(answer.AddUInt8(DONE).AddUInt8(type).AddSpot(spot).AddThing(thing).AddUInt8(choice.Requirement.BonusRateOf(thing)), thing);
        return answer;
    }
}
