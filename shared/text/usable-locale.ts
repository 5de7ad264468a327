/**
 * The language of a page as the rules for letters need it: "en_US", as some pages write it, is "en-US". Without a usable one the rules hold
 * that are the same everywhere, not those of this computer.
 */
export function usableLocale(lang: string): string {
  try {
    return Intl.getCanonicalLocales(lang.replaceAll('_', '-'))[0] ?? 'und';
  } catch {
    return 'und';
  }
}
