/*
 * Tests the realm's web server and the loop that accepts its connections over real sockets on the
 * local machine. The first test sends raw request heads and reads the answers until the connection
 * ends, the second drives Server.AcceptAll with a handler that fails once and then closes the
 * listener.
 */
using System.Net;
using System.Net.Sockets;
using System.Text;
using Talveria.Realm;

namespace Talveria.Tests.Realm;

public class WebTests
{
    [Fact]
    public async Task The_web_server_refuses_long_headers_and_records_only_requests_of_its_own_process()
    {
        using var realm = new PracticeRealm();
        realm.Start();
        Assert.StartsWith("HTTP/1.1 200", await Ask("GET /api/cs HTTP/1.1\r\nHost: here\r\n\r\n"));
        Assert.Equal("", await Ask($"GET /api/cs?{new string('a', 20_000)} HTTP/1.1\r\n\r\n"));
        Assert.Empty(realm.Web.Requests);

        async Task<string> Ask(string head)
        {
            // Reading ends when the server closes the connection. An IOException counts as an
            // empty answer, so a refusal looks the same whether the connection is closed or reset.
            using var client = new TcpClient("127.0.0.1", realm.Web.Port);
            try
            {
                await client.GetStream().WriteAsync(Encoding.ASCII.GetBytes(head));
                return await new StreamReader(client.GetStream()).ReadToEndAsync();
            }
            catch (IOException) { return ""; }
        }
    }

    [Fact]
    public async Task Connections_are_accepted_after_a_failed_one_and_until_the_listener_is_closed()
    {
        // Port 0 lets the system choose a free port, which is read from LocalEndpoint below.
        using var listener = Server.Open(0);
        var accepted = 0;
        var accepting = Server.AcceptAll(listener, socket =>
        {
            socket.Dispose();
            // Windows fails like this if the client has already closed its connection.
            if (++accepted == 1) throw new SocketException((int)SocketError.NotConnected);
            listener.Dispose();
        });
        for (var i = 0; i < 2; i++) using (new TcpClient("127.0.0.1", ((IPEndPoint)listener.LocalEndpoint).Port)) { }
        // The time limit turns a loop that does not end into a failed test.
        await accepting.WaitAsync(TimeSpan.FromSeconds(20));
        Assert.Equal(2, accepted);
    }
}
