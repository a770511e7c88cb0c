using Talveria.Client.Items;

namespace Talveria.Realm;

/// <summary>All that a buyer may know of a character, a packet for each page.</summary>
static class CharacterReport
{
    public static void Send(Session player, Character shown)
    {
        var bags = shown.Bags;
        var ranks = shown.Kept<SkillBook>().Ranks;
        var master = shown.Kept<MasterTree>().Levels;
        var majestic = shown.Kept<MajesticLevels>().Levels;
        player.Send(PacketCode.CHARACTER_ACTION_HOUSE_INFO_ITEMS, packet => AddPages(packet, StorageType.Inventory));
        player.Send(PacketCode.CHARACTER_ACTION_HOUSE_INFO_WARDROBE, packet =>
            AddThings(packet, StorageType.Wardrobe).AddList(shown.Equipment, piece => packet.AddEquipment(piece)));
        player.Send(PacketCode.CHARACTER_ACTION_HOUSE_INFO_CURRENCY, packet =>
        {
            var others = Stalls.Tenders.Select(static tender => tender.Id).Union(shown.Amounts.Keys).Where(static id => id != Purse.COINS).ToList();
            // The game reads the coins behind the list, so they are not counted.
            packet.AddInt32(others.Count);
            foreach (var id in others.Append(Purse.COINS)) packet.AddThing(new(id)).AddInt64(shown.Purse[id]);
        });
        player.Send(PacketCode.CHARACTER_ACTION_HOUSE_INFO_TOVRA, packet => AddPages(packet, StorageType.Tovra));
        player.Send(PacketCode.CHARACTER_ACTION_HOUSE_INFO_MAINSTATS, packet =>
        {
            // The zeros count the fruits by which stats were changed. This realm has none.
            packet.AddInt32(shown.Points).AddInt32(0).AddInt32(0).AddInt32(0).AddInt32(0);
            foreach (var (stat, value) in shown.Stats.Index()) packet.AddInt32(value).AddInt32(Growth.Stat(shown, stat));
        });
        player.Send(PacketCode.CHARACTER_ACTION_HOUSE_INFO_SKILLS, packet =>
            packet.AddWideList(ranks, skill => SkillInfo.Of(skill.Key).Write(packet.AddUInt16(skill.Key), skill.Value, person: null)));
        player.Send(PacketCode.CHARACTER_ACTION_HOUSE_INFO_SKILLSTREE, packet =>
            MasterTreeAnswers.Write(packet.AddInt32(Growth.Points(shown, master)), master, isPreview: true));
        player.Send(PacketCode.CHARACTER_ACTION_HOUSE_INFO_SKILLSTREE4TH, packet =>
            MajesticTreeAnswers.Write(packet.AddInt32(Growth.Points(shown, majestic)), majestic, isPreview: true));

        // The first page belongs to every character, so only those beyond it are counted.
        void AddPages(OutPacket packet, StorageType storage) => AddThings(packet.AddInt32(bags.Pages(storage) - 1), storage);

        OutPacket AddThings(OutPacket packet, StorageType storage) =>
            packet.AddWideList(bags.In(storage), one => packet.AddUInt8(one.Spot.Slot).AddThing(one.Thing));
    }
}
