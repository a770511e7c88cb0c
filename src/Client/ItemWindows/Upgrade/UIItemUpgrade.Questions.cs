/*
 * Turns a click on the upgrade button into a request to the server, with up to two confirmations
 * before it. HandleClickUpgrade builds the request and picks the texts, and Send reserves the
 * slot, asks the question and then calls itself without one to send. _questionedItem holds the
 * slot during the question and _sentItem from sending until ShowWaiting(false), so one of them has
 * to be cleared wherever a slot is freed.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using static Talveria.Client.ItemWindows.UIItemUpgradeTab;

namespace Talveria.Client.ItemWindows;

// The upgrade button, its confirmations and the request. The request is built at the click, because the window may show another item when
// the player confirms.
partial class UIItemUpgrade
{
    const byte LAST_WINGS_LEVEL = 15;

    static readonly Caption
        s_question = T(1348, "Question"),
        s_removes = T(1428, "The item loses all that this upgrade has given it. Do you want to go on?"),
        s_givesByChance = T("Chance decides which option the item gets. Do you want to go on?"),
        s_replacesByChance = T(1957, "Chance decides what the item gets, and it may replace what it has. Do you want to go on?");

    bool RemovesHarmony => Tab == HARMONY && _harmonyRemoveToggle.Value;

    /// <summary>Whether the server offers to remove the item's additional option instead of raising it.</summary>
    bool RemovesOption => Tab == OPTION && _offer?.Preview is { Option: 0 };

    /// <summary>
    /// A selected socket decides first: without a sphere the button empties it, with one it fills
    /// it.
    /// </summary>
    Caption ButtonCaption
    {
        get
        {
            if (_selectedSocket is not null) return _selectedSeedSphere is null ? T(571, "Take the sphere out") : T(559, "Set the sphere");
            return RemovesHarmony || RemovesOption ? T("Remove") : s_upgrade;
        }
    }

    /// <summary>
    /// An offer with a success rate of 0 keeps the button disabled, as does a request in progress
    /// or a busy slot.
    /// </summary>
    bool IsReady() => IsIdle && IsUpgradeAvailable && _offer is { Preview: not null, SuccessRate: > 0 };

    void HandleClickUpgrade()
    {
        if (_held is not { Item: { } item } held || _offer is not { Preview: { } preview } offer) return;
        // Must come before BeginRequest: a failed check clears the selected socket, which the
        // request reads.
        if (Tab == SEED && !VerifySphere()) return;
        var request = BeginRequest(RemovesHarmony ? PacketCode.HARMONY_ENHANCED_REMOVE : _kind!.Upgrade);
        if (Tab == LEVEL) request.AddBool(_luckToggle.Value).AddBool(_assemblyToggle.Value);
        if (Tab == HARMONY_BONUS) request.AddBool(_harmonyBonusHighToggle.Value);

        // The first arm has to stay first. Removing harmony also happens on the HARMONY tab, whose
        // own arm would ask about chance instead.
        var question = Tab switch
        {
            _ when RemovesHarmony || RemovesOption => Question(s_removes),
            HARMONY or MYSTERIOUS_STONE or QUALITY_ATTRIBUTES =>
                Question(ItemDetails.Losses(item, preview).Count > 0 ? s_replacesByChance : s_givesByChance),
            WINGS_ELEMENTAL when item is { WingsElementalOptions.Count: > 0, WingsElementalLevel: >= LAST_WINGS_LEVEL } =>
                Question(T(1946, "These wings have reached their highest level. With the next element they begin anew. Do you want to go on?")),
            MASTERY when ItemDetails.Losses(item, preview) is [_, ..] losses =>
                Warning(T("The item will lose this mastery bonus:<br>{0}", string.Join("<br>", losses).SetColor(Theme.Bad))),
            UPGRADE when offer.HasWarning => Warning(T(2768, "If the reforging fails, the item can lose its levels or be destroyed.")),
            _ => null,
        };
        // These warnings come before the question, while the slot is still free. They close when the player changes the tab.
        var agreement = Tab switch
        {
            LEVEL when offer.HasWarning && !_assemblyToggle.Value =>
                Warning(T("If this upgrade fails, the item can lose levels or be destroyed. A Talisman of Assembly would keep it safe.")) with
                {
                    Source = _levelWindow.Node,
                },
            HARMONY when item.HarmonyId != 0 => Warning(DescribeHarmony(item)) with { Source = _harmonyWindow.Node },
            _ => null,
        };
        // No slot is reserved until Send runs, so declining this warning leaves nothing to undo.
        if (agreement is null) Send(held, request, question);
        else Confirm(agreement with { OnAccept = () => Send(held, request, question) });
    }

    PopUpData Question(Caption text) => new()
    {
        TypePopUp = PopUpType.FULL, Title = s_question, Content = text, Accept = ButtonCaption, Source = Node, FindIssue = () => _bench.Error,
    };

    PopUpData Warning(Caption text) => Question(text) with { TypePopUp = PopUpType.CHECKBOX, Title = T(539, "Warning"), IsDanger = true };

    static Caption DescribeHarmony(Item item)
    {
        var row = DatabaseManager.GetItemHarmony(item.HarmonyType, item.HarmonyId);
        var option = row is null ? "" : ItemDescription.HarmonyText(row, item.HarmonyLevel);
        return T(1963, "The item will lose this harmony option:<br><color=#{0}>{1}</color>", ItemColorType.GetColorString(ItemColorType.LEVEL), option);
    }

    /// <summary>
    /// Sends a request, after the player has accepted the question, if there is one. The slot is busy from the question until the
    /// server's answer.
    /// </summary>
    void Send(StorageItem held, OutPacket request, PopUpData? question = null)
    {
        // The player may think about a question for any length of time, so that reservation has no
        // timeout. The request itself gets the usual one.
        var patience = question is null ? Request.TIMEOUT : StorageManager.NO_TIMEOUT;
        // Reserve comes last, so that a refused call does not leave the slot busy.
        if (_sentItem is not null || !NetworkManager.IsConnected || !held.Reserve(patience)) return;
        if (question is null)
        {
            _sentItem = held;
            // Kept for ShowResult, which passes the old item on with the upgraded one.
            _before = held.Item;
            Request.Send(this, ShowWaiting, request);
            return;
        }
        _questionedItem = held;
        Confirm(question with
        {
            OnCancel = EndQuestion,
            OnAccept = () =>
            {
                // Frees the slot first, because the second Send reserves it again, this time with
                // the request's timeout.
                EndQuestion();
                Send(held, request);
            },
        });
    }

    /// <summary>
    /// Also runs when an item is released, where there may be no open question.
    /// </summary>
    void EndQuestion()
    {
        WithdrawQuestion();
        StorageManager.SetBusy(_questionedItem, false);
        _questionedItem = null;
    }

    /// <summary>Frees the slot after an answer, a lost connection or a timeout.</summary>
    protected override void ShowWaiting(bool isWaiting)
    {
        base.ShowWaiting(isWaiting);
        if (isWaiting) return;
        var sent = _sentItem;
        // IsIdle needs _sentItem to be null, so it is cleared before the bench refreshes. The
        // window may have been closed meanwhile, which leaves no item to refresh for.
        _sentItem = null;
        StorageManager.SetBusy(sent, false);
        if (_held is not null) _bench.Refresh();
    }
}
