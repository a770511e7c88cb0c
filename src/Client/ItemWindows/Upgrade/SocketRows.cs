/*
 * Builds the rows from which the player picks a socket or an errtel rank in the upgrade window. A
 * row takes its whole look from the data given to its constructor, so a changed item needs new
 * rows. A click hands the index or rank to the callback, and Interactable is off where there is
 * nothing to pick.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>The row of a seed sphere socket, with the bonus of its sphere if it has one.</summary>
public sealed class UIItemUpgradeSocket : ItemRow
{
    public UIItemUpgradeSocket(int index, SocketOptionData? socket, Action<int> chosen)
    {
        Name = $"socket{index}";
        Clicked = () => chosen(index);
        // An empty socket stays clickable, because a click on it starts the choice of a sphere.
        // Only a missing socket, or an unknown seed further down, is locked.
        Interactable = socket is not null;
        if (socket is null)
        {
            Title.Caption = T(592, "No socket {0}", index + 1);
            Slot.Sign = Icon.Lock;
            IsDim = true;
        }
        else if (socket.Id == Item.NO_OPTION)
        {
            Title.Caption = T(593, "Socket {0} is empty", index + 1);
            Slot.Sign = Icon.Plus;
            Line = T("Set a sphere");
        }
        else if (DatabaseManager.GetItemSocket(socket.Id) is { } row && socket.SeedItem is { } sphere)
        {
            Slot.Assign(sphere);
            Slot.Rarity = Theme.NearestColor(ItemSocketType.GetColor(row.Type));
            // Index and level count from 0 but are shown from 1: index 0 with level 2 reads
            // "Socket 1", "level 3".
            Title.Caption = T(594, "Socket {0}: {2}, level {1}", index + 1, socket.Level + 1, ItemSocketType.GetName(row.Type));
            Line = ItemDescription.SocketText(row, socket.Level);
            LineColor = Theme.Option;
        }
        else
        {
            Title.Caption = T(644, "Socket {0}: unknown seed", index + 1);
            IsDim = true;
            Interactable = false;
        }
    }
}

/// <summary>The row of an errtel's rank, with its bonus or the condition for unlocking it.</summary>
public sealed class UIPentagramErrtelUpgrade : ListEntry
{
    public UIPentagramErrtelUpgrade(ErrtelRank rank, Action<ErrtelRank> chosen) : base(new Badge
    {
        Text = $"{rank.Index + 1}",
        Fill = rank.Option is null ? default : Theme.Amber,
        Edge = rank.Step is null ? Theme.LineHigh : Theme.Amber,
    })
    {
        Name = $"rank{rank.Index}";
        Clicked = () => chosen(rank);
        Interactable = rank.Step is not null;
        var whenOpen = T(1481, "Rank {0} opens when rank {1} has level 7.", rank.Index + 1, rank.Index);
        if (rank.Option is not { } option)
        {
            Title.Caption = T("Rank {0}", rank.Index + 1);
            // Without an option the rank is still closed. A RANK step means that it can be
            // unlocked now; otherwise the row shows the condition.
            var isReady = rank.Step == ErrtelUpgradeData.RANK;
            Line = isReady ? T("Ready to be unlocked") : whenOpen;
            LineIcon = isReady ? Icon.OpenLock : Icon.Lock;
            LineColor = isReady ? Theme.Amber : Theme.Ash;
            IsDim = !isReady;
        }
        // A row with an invalid level stays empty.
        else if (rank.Level <= ErrtelUpgradeData.HIGHEST_LEVEL)
        {
            Title.Caption = ErrtelRank.Name(option.Rank, rank.Level);
            Line = ErrtelRank.Describe(option, rank.Level);
            // Below the highest level, a rank without a step shows the opening condition in place
            // of its pips. At the highest level no step is needed, so the row stays bright with
            // full pips.
            IsDim = rank.Step is null && rank.Level < ErrtelUpgradeData.HIGHEST_LEVEL;
            Right = [IsDim ? new Label(whenOpen) { Look = Look.Quiet, Width = 195 } : new Pips(rank.Level, ErrtelUpgradeData.HIGHEST_LEVEL)];
        }
    }
}
