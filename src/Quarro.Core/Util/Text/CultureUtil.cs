using System.Globalization;

namespace Quarro.Core.Util;

public static class CultureUtil
{
    /// <summary>Returns the culture of a language code such as "en-US". Throws if the machine does not support it.</summary>
    public static CultureInfo GetCultureInfo(string languageCode) => CultureInfo.GetCultureInfo(languageCode, predefinedOnly: true);
}
