using Talveria.Client.Combat;
using Talveria.Client.World;
using static Talveria.Client.Combat.SkillChainedId;

namespace Talveria.Tests.Client;

public sealed class SkillTests : CleanStart
{
    static InPacket Record(Action<OutPacket> begin, Action<OutPacket>? fields, params uint[] flags)
    {
        var packet = new OutPacket(1);
        begin(packet);
        new ChainedFlags(flags).Write(packet);
        fields?.Invoke(packet);
        return packet.AddUInt8(0xAB).AsReceived();
    }

    [Fact]
    public void Every_property_stands_in_its_place()
    {
        TestTexts.Load((LanguageFile.ItemKind2, 8, "bow"), (LanguageFile.ItemKind2, 1, "sword"),
            (LanguageFile.Text, 3139, "{0} in one hand"), (LanguageFile.BuffName, 5, "Calm"));
        uint[] numbers = [DAMAGE, MANA, STAMINA, RANGE, ELEMENTAL_ATTRIBUTE, ELEMENTAL_IMPRINT, COOLDOWN, ATTACK_SPEED, REQUIRED_LEVEL,
            REQUIRED_STRENGTH, REQUIRED_AGILITY, REQUIRED_VITALITY, REQUIRED_ENERGY, REQUIRED_LEADERSHIP];
        var packet = Record(p => p.AddUInt16(SkillDef.NOVA), p =>
        {
            p.AddUInt8((byte)LEVEL);
            foreach (var id in numbers)
                if (id == ELEMENTAL_ATTRIBUTE) p.AddUInt8((byte)id);
                else p.AddInt32((int)id);
            p.AddUInt8(16).AddUInt8(21).AddUInt8(22).AddUInt8(23).AddUInt16(24);
            p.AddUInt8(2).AddUInt8(2).AddUInt8(2).AddUInt16(1).AddUInt8(2).AddUInt8(2).AddUInt16(8)
                .AddUInt8(0).AddUInt8(1).AddUInt8(2).AddUInt16(99).AddUInt8(0).AddUInt8(0);
            p.AddUInt8(0).AddUInt8(2).AddUInt16(6).AddUInt16(5).AddUInt16(31);
        }, [.. Enumerable.Range(0, 32).Select(id => (uint)id)]);

        var skill = packet.GetSkill().GetCopy();
        Assert.Equal((0xAB, true), (packet.GetUInt8(), packet.IsEmpty()));
        Assert.Equal((SkillDef.NOVA, true, 7), (skill.Id, skill.HasChainedId(LEARNED), skill.GetChainedValue(LEARNED, 7)));
        foreach (var id in (uint[])[LEVEL, .. numbers, 16, 21, 22, 23, 24, 31]) Assert.Equal((int)id, skill.GetChainedValue(id));
        Assert.Equal(("sword in one hand & bow", "", "", "Calm"),
            (skill.GetAllowedEquipment(), skill.GetDeniedEquipment(), skill.GetAllowedBuff(), skill.GetDeniedBuff()));
        Assert.Equal(3, skill.AddChainedValue(LEVEL, 3).GetChainedValue(LEVEL));
    }

    [Fact]
    public void Equipment_reads_level_before_kind()
    {
        var packet = Record(p => p.AddUInt8(EquipmentType.HELM).AddUInt16(7168), p => p.AddUInt8(9).AddUInt8(4).AddUInt8(0),
            EquipmentChainedFlag.KIND_1, EquipmentChainedFlag.LEVEL, EquipmentChainedFlag.SHADER_COLOR, EquipmentChainedFlag.MODEL_SLOT);
        var helm = packet.GetEquipmentData();
        Assert.Equal((9, 4, "7168_2", "Items/V1/", 0xAB), (helm.Level, helm.Kind1, helm.ModelName, helm.ItemPath, packet.GetUInt8()));

        OutPacket Boots(OutPacket p, string model) => p.AddString(model).AddUInt8(3).AddBool(true);
        EquipmentData Read(string model) => Record(p => p.AddUInt8(6).AddUInt16(1), p => Boots(p, model), 12, 13, 14, 17).GetEquipmentData();
        Assert.Equal(("Reed", "Items/V3/", true), (Read("Reed").ModelName, Read("Reed").ItemPath, Read("Reed").Held));
        Assert.True(Read("Reed").Equals(Read("Rush")) && !Read("Reed").Equals(helm));
    }

    [Fact]
    public void A_class_names_its_models()
    {
        var elf = new InPacket(1, [3, 1, 0, 1, 1]).GetCharacterClass();
        Assert.Equal(("c131", "Characters/V1/", "Armor_3_1_0", "_3_1_0"), (elf.Bundle, elf.Path, elf.GetAsset(3), elf.GetAsset(0)));
        Assert.True(elf.IsValid() && !(elf with { Id = 255 }).IsValid() && !(elf with { Version = 0 }).IsValid());
    }
}
