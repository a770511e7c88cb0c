namespace Talveria.Realm;

/// <summary>Sends the list of bundles and their download URL.</summary>
sealed class AssetsAnswers : Answers
{
    const byte READY = 0, UNKNOWN = 1;

    public AssetsAnswers(PracticeRealm realm) : base(realm)
    {
        OnCSS(PacketCodeCSS.UPDATE_BUNDLES, SendBundles);
        OnCSS(PacketCodeCSS.BUNDLE_DATA, SendBundle);
    }

    void SendBundles(Session player, InPacket _) => player.Send(PacketCodeCSS.UPDATE_BUNDLES, packet =>
    {
        packet.AddUInt8(READY).AddString(Realm.Web.BundleUrl)
            .AddListWithInt32Count(Realm.Web.Bundles.All, bundle => packet.AddString(bundle.Id).AddUInt32(bundle.Size).AddString(bundle.Version));
        // Not under review by an app store
        packet.AddBool(false);
        LoginAnswers.AddRules(packet);
        // No status text, no server selection, no selected server and no licence text
        packet.AddString("").AddBool(false).AddString("").AddString("");
    });

    void SendBundle(Session player, InPacket request)
    {
        var id = request.GetString();
        player.Send(PacketCodeCSS.BUNDLE_DATA, packet =>
        {
            if (Realm.Web.Bundles.Find(id) is { } bundle)
                packet.AddUInt8(READY).AddString(Realm.Web.BundleUrl).AddString(id).AddUInt32(bundle.Size).AddString(bundle.Version);
            else
                packet.AddUInt8(UNKNOWN).AddString("").AddString(id);
        });
    }
}
