/*
 * Turns an upgrade answer into a record, led by an array of fields instead of one fixed layout.
 * Read takes the fields off the packet in array order and copies the record with one more part
 * filled in at each step. Parts that are not read keep their defaults, so null Stars or MaxSockets
 * means that none were sent.
 */
using Talveria.Client.Items;

namespace Talveria.Client.ItemWindows;

/// <summary>The requirements and the result of the next upgrade, as sent by the server.</summary>
public sealed record UpgradeOffer
{
    /// <summary>The upgraded item. Null if the upgrade is unavailable.</summary>
    public Item? Preview { get; init; }
    public (int Count, int Lit)? Stars { get; init; }
    public int? MaxSockets { get; init; }
    public long Price { get; init; }
    public byte SuccessRate { get; init; }
    public int RewardPoints { get; init; }
    /// <summary>
    /// Filled by Reward, together with the points, or by Cap alone. If an array held both, the
    /// later one would win.
    /// </summary>
    public bool RewardPointsCap { get; init; }

    /// <summary>Whether a failure can harm the item.</summary>
    public bool HasWarning { get; init; }
    public IReadOnlyList<MixMaterials> Materials { get; init; } = [];

    public static UpgradeOffer Read(InPacket packet, UpgradeField[] fields)
    {
        var offer = new UpgradeOffer();
        foreach (var field in fields)
        {
            // This test consumes the flag. False ends the answer, so with [Available, Preview,
            // Rate] Preview stays null and the rate 0; true falls to the default arm, which
            // changes nothing.
            if (field == UpgradeField.Available && !packet.GetBool()) break;
            // Nothing separates the fields, so a read of the wrong width shifts all that follow.
            // Materials with an amount of 0 are read and then dropped, so the list can be shorter
            // than the count sent.
            offer = field switch
            {
                UpgradeField.Stars => offer with { Stars = (packet.GetUInt8(), packet.GetUInt8()) },
                UpgradeField.Preview => offer with { Preview = packet.GetItem() },
                UpgradeField.MaxSockets => offer with { MaxSockets = packet.GetInt32() },
                UpgradeField.Price => offer with { Price = packet.GetInt64() },
                UpgradeField.Rate => offer with { SuccessRate = packet.GetUInt8() },
                UpgradeField.Reward => offer with { RewardPoints = packet.GetInt32(), RewardPointsCap = packet.GetBool() },
                UpgradeField.Cap => offer with { RewardPointsCap = packet.GetBool() },
                UpgradeField.Warning => offer with { HasWarning = packet.GetBool() },
                UpgradeField.Materials => offer with
                {
                    Materials = packet.List(packet.GetUInt8(), MixMaterials.Read).FindAll(static one => one.Amount > 0),
                },
                _ => offer,
            };
        }
        return offer;
    }
}
