using Talveria.Client.Items;

namespace Talveria.Realm;

/// <summary>Sends the details of a character for sale: one packet per page of the window.</summary>
static class CharacterReport
{
    public static void Send(Session player, Character shown)
    {
        var bags = shown.Bags;
        var ranks = shown.GetSaved<SkillBook>().Ranks;
        var master = shown.GetSaved<MasterTree>().Levels;
        var majestic = shown.GetSaved<MajesticLevels>().Levels;
        player.Send(PacketCode.CHARACTER_ACTION_HOUSE_INFO_ITEMS, packet => AddPages(packet, StorageType.Inventory));
        player.Send(PacketCode.CHARACTER_ACTION_HOUSE_INFO_WARDROBE, packet =>
            AddThings(packet, StorageType.Wardrobe).AddList(shown.Equipment, piece => packet.AddEquipment(piece)));
        player.Send(PacketCode.CHARACTER_ACTION_HOUSE_INFO_CURRENCY, packet =>
        {
            var others = TownTrader.Currencies.Select(static currency => currency.Id).Union(shown.Amounts.Keys).Where(static id => id != Purse.COINS).ToList();
            // The client reads the coins after the list, so the count excludes them.
            packet.AddInt32(others.Count);
            foreach (var id in others.Append(Purse.COINS)) packet.AddThing(new(id)).AddInt64(shown.Purse[id]);
        });
        player.Send(PacketCode.CHARACTER_ACTION_HOUSE_INFO_TOVRA, packet => AddPages(packet, StorageType.Tovra));
        player.Send(PacketCode.CHARACTER_ACTION_HOUSE_INFO_MAINSTATS, packet =>
        {
            // The zeros are the numbers of stat fruits used, which this realm does not have.
            packet.AddInt32(shown.Points).AddInt32(0).AddInt32(0).AddInt32(0).AddInt32(0);
            foreach (var (stat, value) in shown.Stats.Index()) packet.AddInt32(value).AddInt32(Bonuses.OfStat(shown, stat));
        });
        player.Send(PacketCode.CHARACTER_ACTION_HOUSE_INFO_SKILLS, packet =>
            packet.AddListWithInt32Count(ranks, skill => SkillInfo.Of(skill.Key).Write(packet.AddUInt16(skill.Key), skill.Value, person: null)));
        player.Send(PacketCode.CHARACTER_ACTION_HOUSE_INFO_SKILLSTREE, packet =>
            MasterTreeAnswers.Write(packet.AddInt32(Bonuses.Points(shown, master)), master, isPreview: true));
        player.Send(PacketCode.CHARACTER_ACTION_HOUSE_INFO_SKILLSTREE4TH, packet =>
            MajesticTreeAnswers.Write(packet.AddInt32(Bonuses.Points(shown, majestic)), majestic, isPreview: true));

        // The count excludes the first page, which every character has.
        void AddPages(OutPacket packet, StorageType storage) => AddThings(packet.AddInt32(bags.Pages(storage) - 1), storage);

        OutPacket AddThings(OutPacket packet, StorageType storage) =>
            packet.AddListWithInt32Count(bags.In(storage), one => packet.AddUInt8(one.Spot.Slot).AddThing(one.Thing));
    }
}
