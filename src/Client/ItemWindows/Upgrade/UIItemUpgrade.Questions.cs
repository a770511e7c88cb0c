using Talveria.Client.Items;
using Talveria.Client.Ui;
using static Talveria.Client.ItemWindows.UIItemUpgradeTab;

namespace Talveria.Client.ItemWindows;

// From the click to the request. Item and packet are those of the click, whatever the bench shows when the player has answered.
partial class UIItemUpgrade
{
    const byte LAST_WINGS_LEVEL = 15;

    static readonly Caption
        s_question = T(1348, "Question"),
        s_removes = T(1428, "The item loses all that this upgrade has given it. Do you want to go on?"),
        s_byChance = T(1957, "Chance decides what the item gets, and it may replace what it has. Do you want to go on?");

    bool RemovesHarmony => Tab == HARMONY && _harmonyRemoveToggle.Value;

    /// <summary>What the button does, by name.</summary>
    Caption Deed => _selectedSocket is not null ? _selectedSeedSphere is null ? T(571, "Take the sphere out") : T(559, "Set the sphere")
        : RemovesHarmony || Tab == OPTION && _offer?.Preview is { Option: 0 } ? T("Remove")
        : s_upgrade;

    bool IsReady() => IsFree && IsUpgradeAvailable && _offer is { Preview: not null, SuccessRate: > 0 };

    void HandleClickUpgrade()
    {
        if (_held is not { Item: { } item } held || _offer is not { Preview: { } preview } offer) return;
        if (Tab == SEED && !VerifySphere()) return;
        var request = Begin(RemovesHarmony ? PacketCode.HARMONY_ENHANCED_REMOVE : _kind!.Upgrade);
        if (Tab == LEVEL) request.AddBool(_luckToggle.Value).AddBool(_assemblyToggle.Value);
        if (Tab == HARMONY_BONUS) request.AddBool(_harmonyBonusHighToggle.Value);

        var question = Tab switch
        {
            OPTION when preview.Option == 0 => Question(s_removes),
            HARMONY when RemovesHarmony => Question(s_removes),
            HARMONY or MYSTERIOUS_STONE or QUALITY_ATTRIBUTES => Question(StageLines.Losses(item, preview).Count > 0 ? s_byChance
                : T("Chance decides which option the item gets. Do you want to go on?")),
            WINGS_ELEMENTAL when item is { WingsElementalOptions.Count: > 0, WingsElementalLevel: >= LAST_WINGS_LEVEL } =>
                Question(T(1946, "These wings have reached their highest level. With the next element they begin anew. Do you want to go on?")),
            MASTERY when StageLines.Losses(item, preview) is [_, ..] losses =>
                Warning(T("The item will lose this mastery bonus:<br>{0}", string.Join("<br>", losses).SetColor(Theme.Bad))),
            UPGRADE when offer.HasWarning => Warning(T(2768, "If the reforging fails, the item can lose its levels or be destroyed.")),
            _ => null,
        };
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
        if (agreement is null) Send(held, request, question);
        else Confirm(agreement with { OnAccept = () => Send(held, request, question) });
    }

    PopUpData Question(Caption text) => new()
    {
        TypePopUp = PopUpType.FULL, Title = s_question, Content = text, Accept = Deed, Source = Node, Hindrance = () => _bench.Hindrance,
    };

    PopUpData Warning(Caption text) => Question(text) with { TypePopUp = PopUpType.CHECKBOX, Title = T(539, "Warning"), IsDanger = true };

    static Caption DescribeHarmony(Item item) => T(1963, "The item will lose this harmony option:<br><color=#{0}>{1}</color>",
        ItemColorType.GetColorString(ItemColorType.LEVEL),
        DatabaseManager.GetItemHarmony(item.HarmonyType, item.HarmonyId) is { } row ? ItemDescription.HarmonyText(row, item.HarmonyLevel) : "");

    /// <summary>The slot is busy while the player thinks about the question, and while the server does.</summary>
    void Send(StorageItem held, OutPacket request, PopUpData? question = null)
    {
        var patience = question is null ? Request.TIMEOUT : StorageManager.WITHOUT_END;
        if (_sent is not null || !NetworkManager.IsConnected || !held.Reserve(patience)) return;
        if (question is null)
        {
            _sent = held;
            _before = held.Item;
            Request.Send(this, ShowWaiting, request);
            return;
        }
        _questioned = held;
        Confirm(question with
        {
            OnCancel = EndQuestion,
            OnAccept = () =>
            {
                EndQuestion();
                Send(held, request);
            },
        });
    }

    void EndQuestion()
    {
        WithdrawQuestion();
        StorageManager.SetBusy(_questioned, false);
        _questioned = null;
    }

    /// <summary>However the wait ends, by the answer, the link or the time, the slot is free again.</summary>
    protected override void ShowWaiting(bool isWaiting)
    {
        base.ShowWaiting(isWaiting);
        if (isWaiting) return;
        var sent = _sent;
        _sent = null;
        StorageManager.SetBusy(sent, false);
        if (_held is not null) _bench.Refresh();
    }
}
