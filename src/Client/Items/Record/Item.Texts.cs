using Talveria.Client.World;
using static Talveria.Client.Items.ItemChainedFlag;

namespace Talveria.Client.Items;

// Names and counts
partial class Item
{
    static readonly Caption s_luckText = T(472, "Luck"), s_optionText = T(473, "Option");

    /// <summary>From this id on come ores and the like, whose levels say nothing to players.</summary>
    const ushort FIRST_WITHOUT_LEVEL = 8192;

    /// <summary>A price in words: "500 Coins", but "3 × Pearl", for things are counted and money is not.</summary>
    public static string PriceText(Item? currency, long price)
    {
        var isMoney = currency is null || currency.Id == Zen || InventoryManager.Instance.IsCurrency(currency.Id);
        return string.Join(isMoney ? " " : " × ", CurrencyConverter.ConvertToString(price), GetNameSimple(currency));
    }

    /// <summary>The name of a kind of item.</summary>
    public static string NameOf(int id) => LanguageManager.GetText(LanguageFile.ItemName, id);

    public static string GetNameSimple(Item? item) =>
        item == null ? "" : LanguageManager.GetText(LanguageFile.ItemName, item.Id, item.Name);

    /// <summary>A name with its quality, which not every language puts first.</summary>
    public static string Qualify(string name, string quality) => T("{0} {1}", quality, name);

    /// <summary>The name with what sets this item apart from others of its kind.</summary>
    /// <param name="additional">Also says whether it has luck and an option.</param>
    /// <param name="loot">Also counts sockets, errtels and the stack, as on the ground.</param>
    public static string GetName(Item? item, bool additional, bool loot)
    {
        if (item == null) return "";
        var name = GetNameSimple(item);
        if (item.HasChainedId(ANCIENT) && item.SetOptionId != 0) name = Qualify(name, LanguageManager.GetText(LanguageFile.ItemSetOptionName, item.SetOptionId));
        if (item.IsExcellent) name = Qualify(name, T(800, "Excellent"));
        // The level of a seed only says which option it holds.
        if (item.Level != 0 && item.Id < FIRST_WITHOUT_LEVEL && DatabaseManager.GetItemSocketSeed(item.Id) == null) name += $" +{item.Level}";
        if (additional && item.Luck != 0) name += $" +{s_luckText}";
        if (additional && item.Option != 0) name += $" +{s_optionText}";
        if (loot && item.SocketOptions.Count > 0) name += Sockets(item.SocketOptions.Count);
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

    /// <summary>The kind of the item, for the line under its name; empty when the server does not say.</summary>
    public string KindName
    {
        get
        {
            var kind = LanguageManager.GetText(LanguageFile.ItemKind2, Kind2, LanguageManager.GetText(LanguageFile.ItemKind1, Kind1, ""));
            if (kind == "" || SlotId != EquipmentType.WEAPON_01) return kind;
            return HasChainedId(TWO_HAND) ? T(3140, "{0} in both hands", kind) : T(3139, "{0} in one hand", kind);
        }
    }

    /// <summary>What a gem gives, a line for each attribute.</summary>
    public string GetGemAttributes() => string.Concat(GemAttributes.Select(attribute =>
        ItemToolTipManager.BuildAttribute(attribute).SetColor(DatabaseManager.GetColor(GetGemColorId(attribute))) + "\n"));

    /// <summary>A gem whose frame shows its quality has that colour in all its attributes.</summary>
    internal byte GetGemColorId(ItemStatAttributeData attribute) => QualityDisplayFrame ? QualityColorId : attribute.ColorId;

    /// <summary>A companion that does not run out has a life, which stands in place of a count.</summary>
    public bool HasLife => (SlotId is EquipmentType.PET or EquipmentType.MOUNT || Id == Raven) && GetTimer(ItemTimer.ID.EXPIRE) <= 0;

    /// <summary>The small count in the corner of a slot.</summary>
    /// <param name="isDurability">Also the life of companions.</param>
    /// <param name="isSingleStack">Also a stack of one.</param>
    public string BuildTargetText(bool isDurability, bool isSingleStack)
    {
        if (Experience > 0) return CurrencyConverter.ConvertToFormat(Experience);
        if (Amount > 0) return Id == Zen ? CurrencyConverter.ConvertToFormat(Amount) : CurrencyConverter.ConvertToString(Amount);
        if (HasLife) return isDurability ? Number() : "";
        return IsStackable && Durability >= (isSingleStack ? 1 : 2) ? Number() : "";

        string Number() => CurrencyConverter.ConvertToString(Durability);
    }

    /// <summary>The kinds of options that it has, each in its colour.</summary>
    public string BuildAttributesPreview()
    {
        var kinds = new List<string>();
        // Wings have such options too, but nobody calls them excellent.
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
