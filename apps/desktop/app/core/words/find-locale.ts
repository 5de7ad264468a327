// Which language the person has here. The start page finds it out by itself, while the app's code is on its way: these functions use
// nothing but what they are given.

type IsKnown = (code: string | null | undefined) => boolean;

/** The locale to start with: the address, the last choice on this device, the browser's language, English. */
export function findLocale(
  isKnown: IsKnown,
  localeOf: (tag: string | null | undefined) => string,
  stored: (isKnown: IsKnown) => string | undefined,
): string {
  const asked = new URLSearchParams(location.search).get('lang');
  const own = localeOf(navigator.languages?.[0] ?? navigator.language);
  return [asked?.toLowerCase(), localeOf(asked), stored(isKnown), own].find(isKnown) ?? 'en';
}

/** The last choice on this device. It is asked for with each text outside screens, and reading cookies takes a browser long. */
export function storedLocale(isKnown: IsKnown): string | undefined {
  try {
    const kept = localStorage.getItem('veskarune_locale');
    if (kept && isKnown(kept)) return kept;
    const cookies = document.cookie.split(/; */);
    const cookie = cookies
      .find((one) => one.startsWith('veskarune_locale='))
      ?.slice('veskarune_locale='.length);
    // Documents share the site with the app, and can write the first one for it. The second one they can't.
    const isChosen = cookies.includes(`__Host-veskarune_locale=${cookie}`);
    return cookie && isChosen && isKnown(cookie) ? cookie : undefined;
  } catch {
    return undefined;
  }
}
