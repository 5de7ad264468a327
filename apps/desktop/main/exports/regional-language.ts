/** Office programs want a country with the language: "en-US" for "en", also where there is none to be read. */
export function regionalLanguage(lang: string): string {
  try {
    const { language, region } = new Intl.Locale(lang.replaceAll('_', '-')).maximize();
    return region ? `${language}-${region}` : language;
  } catch {
    return 'en-US';
  }
}
