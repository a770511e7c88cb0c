/*
 * Turns the server's offer for an item into switches and hands the player's choices back through a
 * callback. HandleBuildOptions empties the window, CreateGroups goes through the kinds of option,
 * and the query methods at the end supply the choices for each switch. CreateOptionGroup builds
 * the switches and collects them in one list. Each switch reads that list to avoid options taken
 * within its group, and the accept button builds the result from it.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using static Talveria.Client.Events.UISpecialEventOption;
using static Talveria.Client.Items.ItemBuildDataFlag;
using static Talveria.Client.Items.ItemDescription;
using Choice = System.Collections.Generic.IEnumerable<Talveria.Client.Events.SpecialEventOptionData>;

namespace Talveria.Client.Events;

/// <summary>An item, and the options that the server offers for it.</summary>
public sealed record SpecialEventOptionSelectData(Item Item, ItemBuildDataServer StoredItem);

/// <summary>The window for a prize's options, with a heading for each kind and a switch for each choice. Labels match the item's tooltip.</summary>
public sealed class UISpecialEventOptionSelect(UIWindow window) : Panel
{
    /// <summary>The group ids of the switches. Two switches of a group cannot select the same option.</summary>
    const int WINGS = 0, EARRING = 1, GUARDIAN = 2, HARMONY = 3, EXCELLENT = 4, QUALITY = 5;

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Options"), static window => new UISpecialEventOptionSelect(window)) { Kind = WindowKind.Picker };

    /// <summary>
    /// Each switch gets this same list, so it sees switches that are added after it.
    /// </summary>
    readonly List<UISpecialEventOption> _selectors = [];
    readonly Column _groups = new() { Gap = Theme.WideGap };
    readonly Button _acceptButton = new(T("Choose")) { Kind = ButtonKind.Primary };

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children = [new ScrollView { Grow = 1, Children = [_groups] }, new Footer(_acceptButton)],
    };

    public void HandleBuildOptions(SpecialEventOptionSelectData data, Action<ItemBuildDataClient> built)
    {
        // Switches left from the previous prize would still count as taking options in their
        // groups.
        _selectors.Clear();
        _groups.DestroyChildren();
        CreateGroups(data.Item, data.StoredItem);
        // Assigned anew for each prize, so that a click reaches only the latest callback.
        _acceptButton.Clicked = () =>
        {
            window.Hide();
            // The result is built at the click, so it holds the options selected then and not the
            // defaults.
            built(new(_selectors));
        };
    }

    /// <summary>
    /// A kind is left out if its field is null, 0 or false. The number of switches comes from the
    /// length of a list for grades and levels, and from a count for most other kinds.
    /// </summary>
    void CreateGroups(Item item, ItemBuildDataServer offer)
    {
        // Each grade makes one switch: grades 1 and 3 give two switches with the same options,
        // labelled with the values for grade 1 and grade 3. The group keeps them from selecting
        // the same option.
        if (offer.WingsGradedOptions is { } grades)
            CreateOptionGroup(T(1662, "Wing options"), WINGS, WINGS_GRADED_OPTIONS, grades.Select(grade => WingsGraded(item, grade)));
        // No group is needed, because each switch has its own table and equal ids in two tables do
        // not conflict.
        if (offer.WingsElementalOptions > 0) CreateOptionGroup(T(2561, "Elemental options"), NO_GROUP, WINGS_ELEMENTAL_OPTIONS, WingsElemental(offer));
        if (offer.EarringOptions > 0 && DatabaseManager.GetItemEarring(item.Id) is { } earring)
            CreateOptionGroup(T(2562, "Earring options"), EARRING, EARRING_OPTIONS, Enumerable.Repeat(Earring(item, earring), offer.EarringOptions));
        // Repeat hands over the same query several times, and CreateOptionGroup turns each into a
        // list of its own.
        if (offer.GuardianMountOptions > 0)
            CreateOptionGroup(T(2563, "Mount options"), GUARDIAN, GUARDIAN_MOUNT_OPTIONS, Enumerable.Repeat(Guardian(item), offer.GuardianMountOptions));
        if (offer.GuardianMountEliteOption) CreateOptionGroup(T(2560, "Elite option"), NO_GROUP, GUARDIAN_MOUNT_ELITE_OPTION, [Elite(item)]);
        // MAX stands for no particular element here: it means that the player chooses one.
        var choosesElement = offer.ElementalAttribute == ElementAttributeType.MAX;
        if (choosesElement) CreateOptionGroup(T(1663, "Element"), NO_GROUP, ELEMENTAL_ATTRIBUTE, [Elements()]);
        if (offer.HarmonyOptions is { } levels)
            CreateOptionGroup(T(1955, "Harmony options"), HARMONY, HARMONY_OPTIONS, levels.Select(level => Harmony(item, level)));
        if (offer.ExcellentOptions > 0)
            CreateOptionGroup(T(2585, "Excellent options"), EXCELLENT, EXCELLENT_OPTIONS, Enumerable.Repeat(Excellent(item), offer.ExcellentOptions));
        // There are as many choices as attributes.
        if (offer.QualityAttributes is { } attributes)
            CreateOptionGroup(T(3145, "Attributes"), QUALITY, QUALITY_ATTRIBUTES, Enumerable.Repeat(Quality(item, attributes), attributes.Count));
    }

    /// <param name="choices">The options of each switch. Options without a label are left out.</param>
    void CreateOptionGroup(Caption label, int groupId, uint flagId, IEnumerable<Choice> choices)
    {
        // Also used for kinds with NO_GROUP, which get the ordinary option colour and whose
        // switches do not restrict each other.
        var group = _groups.Add(new Column { Gap = Theme.Gap, Children = [new SectionHead(label)] });
        var color = ItemColorType.GetColor(groupId is WINGS or GUARDIAN or EXCELLENT ? ItemColorType.EXCELLENT : ItemColorType.OPTION);
        var labelled = choices.Select(static options => options.Where(static option => option.Label != "").ToList());
        // The index counts only the lists that are left: with lists of 4, 0 and 4 options, the two
        // switches start at 0 and 1. An index past the end wraps round in the switch, so index 3
        // of 3 options starts at 0.
        foreach (var (index, options) in labelled.Where(static options => options.Count > 0).Index())
        {
            // The second switch starts on the second option, and so on, so that the defaults differ.
            var selector = new UISpecialEventOption(groupId, flagId, options, selectedIndex: index, _selectors)
            {
                Name = $"{_selectors.Count}", Color = color,
            };
            // Added only after its constructor has picked a default, so the name is the number of
            // switches before it, counted across all groups.
            _selectors.Add(group.Add(selector));
        }
    }

    /// <summary>
    /// Options that the item already has are left out, and the order by id keeps the defaults
    /// predictable.
    /// </summary>
    static Choice WingsGraded(Item item, int grade) =>
        from row in DatabaseManager.GetItemWingsGradedOptions().Values
        where row.OptionCount > 0 && !item.HasWingsGradedOption(row.Id)
        orderby row.Id
        select new SpecialEventOptionData(Text(LanguageFile.ItemWingsGradedOptionToolTip, row.Id, row.GetValue(grade)), row.Id);

    /// <summary>
    /// Reads one table per switch, numbered from 0, and stops at the first empty one. If 3 are
    /// offered and table 1 is empty, only table 0 gives a switch.
    /// </summary>
    static IEnumerable<Choice> WingsElemental(ItemBuildDataServer offer)
    {
        var tables = Enumerable.Range(0, offer.WingsElementalOptions).Select(DatabaseManager.GetItemWingsElementalOptions);
        return tables.TakeWhile(static rows => rows.Count > 0).Select(rows =>
            from row in rows
            let label = Text(LanguageFile.ItemWingsElementalOptionsToolTip, row.Id, row.GetValue(offer.WingsElementalOptionLevel))
            select new SpecialEventOptionData(label, row.Id));
    }

    static Choice Earring(Item item, ItemEarring earring) =>
        from one in earring.Options
        where !item.HasEarringOption(one.Option)
        select new SpecialEventOptionData(EarringText(item, earring, one), one.Option);

    static Choice Guardian(Item item) =>
        from row in DatabaseManager.GetItemGuardianOptionValue(item.BaseLevel)
        where !item.HasGuardianMountOption(row.Id)
        select new SpecialEventOptionData(GuardianText(item, row), row.Id);

    /// <summary>
    /// The value sent is the row's group, not its id. A row with nothing but blank lines gets an
    /// empty label, so CreateOptionGroup drops it.
    /// </summary>
    static Choice Elite(Item item) =>
        from row in DatabaseManager.GetItemGuardianEliteOptionValue(item.BaseLevel)
        let lines = EliteTexts(item, row).Select(static line => line.Trim()).Where(static line => line != "")
        select new SpecialEventOptionData(string.Join("<br>", lines), row.Group);

    static Choice Elements() =>
        from element in ElementAttributeType.All
        select new SpecialEventOptionData(ElementAttributeType.GetName(element).SetColor(ElementAttributeType.GetThemeColor(element)), element);

    /// <summary>
    /// If the level gives no text, the general tooltip is used, so the option keeps a label and is
    /// not dropped. That text is found by UniqueId, while the value sent is Id.
    /// </summary>
    static Choice Harmony(Item item, int level) =>
        from row in DatabaseManager.GetItemHarmonyEnhanced(item.HarmonyType)
        where !item.HasHarmonyOption(row.Id)
        let label = HarmonyText(row, level)
        select new SpecialEventOptionData(label != "" ? label : Text(LanguageFile.ItemHarmonyEnhancedToolTip, row.UniqueId), row.Id);

    /// <summary>
    /// Each set bit is an option the item already has. With Excellent at 5, bits 0 and 2 are set,
    /// so the choices are 1, 3 and upwards, below MAX_EXCELLENT. The value sent is the bit's
    /// position, not its mask.
    /// </summary>
    static Choice Excellent(Item item) =>
        from bit in Enumerable.Range(0, ItemDefine.MAX_EXCELLENT)
        where (item.Excellent >> bit & 1) == 0
        select new SpecialEventOptionData(ExcellentText(item, bit), bit);

    /// <summary>
    /// Attributes that the item has are left out, but the number of switches is not reduced. With 3
    /// attributes, one of them already present, 3 switches share 2 options, and the last is emptied
    /// and locked.
    /// </summary>
    static Choice Quality(Item item, IEnumerable<ItemStatAttributeData> attributes) =>
        from one in attributes
        where !item.HasQualityAttribute(one.Id)
        select new SpecialEventOptionData(ItemToolTipManager.BuildAttribute(one), (int)one.Id);
}
