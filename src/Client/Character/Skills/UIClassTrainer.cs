/*
 * Asks the server for the list of learnable skills whenever the window opens, and again when funds
 * or level change while it is in use. Each answer passes through Show, which fills the rows and
 * picks a selection, and SelectSkill then puts the chosen skill, its price and the Learn button on
 * the card. Learn sends only the skill's id; the row stays until HandleLearn receives a successful
 * result and removes it. Whether a skill can be learned now is decided by the server's flag, not
 * computed here.
 */
using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Character;

/// <summary>Lists the skills that the character can still learn from a trainer, with their prices.</summary>
public sealed class UIClassTrainer(UIWindow window) : Panel
{
    /// <summary>The id by which the server opens this window.</summary>
    const ushort NPC_WINDOW = 8;

    /// <summary>
    /// Keyed by the result code in the server's answer to a learn request.
    /// </summary>
    static readonly ResultTexts s_texts = new()
    {
        { 1, T(1161, "You already know this skill.") },
        { 2, T(1162, "Your level is too low for this skill.") },
        { 3, T(1163, Phrase.NoCoins) },
        { 4, T(1164, "Your class cannot learn this skill.") },
        { 5, T(1165, "This trainer cannot teach you that.") },
    };

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Class trainer"), static window => new UIClassTrainer(window))
    {
        WindowId = WindowId.ClassTrainer, Size = WindowSize.Wide, Help = new(HelpTopic.SKILLS), DisconnectEvent = NetworkManager.OnDisconnect,
        With = [new NpcWindow(NPC_WINDOW)],
    };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        const ushort TRAINER = 304;

        driver.Command("level 30").TalkTo(TRAINER);
        return driver.Locate<UIClassTrainer>();
    }

    /// <param name="Available">Whether the character can learn the skill now.</param>
    internal sealed record SkillData(ushort Id, Item CurrencyItem, int Price, bool Available)
    {
        /// <summary>
        /// The packet holds id, currency item, price and availability in this order, and the
        /// arguments are read from left to right.
        /// </summary>
        public static SkillData Read(InPacket packet) => new(packet.GetUInt16(), packet.GetItem(), packet.GetInt32(), packet.GetBool());

        /// <summary>
        /// Passes the amount that the player owns along with the price. A price of 0 hides the
        /// label, so a free skill shows no cost.
        /// </summary>
        public void ShowPrice(UICurrency label) =>
            label.SetPrice(CurrencyItem, Price, InventoryManager.Instance.GetCurrencyAmount(CurrencyItem)).Visible = Price > 0;
    }

    Rows<SkillData> _skills = null!;
    SkillCard _skillInformation = null!;
    UICurrency _skillLearnCurrency = null!;
    Button _skillLearnButton = null!;

    protected override Element Layout()
    {
        _skills = new(static _ => new UISkillLearnItem())
        {
            Key = static data => data.Id, Chosen = SelectSkill, Empty = new EmptyState(Icon.Book, T("Nothing is left to learn here")),
        };
        _skillLearnButton = new Button(Icon.Book, T("Learn")) { Kind = ButtonKind.Primary, MinWidth = 156, Clicked = Learn };
        // The price and button are handed to the card as its actions, so they are hidden along
        // with it when it has no skill to show.
        _skillInformation = new(_skillLearnCurrency = new UICurrency(), new Spacer(), _skillLearnButton) { Width = 348 };
        return new Row
        {
            Gap = Theme.WideGap, Grow = 1, AlignChildren = Align.Stretch, Children = [new ScrollView { Grow = 1, Children = [_skills] }, _skillInformation],
        };
    }

    protected override void OnCreate()
    {
        On(PacketCode.SKILL_LEARN_LIST, packet => Show(packet.ReadToEnd(SkillData.Read)));
        On(PacketCode.SKILL_LEARN, HandleLearn);
        WhenFundsChange(window, () => SendRequest(PacketCode.SKILL_LEARN_LIST));
        // A skill's data may arrive after the trainer's list.
        Listen(SkillManager.OnSkillAdd, id => { if (window.IsOpen && _skills.Selected is { } data && data.Id == id) SelectSkill(data); });
        // A new level can change which skills are available, so the list is requested again, but
        // only while the window is open.
        Listen(CharacterManager.OnUpdateLevel, _ => { if (window.IsOpen) RequestInBackground(() => SendRequest(PacketCode.SKILL_LEARN_LIST)); });
        WhenOpened(window, () =>
        {
            // Removes the rows of an earlier visit, and with them the card, so that nothing
            // outdated can be clicked while the request is under way.
            Show([]);
            // Hides the "nothing left" message until the server has answered.
            _skills.Empty!.Visible = false;
            SendRequest(PacketCode.SKILL_LEARN_LIST);
        });
    }

    void Show(IEnumerable<SkillData> skills)
    {
        // Keeps the first entry for each id: a list with the ids 7, 9, 7 gives two rows.
        _skills.Fill(skills.DistinctBy(static data => data.Id));
        _skillInformation.Visible = _skills.Count > 0;
        _skills.SelectCurrentOrFirst();
    }

    /// <summary>Shows a skill on the card. If its data has not arrived, the card stays empty, without its Learn button.</summary>
    void SelectSkill(SkillData data)
    {
        _skillInformation.Show(new(SkillManager.GetSkill(data.Id), Description: true, ClassData: CharacterManager.ClassData));
        data.ShowPrice(_skillLearnCurrency);
        _skillLearnButton.Interactable = data.Available;
    }

    /// <summary>
    /// Relies on a selected row. The button can be reached only while the card is visible, which
    /// needs at least one row, and Show selects one after filling the list.
    /// </summary>
    void Learn() => SendRequest(PacketCode.SKILL_LEARN, packet => packet.AddUInt16(_skills.Selected!.Id));

    void HandleLearn(InPacket packet)
    {
        // Must come before the id is read, because the result precedes it in the packet. After a
        // refusal the list stays as it was.
        if (!s_texts.CheckResult(packet)) return;
        var id = packet.GetUInt16();
        // Filters the rows already shown instead of requesting a new list. If the learned skill
        // was the last one, the card is hidden too.
        Show(_skills.Models.Where(data => data.Id != id));
    }
}
