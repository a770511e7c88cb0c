/*
 * Edits the post of the player's party: goal, member count, wanted classes and places, and the
 * terms for joining. Opening the window requests the contents, and HandleData fills the controls
 * from the answer. Posting checks the password's length, and WritePost then writes the choices in
 * the order that the server reads. The drop-downs know only positions, so _membersList and
 * _interestList hold the values behind them and must match their options.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Social;

/// <summary>Edits the post of the player's party. The server sends the contents each time the window opens.</summary>
public sealed class UIPartyFinderRecruit(UIWindow window) : Panel
{
    const byte NOT_LEADER = 1;

    static readonly ResultTexts s_postTexts = new()
    {
        { NOT_LEADER, FinderTexts.NotLeader },
        { 2, T(3115, "This post cannot be put up. Please check what it asks for.") },
    };

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Recruiting post"), static window => new UIPartyFinderRecruit(window)) { Size = WindowSize.Narrow };

    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("applicants").Open<UIPartyFinderRecruit>();

    DropDown _membersSelectField = null!, _interestSelectField = null!;
    UIPartyFinderRecruitFilter _classFilter = null!, _zoneFilter = null!;
    Remark _selectedZoneWarningText = null!;
    CheckBox _autoAcceptToggle = null!, _usePasswordToggle = null!;
    TextField _passwordInputField = null!;
    Button _postButton = null!;

    List<byte> _membersList = [];
    List<uint> _interestList = [];
    /// <summary>
    /// Sent by the server with the contents, and checked before posting.
    /// </summary>
    int _passwordInputMinLength;

    /// <summary>
    /// Whether the editor has received its contents since it opened. They are requested again when the party changes; then only the
    /// member counts are updated, so that the player's other choices stay.
    /// </summary>
    bool _isFilled;

    protected override Element Layout() => new Column
    {
        Gap = Theme.Gap,
        Children =
        [
            new SectionHead(T("The party")),
            Field(T("Goal"), _interestSelectField = new()),
            Field(T("Members"), _membersSelectField = new()),
            new Spacer(Theme.Gap),
            new SectionHead(T("Wanted")),
            Field(T("Classes"), _classFilter = new(T("Choose classes"), T("Any class")) { PictureOf = Portrait.OfClass }),
            Field(T("Places"), _zoneFilter = new(T("Choose places"), T("Anywhere"))),
            _selectedZoneWarningText = new Remark(Icon.Info) { Align = Align.End },
            new Spacer(Theme.Gap),
            new SectionHead(T("Who may join")),
            _autoAcceptToggle = new CheckBox(T("Take applicants without asking me")),
            _usePasswordToggle = new CheckBox(T("Only those who know the password")) { Changed = ShowPassword },
            _passwordInputField = new TextField { Placeholder = T("Password"), Changed = _ => _passwordInputField.Error = default },
            new Spacer(),
            Footer.ForDialog(window, _postButton = new Button(Icon.Horn, T("Post")) { Kind = ButtonKind.Primary, Clicked = HandleClickPost }),
        ],
    };

    static StatRow Field(Caption name, Element control)
    {
        control.Width = 216;
        return new(name, control);
    }

    protected override void OnCreate()
    {
        WhenOpened(window, () =>
        {
            // Reset before the request, so that the answer fills the whole editor and not just the
            // member counts.
            _isFilled = false;
            SendRequest(PacketCode.PARTY_FINDER_RECRUIT_DATA);
        });
        Listen(PartyManager.OnUpdateMembers, () => { if (window.IsOpen) RequestInBackground(() => SendRequest(PacketCode.PARTY_FINDER_RECRUIT_DATA)); });
        On(PacketCode.PARTY_FINDER_RECRUIT_DATA, HandleData);
        On(PacketCode.PARTY_FINDER_RECRUIT_UPDATE, packet =>
        {
            // By design, the editor closes even if the server refuses the post.
            window.Hide();
            if (s_postTexts.CheckResult(packet))
                PopUp.Show(FinderTexts.Title, T(3113, "Your post is up. A sign beside the map tells you when somebody answers."));
        });
    }

    /// <summary>
    /// Reads the fields strictly in the order of the packet. The choices of each control come
    /// first, then the current selection, so moving a read shifts all that follow.
    /// </summary>
    void HandleData(InPacket packet)
    {
        var result = packet.GetUInt8();
        // By design, the editor closes without a message.
        if (result == NOT_LEADER) window.Hide();
        if (result != 0) return;

        // Remembers the chosen count itself, because its position can change with the new list. If
        // 3 was chosen from 2, 3, 4 and the new list is 3, 4, the selection moves from position 1
        // to 0.
        var members = _membersList.ElementAtOrDefault(_membersSelectField.Selected);
        _membersList = packet.List(packet.GetUInt8(), static packet => packet.GetUInt8());
        _membersSelectField.Options = [.. _membersList.Select(static count => (Caption)$"{count}")];
        if (_isFilled)
        {
            // IndexOf gives -1 if the count is no longer offered, and Max turns that into the
            // first option.
            _membersSelectField.SetSilently(Math.Max(0, _membersList.IndexOf(members)));
            // The rest of the packet is left unread, as it would overwrite what the player has
            // chosen since opening.
            return;
        }
        _isFilled = true;
        var interests = packet.List(packet.GetUInt8(), static packet => (Id: packet.GetUInt32(), Name: packet.GetString()));
        _interestList = interests.ConvertAll(static interest => interest.Id);
        _interestSelectField.Options = [.. interests.Select(static interest => (Caption)interest.Name)];
        _classFilter.ReadChoices(packet, ReadClass);
        _zoneFilter.ReadChoices(packet, ReadZone);
        // The limit stands between the choices and the selected places in the packet. It is also
        // the number in the remark below the field.
        _zoneFilter.MaxCount = packet.GetUInt8();
        _selectedZoneWarningText.Text.Caption = T(3109, "You can name up to {0} places.", _zoneFilter.MaxCount);

        // A saved value that is not among the options selects the first one.
        _membersSelectField.SetSilently(Math.Max(0, _membersList.IndexOf(packet.GetUInt8())));
        _interestSelectField.SetSilently(Math.Max(0, _interestList.IndexOf(packet.GetUInt32())));
        _classFilter.ReadSelected(packet, ReadClass);
        _zoneFilter.ReadSelected(packet, ReadZone);
        _autoAcceptToggle.SetSilently(packet.GetBool());
        _usePasswordToggle.SetSilently(packet.GetBool());
        // The password is in the packet only if the flag before it is set. Reading it regardless
        // would take the bytes of the two length limits for text.
        var password = _usePasswordToggle.Value ? packet.GetString() : "";
        _passwordInputMinLength = packet.GetInt32();
        _passwordInputField.Limit = Math.Max(0, packet.GetInt32());
        _passwordInputField.Text = password;
        // The toggle was set silently, so its Changed handler has not run, and the field has to be
        // adjusted here.
        ShowPassword(_usePasswordToggle.Value);

        // Class keys are one byte and zone keys two. The filter holds both as int, and WritePost
        // narrows them to the same sizes, so no key loses digits.
        static int ReadClass(InPacket packet) => packet.GetUInt8();
        static int ReadZone(InPacket packet) => packet.GetUInt16();
    }

    /// <summary>
    /// Also clears the error, so that a complaint about the length does not stay on a field that is
    /// no longer used.
    /// </summary>
    void ShowPassword(bool isUsed)
    {
        _passwordInputField.Interactable = isUsed;
        _passwordInputField.Alpha = isUsed ? 1 : .5f;
        _passwordInputField.Error = default;
    }

    void HandleClickPost()
    {
        // A refusal by the server would close the editor, and the player's choices would be lost.
        if (_usePasswordToggle.Value && _passwordInputField.Text.Length < _passwordInputMinLength)
            _passwordInputField.Error = T("It needs at least {0} characters.", _passwordInputMinLength);
        else SendRequest(PacketCode.PARTY_FINDER_RECRUIT_UPDATE, WritePost);
    }

    /// <summary>
    /// Writes the choices in the order in which HandleData reads the selection, but without the
    /// length limits. If a list is empty, ElementAtOrDefault yields 0 for its value.
    /// </summary>
    void WritePost(OutPacket packet)
    {
        packet.AddUInt8(_membersList.ElementAtOrDefault(_membersSelectField.Selected));
        packet.AddUInt32(_interestList.ElementAtOrDefault(_interestSelectField.Selected));
        _classFilter.Write(packet, key => packet.AddUInt8((byte)key));
        _zoneFilter.Write(packet, key => packet.AddUInt16((ushort)key));
        packet.AddBool(_autoAcceptToggle.Value).AddBool(_usePasswordToggle.Value);
        // The string follows only if the flag before it is true, as in the packet that HandleData
        // reads.
        if (_usePasswordToggle.Value) packet.AddString(_passwordInputField.Text);
    }
}
