using Talveria.Client.Items;
using Talveria.Client.ItemWindows;

namespace Talveria.Realm;

/// <summary>What a craft wants of the player's own things, and what it says about one that fits.</summary>
/// <param name="WriteRest">Follows the chosen item in the answer.</param>
public sealed record Choice(Want Want, Action<OutPacket> WriteRest);

/// <summary>Answers the picker, for every craft that lets the player choose an item. Only what lies in the bag is offered.</summary>
sealed class ChoiceAnswers : Answers
{
    const byte DONE = 0, NOT_ASKED = 1, UNFIT = 2;

    public ChoiceAnswers(PracticeRealm realm) : base(realm)
    {
        On(PacketCode.ITEM_REQUIREMENT_LIST, List);
        On(PacketCode.ITEM_REQUIREMENT_SELECT, Select);
    }

    static Choice? Find(byte type, Session player, InPacket packet) => type switch
    {
        ItemRequirementRequest.MIX_MATERIAL => MixAnswers.ReadChoice(player, packet),
        ItemRequirementRequest.PET_TRAINER_UPGRADE => PetTrainerAnswers.ReadChoice(player, packet),
        _ => null,
    };

    static void List(Session player, InPacket packet)
    {
        var choice = Find(packet.GetUInt8(), player, packet);
        player.Send(PacketCode.ITEM_REQUIREMENT_LIST, answer =>
        {
            answer.AddUInt8(choice is null ? NOT_ASKED : DONE);
            if (choice is null) return;
            var fitting = player.Bags.In(StorageType.Inventory).FindAll(one => choice.Want.Fits(one.Thing));
            choice.Want.Write(answer).AddInt32(fitting.Count);
            foreach (var (spot, thing) in fitting) answer.AddSpot(spot).AddThing(thing);
        });
    }

    static void Select(Session player, InPacket packet)
    {
        var (type, spot) = (packet.GetUInt8(), Spot.Read(packet));
        var choice = Find(type, player, packet);
        player.Send(PacketCode.ITEM_REQUIREMENT_SELECT, answer =>
        {
            if (choice is null) answer.AddUInt8(NOT_ASKED);
            else if (player.Bags.Carried(spot) is not { } thing || !choice.Want.Fits(thing)) answer.AddUInt8(UNFIT);
            else choice.WriteRest(answer.AddUInt8(DONE).AddUInt8(type).AddSpot(spot).AddThing(thing).AddUInt8(choice.Want.RateOf(thing)));
        });
    }
}
