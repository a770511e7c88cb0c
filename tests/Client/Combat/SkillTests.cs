/*
 * Writes packets field by field and checks what the client's readers make of them, so a change of
 * the layout has to be made here and in the reader alike. Skills and equipment go through Record,
 * which puts a head, the flags and the fields in that order and ends with a marker byte. A reader
 * that takes too few or too many bytes misses the marker. Class data has no flags and is given as
 * five plain bytes.
 */
using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.World;
using static Talveria.Client.Combat.SkillChainedId;

namespace Talveria.Tests.Client;

/// <summary>How skills, equipment and classes are read from packets.</summary>
public sealed class SkillTests : CleanStart
{
    /// <summary>Builds a record with its flags and their fields. The extra byte 0xAB shows whether a reader stops at the end.</summary>
    static InPacket Record(Action<OutPacket> begin, Action<OutPacket>? fields, params uint[] flags)
    {
        var packet = new OutPacket(1);
        begin(packet);
        // The reader learns from the flags which fields follow, so they have to stand between the
        // head and the fields.
        new ChainedFlags(flags).Write(packet);
        fields?.Invoke(packet);
        return packet.AddUInt8(0xAB).AsReceived();
    }

    [Fact]
    public void Every_field_of_a_skill_is_read()
    {
        const byte KIND_2 = 2, ANY_GRIP = 0, ONE_HANDED = 2;

        TestTexts.Load((LanguageFile.ItemKind2, 8, "bow"), (LanguageFile.ItemKind2, 1, "sword"),
            (LanguageFile.Text, 3139, "{0} in one hand"), (LanguageFile.BuffName, 5, "Calm"));
        // The fields are written in this order, which has to be the reader's order too. As each
        // value is the number of its flag, swapped fields would show up in the asserts below.
        uint[] numbers = [DAMAGE, MANA, STAMINA, RANGE, ELEMENTAL_ATTRIBUTE, ELEMENTAL_IMPRINT, COOLDOWN, ATTACK_SPEED, REQUIRED_LEVEL,
            REQUIRED_STRENGTH, REQUIRED_AGILITY, REQUIRED_VITALITY, REQUIRED_ENERGY, REQUIRED_LEADERSHIP];
        // Each field holds the number of its own flag.
        var packet = Record(p => p.AddUInt16(SkillDef.NOVA), p =>
        {
            p.AddUInt8((byte)LEVEL);
            foreach (var id in numbers)
                if (id == ELEMENTAL_ATTRIBUTE) p.AddUInt8((byte)id);
                else p.AddInt32((int)id);
            foreach (var id in (uint[])[REQUIRED_CHANGEUP, TARGET_AREA, TARGET_TYPE, TYPE]) p.AddUInt8((byte)id);
            p.AddUInt16((ushort)BUFF_ID);
            // Allowed equipment: a one-handed sword with a bow, or a kind without a name. Denied equipment: none.
            p.AddUInt8(2);
            // The kinds of a group are joined by an ampersand and ANY_GRIP adds no words, which
            // gives "sword in one hand & bow". Kind 99 has no loaded text, so its group leaves no
            // trace in the result.
            AddGroup(p, (ItemKind2.SWORD, ONE_HANDED), (ItemKind2.BOW, ANY_GRIP));
            AddGroup(p, (99, ANY_GRIP));
            p.AddUInt8(0);
            // No required buff, and two forbidden ones, of which one has a name. The last field is BUFF_GROUP_ID.
            p.AddUInt8(0).AddUInt8(2).AddUInt16(6).AddUInt16(5).AddUInt16(31);
        }, [.. Enumerable.Range(0, 32).Select(id => (uint)id)]);

        var skill = packet.GetSkill().GetCopy();
        Assert.Equal(0xAB, packet.GetUInt8());
        Assert.True(packet.IsEmpty());
        Assert.Equal(SkillDef.NOVA, skill.Id);
        Assert.True(skill.HasChainedId(LEARNED));
        // LEARNED has its flag set but carries no value, so the default of 7 comes back.
        Assert.Equal(7, skill.GetChainedValue(LEARNED, 7));

        foreach (var id in (uint[])[LEVEL, .. numbers, REQUIRED_CHANGEUP, TARGET_AREA, TARGET_TYPE, TYPE, BUFF_ID, BUFF_GROUP_ID])
            Assert.Equal((int)id, skill.GetChainedValue(id));
        Assert.Equal("sword in one hand & bow", skill.GetAllowedEquipment());
        Assert.Equal("", skill.GetDeniedEquipment());
        Assert.Equal("", skill.GetAllowedBuff());
        Assert.Equal("Calm", skill.GetDeniedBuff());
        Assert.Equal(3, skill.AddChainedValue(LEVEL, 3).GetChainedValue(LEVEL));

        static void AddGroup(OutPacket packet, params (int Kind, byte Grip)[] kinds) =>
            packet.AddList(kinds, one => packet.AddUInt8(KIND_2).AddUInt16((ushort)one.Kind).AddUInt8(one.Grip));
    }

