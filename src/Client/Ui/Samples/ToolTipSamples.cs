using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Client.Ui;

/// <summary>Samples of tooltips: of skills, and of the items that #curios gives, which together have every section.</summary>
static class ToolTipSamples
{
    /// <summary>The numbers of weapons and armour, and of accessories, with which #curios begins. Other items follow.</summary>
    const int GEAR = 7, ACCESSORIES = 11;

    // Five tooltips of gear fill the screen.
    [Gallery] static Row Gear(GameDriver driver) => Sheet(ItemsFrom(driver, "curios").Take(5));
    [Gallery] static Row Accessories(GameDriver driver) => Sheet(ItemsFrom(driver, "curios").Skip(GEAR).Take(ACCESSORIES));
    [Gallery] static Row OtherItems(GameDriver driver) => Sheet(ItemsFrom(driver, "curios").Skip(GEAR + ACCESSORIES));
    [Gallery] static Row MerchantItems(GameDriver driver) => Sheet(ItemsFrom(driver, "samples"));

    /// <summary>A tooltip that is too long for the screen, beside its slot as in the game.</summary>
    [Gallery]
    static void Longest(GameDriver driver)
    {
        var lines = new ToolTipText();
        foreach (var item in ItemsFrom(driver, "curios").Take(4)) ItemToolTipManager.InternalBuild(lines, new(item) { Append = lines.Lines.Count > 0 });
        var slot = Game.Root.Add(new UIItemSlot(new Item(2)) { Place = Place.At(700, 600) });
        driver.Step();
        UIToolTipManager.Display(slot, () => (Item.GetNameSimple(slot.GetItem()), "", lines));
        driver.Step(1);
    }

    [Gallery]
    static Row Skills(GameDriver driver)
    {
        driver.Command("master 301 10").Command("master 302 4");
        var skill = new Skill { Id = 41 }.AddChainedValue(SkillChainedId.MANA, 120)
            .AddChainedValue(SkillChainedId.STAMINA, 10).AddChainedValue(SkillChainedId.DAMAGE, 45)
            .AddChainedValue(SkillChainedId.RANGE, 2).AddChainedValue(SkillChainedId.COOLDOWN, 1500).AddChainedValue(SkillChainedId.REQUIRED_LEVEL, 80)
            .AddChainedValue(SkillChainedId.REQUIRED_STRENGTH, 100).AddChainedValue(SkillChainedId.REQUIRED_CHANGEUP, CharacterClass.ChangeUp.COMMON);
        var knight = CharacterManager.ClassData with { Id = CharacterClass.DarkKnight };
        return Sheet(
        [
            new ToolTipCard().Show(LanguageManager.GetText(LanguageFile.SkillName, skill.Id), "",
                SkillToolTipManager.Describe(new(skill, Description: true, ClassData: knight))),
            TreeCard(302),
            TreeCard(316),
        ]);
    }

    /// <summary>The items of a configurable prize, before the player has chosen their element.</summary>
    [Gallery]
    static Row Prize()
    {
        // Every item has seven bytes for options, even without a flag for them.
        var noOptions = new byte[7];
        var sent = new OutPacket(0);
        new ChainedFlags(ItemBuildDataFlag.ELEMENTAL_ATTRIBUTE, ItemBuildDataFlag.ITEMS).Write(sent);
        sent.AddUInt8(ElementAttributeType.MAX);
        ushort[] errtels = [6365, 6375];
        sent.AddList(errtels, errtel =>
        {
            const ushort DURABILITY = 1;
            new ChainedFlags(ItemChainedFlag.KIND_2).Write(sent.AddUInt16(errtel).AddUInt16(DURABILITY));
            sent.AddUInt8(ItemKind2.ERRTEL).AddArray(noOptions);
        });
        return Sheet(new ItemBuildDataServer(sent.AsReceived()).Items!, StorageType.SpecialEvent);
    }

    static IEnumerable<Item> ItemsFrom(GameDriver driver, string command)
    {
        var before = InventoryManager.Instance.GetItems().ToList();
        driver.Command("level 120").Command(command);
        return InventoryManager.Instance.GetItems().Except(before).Concat(TovraManager.Instance.GetItems()).Select(static one => one.Value);
    }

    static Row Sheet(IEnumerable<Item> items, StorageType storage = StorageType.Inventory) => Sheet([.. items.Select(item =>
    {
        var (name, kind, lines) = UIItemSlot.Describe(item, storage);
        return new ToolTipCard().Show(name, kind, lines);
    })]);

    /// <summary>Arranges the cards in five columns. Each goes into the shortest.</summary>
    static Row Sheet(ToolTipCard[] cards)
    {
        var columns = cards.Take(5).Select(static _ => new Column { Gap = Theme.WideGap, AlignChildren = Align.Start }).ToArray();
        foreach (var card in cards) columns.MinBy(HeightOf)!.Add(card);
        return new Row { Gap = Theme.WideGap, AlignChildren = Align.Start, Children = columns };

        static float HeightOf(Column column) => column.Children.Sum(static card => card.Measure(Screen.Size).Y);
    }

    static ToolTipCard TreeCard(ushort skill)
    {
        var lines = SkillTreeManager.Describe(SkillTreeManager.GetData(skill));
        return new ToolTipCard().Show(lines.Lines[0].Text, "", lines.WithoutHead());
    }
}
