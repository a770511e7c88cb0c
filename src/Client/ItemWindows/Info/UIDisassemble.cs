/*
 * Previews what the disassembly of an item may yield and carries it out once the player confirms.
 * Preview stores the item, clears the dialog and asks the server; the answer reaches
 * HandleItemDisassemble, which passes the rate and materials to ShowYield, and this enables the
 * button. Accept then asks the player and sends the same packet code with the other mode. Both
 * answers arrive at the same handler, which tells them apart by the mode and compares their slot
 * with _previewedItem. Layout must have run before Preview, because it creates the controls.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.ItemWindows;

/// <summary>Disassembles an item, after a preview of the materials that it may yield.</summary>
public sealed class UIDisassemble(UIWindow window) : Panel
{
    /// <summary>The modes of a request and its answer.</summary>
    const byte PREVIEW = 0, DISASSEMBLE = 1;
    const byte DONE = 0;

    /// <summary>
    /// Holds the texts for failures. DONE has no entry, since success is handled by mode. For code
    /// 8, the text is made from a further number in the packet.
    /// </summary>
    static readonly ResultTexts s_texts = new()
    {
        { 1, T(1421, "This item cannot be disassembled.") },
        { 2, Phrase.WhileTrading },
        { 3, Phrase.ItemLocked },
        { 4, Phrase.NoSuchItem },
        { 5, Phrase.NotHere },
        { 6, T(1422, "There is no room in your bag for the materials.") },
        { 7, Phrase.PileTooSmall },
        { 8, static packet => UserManager.DescribeLock(packet.GetInt64()) },
    };

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Disassemble"), static window => new UIDisassemble(window)) { Kind = WindowKind.Dialog };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        // The string is the name of the button's field in UIItemInfo, so both must be renamed
        // together.
        UIItemInfo.ShowCarried(driver, 2).Click("_disassemble");
        return driver.Locate<UIDisassemble>();
    }

    /// <summary>A material that the item may yield.</summary>
    sealed record Material(Item Item, int Minimum, int Maximum);

    ItemRow _subject = null!;
    Rows<Material> _materials = null!;
    Label _materialName = null!, _information = null!;
    ChanceBar _successRate = null!;
    Button _acceptButton = null!;
    Spinner _spinner = null!;
    /// <summary>
    /// Null until the first preview. It stays set when the dialog closes, and the next preview
    /// replaces it.
    /// </summary>
    StorageItem? _previewedItem;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            _subject = new ItemRow(line: T("It is lost for good.")),
            new SectionHead(T("You get"), _materialName = new Label { Look = Look.Quiet, Lines = 1, ShrinksToFit = true, MaxWidth = 186 }),
            new Stack
            {
                MinHeight = 60,
                Children =
                [
                    _materials = new Rows<Material>(MakeSlot) { Columns = 5, Gap = Theme.Gap },
                    _spinner = new Spinner { Place = Place.On(Corner.Centre), Visible = false },
                ],
            },
            _successRate = new ChanceBar(),
            _information = new Label { Look = Look.Quiet, Lines = 1 },
            Footer.ForDialog(window, _acceptButton = new Button(T("Disassemble")) { Kind = ButtonKind.Danger, Clicked = Accept }),
        ],
    };

    /// <summary>
    /// A fixed amount is shown as one number: 3 and 3 give "3", while 1 and 3 give "1 ~ 3".
    /// </summary>
    UIItemSlot MakeSlot(Material material) => new(material.Item)
    {
        Count = material.Minimum == material.Maximum ? $"{material.Minimum}" : $"{material.Minimum} ~ {material.Maximum}",
        OnLeftClick = ShowName,
    };

    /// <summary>Shows the name of a clicked material. The slot is not highlighted, because there is nothing to select.</summary>
    void ShowName(UIItemSlot slot) => _materialName.Text = slot.GetItemName();

    protected override void OnCreate() => On(PacketCode.ITEM_DISASSEMBLE, HandleItemDisassemble);

    public void Preview(StorageItem held)
    {
        _previewedItem = held;
        _subject.Show(held.Item!);
        _materials.Fill([]);
        _materialName.Text = "";
        // A space reserves the height of the line until its text arrives.
        _information.Text = " ";
        _successRate.Alpha = 0;
        // ShowYield enables the button again, so it stays disabled if the server refuses the
        // preview.
        _acceptButton.Interactable = false;
        Send(OutPacket.Create(PacketCode.ITEM_DISASSEMBLE).AddSlot(held).AddUInt8(PREVIEW));
    }

    void Accept()
    {
        // Kept in a local, so that the question and the request concern the same item even if
        // another is previewed meanwhile.
        var held = _previewedItem!;
        var question = QuestionAbout(T(1420, "Do you really want to disassemble this item?"), Item.GetItemNameWithColor(held.Item!));
        Confirm(question, Disassemble, isDanger: true, acceptText: T("Disassemble"), findIssue: () => CheckNotMoved(held));

        void Disassemble()
        {
            // The item may have left its slot since the question was opened. Then nothing is sent
            // and the dialog closes.
            if (!held.IsCurrent()) window.Hide();
            else if (held.CreateRequest(PacketCode.ITEM_DISASSEMBLE) is { } request) Send(request.AddUInt8(DISASSEMBLE));
        }
    }

    void Send(OutPacket packet) => Request.Send(_spinner, isWaiting => _spinner.Visible = isWaiting, packet);

    void HandleItemDisassemble(InPacket packet)
    {
        // The fields must be read in the order of the packet: slot, mode, result, and then
        // whatever belongs to that mode.
        var named = packet.GetSlot();
        var mode = packet.GetUInt8();
        var isPreviewed = named.IsAt(_previewedItem);
        // A late answer about an earlier item must not fill the dialog of the current one.
        if (mode == PREVIEW && !isPreviewed) return;
        // This comes before the result is examined, so that a refusal frees the slot too.
        if (mode == DISASSEMBLE) UserManager.ReleaseSlot(named.StorageId, named.SlotId);
        switch (s_texts.Show(packet))
        {
            case DONE when mode == PREVIEW:
                var rate = packet.GetUInt8();
                // Named arguments are evaluated as written, so their order here is the order of
                // reading: item, minimum, maximum.
                ShowYield(rate, packet.ReadToEnd(static p => new Material(p.GetItem(), Minimum: p.GetInt32(), Maximum: p.GetInt32())));
                break;
            case DONE when mode == DISASSEMBLE:
                // If the dialog has moved on to another item, it stays open, but the sound is
                // still played.
                if (isPreviewed) window.Hide();
                var isSaved = packet.GetBool();
                AudioManager.PlayClip(isSaved ? "MixSuccess" : "MixFail02");
                break;
        }
    }

    void ShowYield(byte rate, IEnumerable<Material> materials)
    {
        _successRate.Show(rate);
        _information.Caption = T(1424, "{0} times in 100 the materials are saved.", rate);
        _successRate.Alpha = 1;
        _acceptButton.Interactable = true;
        _materials.Fill(materials);
        // The first material is named without a click. If there are none, the name stays empty, as
        // Preview left it.
        if (_materials.Node.All<UIItemSlot>().FirstOrDefault() is { } first) ShowName(first);
    }
}