    [Fact]
    public void Equipment_fields_are_read_in_order_and_select_the_model()
    {
        // The fields follow the reader's order, not that of the flags listed here: the first byte,
        // 9, is the level although KIND_1 is named before LEVEL.
        var packet = Record(p => p.AddUInt8(EquipmentType.HELM).AddUInt16(7168), p => p.AddUInt8(9).AddUInt8(4).AddUInt8(0),
            EquipmentChainedFlag.KIND_1, EquipmentChainedFlag.LEVEL, EquipmentChainedFlag.SHADER_COLOR, EquipmentChainedFlag.MODEL_SLOT);
        var helm = packet.GetEquipmentData();
        Assert.Equal(9, helm.Level);
        Assert.Equal(4, helm.Kind1);
        // MODEL_SLOT brings no field of its own but builds the model name from the item's number
        // and its slot. Without a VERSION flag, the path is that of version 1.
        Assert.Equal($"7168_{EquipmentType.HELM}", helm.ModelName);
        Assert.Equal("Items/V1/", helm.ItemPath);
        Assert.Equal(0xAB, packet.GetUInt8());

        // Boots of version 3 with a named model, which Equals ignores.
        uint[] flags = [EquipmentChainedFlag.MODEL_NAME, EquipmentChainedFlag.MODEL_SLOT, EquipmentChainedFlag.VERSION, EquipmentChainedFlag.HELD];
        EquipmentData Read(string model) =>
            Record(p => p.AddUInt8(EquipmentType.BOOTS).AddUInt16(1), p => p.AddString(model).AddUInt8(3).AddBool(true), flags).GetEquipmentData();
        var boots = Read("Reed");
        // The name in the packet wins over the one that MODEL_SLOT would build.
        Assert.Equal("Reed", boots.ModelName);
        Assert.Equal("Items/V3/", boots.ItemPath);
        Assert.True(boots.Held);
        Assert.True(boots.Equals(Read("Rush")));
        Assert.False(boots.Equals(helm));
    }

    [Fact]
    public void Class_data_gives_the_names_of_models()
    {
        // The bytes are Id, ChangeUp, Gender, Version and ModelChangeUp.
        var data = new InPacket(1, [3, 1, 0, 1, 1]).GetCharacterClass();
        Assert.Equal("c131", data.Bundle);
        Assert.Equal("Characters/V1/", data.Path);
        Assert.Equal("Armor_3_1_0", data.GetAsset(EquipmentType.ARMOR));
        // For this slot no word stands before the numbers, of which 3 is the Id and the last 0 the
        // Gender.
        Assert.Equal("_3_1_0", data.GetAsset(EquipmentType.WEAPON_01));
        Assert.True(data.IsValid() && !(data with { Id = 255 }).IsValid() && !(data with { Version = 0 }).IsValid());
    }
}
