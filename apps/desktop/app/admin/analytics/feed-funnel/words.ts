// The words for where visitors come from, and with what.

export const DEVICES: Readonly<Record<string, string>> = {
  mobile: 'Phone',
  tablet: 'Tablet',
  desktop: 'Computer',
};

export const SOURCES: Readonly<Record<string, string>> = {
  ads: 'Ads',
  social: 'Social media',
  email: 'Mails',
  campaign: 'A campaign',
  search: 'Search',
  referral: 'Other sites',
  direct: 'The address itself',
};

let languages: Intl.DisplayNames | undefined;

/** In English. What names no language is given back as it is. */
export function languageName(code: string): string {
  languages ??= new Intl.DisplayNames('en', { type: 'language' });
  try {
    return languages.of(code) ?? code;
  } catch {
    return code;
  }
}
