using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Client.Network;

partial class InPacket
{
    // Items hold items. Honest ones stay far below this; a damaged body must not exhaust the stack.
    const int MAX_DEPTH = 32;

    int _depth;

    public Item GetItem()
    {
        if (_depth == MAX_DEPTH) Skip(int.MaxValue);
        _depth++;
        var item = new Item(this);
        _depth--;
        return item;
    }

    public StorageItem GetStorageItem(bool isItem) => new((StorageType)GetUInt8(), GetInt32(), isItem ? GetItem() : null);

    public Skill GetSkill() => new(GetUInt16(), this);

    public EquipmentData GetEquipmentData() => new(this);

    public CharacterClassData GetCharacterClass() => CharacterClassData.Read(this);
}
