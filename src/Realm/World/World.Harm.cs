using static Talveria.Client.Quests.UIHuntingLog;

namespace Talveria.Realm;

/// <summary>Damage, healing, death and respawning.</summary>
partial class World
{
    /// <summary>Seconds from death until a person or a monster respawns.</summary>
    const double WAKING_TIME = 5, REVIVAL_TIME = 12;

    /// <summary>Reduces a being's life and sends the new value to the clients. The caller sends the damage number.</summary>
    public void Hurt(Being being, int points, Being? by = null)
    {
        if (being.IsDead || points <= 0) return;
        if (being is Creature prey) NoteHunter(prey, by);
        SetLife(being, being.Life - points);
        if (!being.IsDead) return;
        being.WalkTo(null);
        SendToViewers(being, PacketCode.DIE, packet => packet.AddUInt32(by?.Index ?? NOBODY));
        var death = ++being.Deaths;
        realm.Later(being is Person ? WAKING_TIME : REVIVAL_TIME, () =>
        {
            // Duels revive their fighters earlier, so this may be another death already.
            if (being.Deaths == death) Revive(being);
        });
        realm.Hooks.Died.Raise((being, by));
    }

    static void NoteHunter(Creature prey, Being? by)
    {
        if (prey.Life == prey.MaxLife) prey.Hunters.Clear();
        if (PlayerOf(by) is { } player) prey.Hunters.Add(player);
    }

    /// <summary>The player who attacks, or whose summon or follower does.</summary>
    public static Session? PlayerOf(Being? by)
    {
        var hunter = by as Person ?? (by as Creature)?.Master;
        return hunter?.Player ?? hunter?.FollowedPlayer;
    }

    public void Kill(Being being, Being? by = null) => Hurt(being, being.Life, by);

    public void Heal(Being being, int points)
    {
        if (being.IsDead || points <= 0) return;
        realm.Get<HuntingLogAnswers>().RecordAmount(being, GraphTypeData.HEAL_AMOUNT, Math.Min(points, being.MaxLife - being.Life));
        // Without the limit, the sum could overflow.
        SetLife(being, being.Life + Math.Min(points, being.MaxLife));
    }

    /// <summary>Adds or removes a permanent buff. A temporary one with the same id stays.</summary>
    public void Buff(Person person, ushort id, bool isOn)
    {
        if (isOn ? person.Buffs.Add(id) : person.Buffs.Remove(id)) TellBuff(person, id, person.HasBuff(id));
    }

    void TellBuff(Being being, ushort id, bool isOn)
    {
        SendToViewers(being, PacketCode.VIEWPORT_BUFF_UPDATE, packet =>
        {
            var hasEnded = !isOn;
            packet.AddUInt16(id).AddBool(hasEnded);
            if (isOn) Being.AddBuffLooks(packet);
        });
        // Fortitude changes the maximum life, so the bar is sent again.
        if (id == Buffs.FORTITUDE && !being.IsDead) SetLife(being, being.Life);
    }

    void SetLife(Being being, int life)
    {
        being.Life = life;
        if (being is Person { Player: { } player }) CharacterSheet.SendBar(player, CharacterSheet.LIFE, being.Life, being.MaxLife);
        SendToOtherViewers(being, PacketCode.HP, packet => packet.AddUInt8(being.LifePercent));
    }

    /// <summary>Respawns a dead being, or removes a monster that does not respawn.</summary>
    void Revive(Being being)
    {
        if (!being.IsDead || !_beings.Contains(being)) return;
        if (being is Person { Player: { } player } person) Wake(player, person);
        else if (being is Creature { Respawns: false }) Remove(being);
        else
        {
            Hide(being);
            if (being is Creature { RespawnSeconds: > REVIVAL_TIME and var seconds }) realm.Later(seconds - REVIVAL_TIME, () => Renew(being));
            else Renew(being);
        }
    }

    void Wake(Session player, Person person)
    {
        if (person.RespawnPlace is { } place)
        {
            Warp(player, person.Map.Number, place, person.Direction, PacketCode.RESPAWN);
            return;
        }
        Warp(player, TOWN, Town.RandomOpenPlace(Start.Place, 2, realm.Random), Start.Direction, PacketCode.RESPAWN);
        player.Tell(T("You are back in Saltgate. Death has taken nothing from you."));
    }

    void Renew(Being being)
    {
        being.Life = being.MaxLife;
        if (being is Creature creature) PlaceRandomly(creature, creature.Home.Place, creature.Home.Radius);
    }
}
