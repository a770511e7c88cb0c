using Talveria.Client.World;
using static Talveria.Client.Items.ItemChainedFlag;

namespace Talveria.Client.Items;

// Names and counts
partial class Item
{
    static readonly Caption s_luckText = T(472, "Luck"), s_optionText = T(473, "Option");

    /// <summary>Names of items from this id on, such as ores, show no level.</summary>
    const ushort FIRST_WITHOUT_LEVEL = 8192;

    /// <summary>A price as text: "500 Coins" for a currency, "3 × Pearl" for an item.</summary>
    public static string PriceText(Item? currency, long price)
    {
        var isMoney = currency is null || currency.Id == Zen || InventoryManager.Instance.IsCurrency(currency.Id);
        return string.Join(isMoney ? " " : " × ", CurrencyConverter.ConvertToString(price), GetNameSimple(currency));
    }

    /// <summary>The name of an item id.</summary>
    public static string NameOf(int id) => LanguageManager.GetText(LanguageFile.ItemName, id);

    public static string GetNameSimple(Item? item) =>
        item == null ? "" : LanguageManager.GetText(LanguageFile.ItemName, item.Id, item.Name);

    /// <summary>Adds a quality such as "Excellent" to a name. The word order depends on the language.</summary>
    public static string Qualify(string name, string quality) => T("{0} {1}", quality, name);

    /// <summary>The name with the properties that distinguish this item from others of its kind, such as its level.</summary>
    /// <param name="additional">Whether to mention luck and the additional option.</param>
    /// <param name="loot">Whether to add the numbers of sockets and pieces, as on the ground.</param>
    public static string GetName(Item? item, bool additional, bool loot)
    {
        if (item == null) return "";
        var name = GetNameSimple(item);
        if (item.HasChainedId(ANCIENT) && item.SetOptionId != 0) name = Qualify(name, LanguageManager.GetText(LanguageFile.ItemSetOptionName, item.SetOptionId));
        if (item.IsExcellent) name = Qualify(name, T(800, "Excellent"));
        // A seed's level only selects its option.
        if (item.Level != 0 && item.Id < FIRST_WITHOUT_LEVEL && DatabaseManager.GetItemSocketSeed(item.Id) == null) name += $" +{item.Level}";
        if (additional && item.Luck != 0) name += $" +{s_luckText}";
        if (additional && item.Option != 0) name += $" +{s_optionText}";
        if (loot && item.SocketOptions.Count > 0) name += Sockets(item.SocketOptions.Count);
        // A pentagram lists each open socket, even one without an errtel.
        if (loot && item.ErrtelList.Count > 0) name += Sockets(item.ErrtelList.Count);
        if (item.Kind2 is ItemKind2.PENTAGRAM or ItemKind2.ERRTEL && ElementAttributeType.Is(item.ElementalAttribute))
            name += $" ({ElementAttributeType.GetName(item.ElementalAttribute)})";
        if (loot && item.Amount > 0) name += $" +{CurrencyConverter.ConvertToString(item.Amount)}";
        else if (loot && item.IsStackable) name += $" x{CurrencyConverter.ConvertToString(item.Durability)}";
        return name;

        static string Sockets(int count) => $" +{T(1534, "Socket x{0}", count)}";
    }

    public static Color GetNameColor(Item? item) => item?.NameColor ?? Color.White;
    public static Color GetFrameColor(Item? item) => item?.FrameColor ?? Color.White;
    public static string GetItemNameWithColor(Item? item) => GetName(item, false, false).SetColor(GetNameColor(item));
    public static string GetNameFull(Item? item, bool loot) => GetName(item, true, loot).SetColor(GetNameColor(item));

    /// <summary>The kind of the item, for the line under its name; empty if the server sends none.</summary>
    public string KindName
    {
        get
        {
            var kind = LanguageManager.GetText(LanguageFile.ItemKind2, Kind2, LanguageManager.GetText(LanguageFile.ItemKind1, Kind1, ""));
            if (kind == "" || SlotId != EquipmentType.WEAPON_01) return kind;
            return HasChainedId(TWO_HAND) ? T(3140, "{0} in both hands", kind) : T(3139, "{0} in one hand", kind);
        }
    }

    /// <summary>The attributes of a gem, one per line.</summary>
    public string GetGemAttributes() => string.Concat(GemAttributes.Select(attribute =>
        ItemToolTipManager.BuildAttribute(attribute).SetColor(DatabaseManager.GetColor(GetGemColorId(attribute))) + "\n"));

    /// <summary>The colour of a gem's attribute: that of the quality if the gem's frame shows it, otherwise its own.</summary>
    internal byte GetGemColorId(ItemStatAttributeData attribute) => QualityDisplayFrame ? QualityColorId : attribute.ColorId;

    /// <summary>Companions without an expiry time have life, which slots show instead of a count.</summary>
    public bool HasLife => (SlotId is EquipmentType.PET or EquipmentType.MOUNT || Id == Raven) && GetTimer(ItemTimer.ID.EXPIRE) <= 0;

    /// <summary>The number in the corner of a slot. By design, only experience and Zen are abbreviated.</summary>
    /// <param name="isDurability">Whether to show the life of companions.</param>
    /// <param name="isSingleStack">Whether to show the count of a single piece.</param>
    public string BuildTargetText(bool isDurability, bool isSingleStack)
    {
        if (Experience > 0) return CurrencyConverter.ConvertToFormat(Experience);
        if (Amount > 0) return Id == Zen ? CurrencyConverter.ConvertToFormat(Amount) : CurrencyConverter.ConvertToString(Amount);
        if (HasLife) return isDurability ? Number() : "";
        return IsStackable && Durability >= (isSingleStack ? 1 : 2) ? Number() : "";

        string Number() => CurrencyConverter.ConvertToString(Durability);
    }

    /// <summary>The kinds of options of the item, each in its colour.</summary>
    public string BuildAttributesPreview()
    {
        var kinds = new List<string>();
        // The options of wings use the same field, but aren't called excellent.
        Add(Excellent != 0 && SlotId != EquipmentType.WINGS, T(306, "Excellent"), ItemColorType.EXCELLENT);
        Add(HasChainedId(ANCIENT), T(307, "Ancient"), ItemColorType.ANCIENT);
        Add(Luck != 0, s_luckText, ItemColorType.OPTION);
        Add(Option != 0, s_optionText, ItemColorType.OPTION);
        return string.Join(" - ", kinds);

        void Add(bool has, Caption text, int color)
        {
            if (has) kinds.Add(text.SetColorID(color));
        }
    }
}
