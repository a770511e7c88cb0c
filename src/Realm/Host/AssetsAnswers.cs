namespace Talveria.Realm;

/// <summary>Tells the game which bundles there are, and where to fetch them.</summary>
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
            .AddWideList(Realm.Web.Bundles.All, bundle => packet.AddString(bundle.Id).AddUInt32(bundle.Size).AddString(bundle.Version));
        // This is no copy that an app store is testing.
        packet.AddBool(false);
        LoginAnswers.AddRules(packet);
        // There is no news to show, no choice of servers, none chosen, and no licence to accept.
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
