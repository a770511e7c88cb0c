using Talveria.Client.Items;
using Talveria.Client.World;
using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>Changes a character's name or class for a ticket. The ticket is used up only if the change succeeds.</summary>
sealed class TicketAnswers : Answers
{
    const byte DONE = 0;

    static readonly ushort[] s_tickets = [NAME_TICKET, CLASS_TICKET, REBIRTH_TALISMAN];

    public TicketAnswers(PracticeRealm realm) : base(realm)
    {
        // The client opens a window instead of using the ticket. If it does send a use request, the ticket must not be used up.
        foreach (var ticket in s_tickets) OnItemUsed(ticket, static (_, _) => false);
        On(PacketCode.CHANGE_NAME, Rename);
        OnRequest(PacketCode.CHANGE_CLASS_LIST, static (player, _, answer) =>
            answer.AddUInt8(DONE).AddList(OtherClasses(player.Character), other => answer.AddClass(other)));
        On(PacketCode.CHANGE_CLASS, ChangeClass);
        Command("tickets", T("gives you what changes your name and your class, and the talisman of rebirth"), static (player, _) =>
            player.GiveOrExplain(s_tickets.Select(static id => new Thing(id))));
    }

    [ItemRule] static Thing Usable(Thing thing) => s_tickets.Contains(thing.Id) ? thing.WithFlags(ItemChainedFlag.USABLE) : thing;

    /// <summary>Takes the name ticket if the new name is allowed.</summary>
    byte TakeNameTicket(Session player, string name)
    {
        const byte BAD_NAME = 1, TAKEN = 2, FAILED = 4;

        if (!StartupAnswers.IsName(name)) return BAD_NAME;
        if (Realm.IsNameTaken(name)) return TAKEN;
        return player.Person is not null && player.Bags.Take(new Thing(NAME_TICKET)) ? DONE : FAILED;
    }

    void Rename(Session player, InPacket packet)
    {
        var name = packet.GetString();
        var result = TakeNameTicket(player, name);
        if (result != DONE)
        {
            player.Send(PacketCode.CHANGE_NAME, result);
            return;
        }
        player.Character.Name = name;
        player.Person!.Name = name;
        Realm.Get<Guilds>().MemberOf(player)?.Name = name;
        player.Send(PacketCode.CHANGE_NAME, answer => AddName(answer.AddUInt8(DONE)));
        World.SendToViewers(player, PacketCode.UPDATE_NAME, AddName);
        player.Report(Deed.NAME);

        // The empty fields mean that the name has no colours of its own.
        void AddName(OutPacket to) => to.AddString(name).AddUInt8(0).AddString("").AddString("");
    }

    /// <summary>The classes that a character can change to, all at its present tier.</summary>
    static List<CharacterClassData> OtherClasses(Character character) =>
        [.. Enumerable.Range(0, Character.CLASSES).Where(id => id != character.ClassData.Id).Select(id => character.ClassData with { Id = (byte)id })];

    /// <summary>Takes the class ticket and replaces unsuitable gear. Returns the reason if that is impossible.</summary>
    static Caption TakeClassTicket(Session player, Spot ticket, CharacterClassData wanted)
    {
        var bags = player.Bags;
        if (player.Person is not { IsDead: false } || !OtherClasses(player.Character).Contains(wanted)) return T("You cannot take this class now.");
        if (bags.Carried(ticket)?.Id != CLASS_TICKET) return T("The ticket is no longer in its place.");
        return bags.TryTransaction(() => bags.Take(ticket) && ReplaceGear(bags, wanted.Id)) ? default : T("Your bag has no room for what the new class cannot wear.");
    }

    void ChangeClass(Session player, InPacket packet)
    {
        const bool PLAYS_EFFECT = true;

        var id = packet.GetUInt8();
        var gender = packet.GetUInt8();
        var spot = Spot.InBag(packet.GetUInt8());
        var character = player.Character;
        var wanted = player.Character.ClassData with { Id = id, Gender = gender };
        var refusal = TakeClassTicket(player, spot, wanted);
        if (!refusal.IsEmpty)
        {
            player.ShowBox(refusal);
            return;
        }
        character.Points += StatAnswers.SpentPoints(character);
        character.Stats = StartupAnswers.NewStats(id);
        character.ClassData = wanted;
        player.Person!.ClassData = wanted;
        ForgetSkills(character.GetSaved<SkillBook>(), id);
        World.SendToViewers(player, PacketCode.VIEWPORT_CLASS, answer => answer.AddClass(wanted).AddBool(PLAYS_EFFECT));
        CharacterSheet.SendPoints(player);
        // Skills, skill trees and auto hunt handle this deed.
        player.Report(Deed.CLASS, id);
        player.ShowBox(T("Your points are free again, and the class trainer waits with the skills of your new class."));
    }

    /// <summary>
    /// Moves gear that the new class cannot wear into the inventory, and fills empty slots with the class's starting gear. Returns false if
    /// the inventory is full.
    /// </summary>
    static bool ReplaceGear(Bags bags, byte classId)
    {
        // Weapons are always replaced, because a two-handed one would block the new ones.
        var unfit = bags.In(StorageType.Wardrobe).FindAll(worn => worn.Spot.Slot <= EquipmentType.WEAPON_02 || !worn.Thing.Info.Fits(classId));
        if (!unfit.All(worn => bags.Put(StorageType.Inventory, worn.Thing) && bags.Replace(worn.Spot, null))) return false;
        foreach (var piece in ItemList.Outfit(classId, tier: 1))
        {
            var spot = Spot.Worn(piece.Slot);
            if (bags[spot] is null && !bags.Replace(spot, new(piece.Item))) return false;
        }
        return true;
    }

    /// <summary>Removes the skills that the new class does not have. Shared skills keep their ranks.</summary>
    static void ForgetSkills(SkillBook book, byte classId)
    {
        book.Ranks = book.Ranks.Where(known => SkillInfo.Of(known.Key).Classes.Contains(classId)).ToDictionary();
        book.Binds = [.. book.Binds.Select(id => book.Ranks.ContainsKey(id) ? id : Client.Combat.SkillManager.NO_SKILL)];
    }
}
