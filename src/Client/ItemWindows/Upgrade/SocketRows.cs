using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>A socket for a seed sphere: missing, empty, or with what its sphere gives.</summary>
public sealed class UIItemUpgradeSocket : ItemRow
{
    public UIItemUpgradeSocket(int index, SocketOptionData? socket, Action<int> chosen)
    {
        (Name, Clicked, Interactable) = ($"socket{index}", () => chosen(index), socket is not null);
        if (socket is null) (Title.Caption, Slot.Sign, IsDim) = (T(592, "No socket {0}", index + 1), Icon.Lock, true);
        else if (socket.Id == Item.NO_OPTION) (Title.Caption, Slot.Sign, Line) = (T(593, "Socket {0} is empty", index + 1), Icon.Plus, T("Set a sphere"));
        else if (DatabaseManager.GetItemSocket(socket.Id) is { } row && socket.SeedItem is { } sphere)
        {
            Slot.Assign(sphere);
            Slot.Rarity = Theme.Near(ItemSocketType.GetColor(row.Type));
            Title.Caption = T(594, "Socket {0}: {2}, level {1}", index + 1, socket.Level + 1, ItemSocketType.GetName(row.Type));
            (Line, LineColor) = (ItemDescription.SocketText(row, socket.Level), Theme.Option);
        }
        else (Title.Caption, IsDim, Interactable) = (T(644, "Socket {0}: unknown seed", index + 1), true, false);
    }
}

/// <summary>A rank of an errtel: what it gives, or when it can be had.</summary>
public sealed class UIPentagramErrtelUpgrade : Entry
{
    public UIPentagramErrtelUpgrade(ErrtelRank rank, Action<ErrtelRank> chosen) : base(new Badge
    {
        Text = $"{rank.Index + 1}", Fill = rank.Option is null ? default : Theme.Amber, Edge = rank.Step is null ? Theme.LineHigh : Theme.Amber,
    })
    {
        (Name, Clicked, Interactable) = ($"rank{rank.Index}", () => chosen(rank), rank.Step is not null);
        var whenOpen = T(1481, "Rank {0} opens when rank {1} has level 7.", rank.Index + 1, rank.Index);
        if (rank.Option is not { } option)
        {
            Title.Caption = T("Rank {0}", rank.Index + 1);
            var isReady = rank.Step == ErrtelUpgradeData.RANK;
            Line = isReady ? T("Ready to be unlocked") : whenOpen;
            (LineIcon, LineColor, IsDim) = (isReady ? Icon.OpenLock : Icon.Lock, isReady ? Theme.Amber : Theme.Ash, !isReady);
        }
        else if (rank.Level <= ErrtelUpgradeData.MOST_LEVEL)
        {
            (Title.Caption, Line) = (ErrtelRank.Name(option.Rank, rank.Level), ErrtelRank.Describe(option, rank.Level));
            IsDim = rank.Step is null && rank.Level < ErrtelUpgradeData.MOST_LEVEL;
            Right = [IsDim ? new Label(whenOpen) { Look = Look.Quiet, Width = 195 } : new Pips(rank.Level, ErrtelUpgradeData.MOST_LEVEL)];
        }
    }
}
