/*
 * Checks how start options are merged from a settings file and the command line, and which
 * arguments are refused. The tests pass a temporary folder as --data, and settings.txt is read
 * from there. xUnit creates an instance per test case, so a case gets its own folder, which
 * Dispose deletes.
 */
using Talveria.Client;
using Talveria.Client.Startup;

namespace Talveria.Tests.Client;

public sealed class OptionsTests : IDisposable
{
    readonly string _folder = Directory.CreateTempSubdirectory().FullName;

    public void Dispose() => Directory.Delete(_folder, true);

    [Fact]
    public void The_command_line_overrides_the_settings_file()
    {
        // Covers a comment, a key with a value, a bare key that acts as a switch, and an IPv6
        // address whose brackets are not part of the host.
        File.WriteAllText(Path.Combine(_folder, "settings.txt"), "# mine\nsize = 1920x1080\nfps\nconnect = [::1]:44405\n");

        var options = Options.Read(["--data", _folder, "--size=800x600"]);

        // Sources are merged option by option: the size comes from the command line, the other two
        // from the file.
        Assert.Equal((800, 600), options.Size);
        Assert.True(options.Fps);
        Assert.Equal(("::1", 44405), (options.Connect!.Host, options.Connect.Port));
    }

    [Fact]
    public void The_edition_is_part_of_the_metadata_for_launcher_and_login_page()
    {
        using var game = new TestGame();
        // Metadata gets no argument, so ApplyEdition has to run before it is constructed.
        Metadata MetadataFor(params string[] arguments)
        {
            Options.Read(["--data", _folder, .. arguments]).ApplyEdition();
            return new Metadata();
        }

        var usual = MetadataFor();
        Assert.Equal("Reach", usual.Tenant);
        Assert.Equal("talveria", usual.Scheme);
        Assert.Equal("com.talveria.reach", usual.PackageName);

        var isles = MetadataFor("--edition", "Isles", "--scheme", "isles", "--app-id", "org.isles");
        Assert.Equal("Isles", isles.Tenant);
        Assert.Equal("isles", isles.Scheme);
        Assert.Equal("org.isles", isles.PackageName);
    }

    [Theory]
    [InlineData("--scheme", "a b://")]
    [InlineData("--connect", "host")]
    [InlineData("--connect", "host:70000")]
    [InlineData("--launcher", "file:///etc/passwd")]
    [InlineData("--launcher", "http://launcher.example/api/cs")]
    [InlineData("--size", "0x0")]
    [InlineData("--frame-key", "12")]
    [InlineData("--data")]
    [InlineData("--colour", "red")]
    [InlineData("tour")]
    public void Invalid_options_throw(params string[] arguments) =>
        Assert.Throws<Options.InvalidOptionException>(() => Options.Read(["--data", _folder, .. arguments]));
}
