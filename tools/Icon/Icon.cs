#:project ../../src/Tallowmere/Tallowmere.csproj
#:property PublishAot=false

// Writes the icon file of the Windows program. Run it from the root of the repository after each change to GameIcon:
//   dotnet run tools/Icon/Icon.cs
using SkiaSharp;
using Tallowmere.UI.Pictures;

int[] sizes = [16, 24, 32, 48, 64, 256];
var pictures = Array.ConvertAll(sizes, static size =>
{
    using var surface = SKSurface.Create(new SKImageInfo(size, size));
    GameIcon.Sprite.PaintOn(surface.Canvas, new(0, 0, size, size));
    using var picture = surface.Snapshot();
    return picture.Encode(SKEncodedImageFormat.Png, 100).ToArray();
});

using var file = new BinaryWriter(File.Create("src/Tallowmere/Tallowmere.ico"));
foreach (var field in (short[])[0, 1, (short)sizes.Length]) file.Write(field);   // the header; 1 means icon, 2 would be a cursor
var position = 6 + 16 * sizes.Length;
for (var i = 0; i < sizes.Length; i++)
{
    for (var side = 0; side < 2; side++) file.Write((byte)sizes[i]);   // 256 is written as 0
    file.Write((short)0);
    file.Write((short)1);
    file.Write((short)32);   // bits for each pixel
    file.Write(pictures[i].Length);
    file.Write(position);
    position += pictures[i].Length;
}
foreach (var picture in pictures) file.Write(picture);
