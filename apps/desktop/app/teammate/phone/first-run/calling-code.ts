/** The number by which the person's country is dialled: that of their own number, or else of the phone's language. */
export async function myCallingCode(known: string | null, language: string): Promise<string> {
  if (known) return known;
  const { dialCodeOf } = await import('../../../accounts/phone/phone-numbers.ts');
  const region = regionOf(globalThis.navigator?.language) ?? regionOf(language) ?? '';
  return dialCodeOf(region)?.replace('+', '') ?? '1';
}

function regionOf(language: string | undefined): string | null {
  try {
    return language ? (new Intl.Locale(language).maximize().region ?? null) : null;
  } catch {
    return null;
  }
}
