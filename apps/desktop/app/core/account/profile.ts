// Small words and questions about a person's profile.

import { byteSize, ROUND_SIZE } from '#shared/files/byte-size.ts';

export interface ProfileForm {
  displayName: string;
  firstName: string;
  lastName: string;
  phone: string;
  aboutMe: string;
  country: string | null;
  locale: string;
  textSize: string;
}

/**
 * A saved field may be absent or null where the form holds text, so comparisons need a fallback.
 */
type SavedProfile = { [Field in keyof ProfileForm]?: ProfileForm[Field] | null };

/**
 * Keys are in capitals because `authProviderName` raises its input before the lookup.
 */
const PROVIDERS: Record<string, string> = {
  EMAIL: 'Email',
  GOOGLE: 'Google',
  GITHUB: 'GitHub',
  FACEBOOK: 'Facebook',
  APPLE: 'Apple',
  MICROSOFT: 'Microsoft',
  ZALO: 'Zalo',
  LINKEDIN: 'LinkedIn',
};

/** Used storage: "12 MB", "5.0 MB", "2 KB". */
export function formatBytesUsed(bytes: number | null | undefined): string {
  // Null, zero, negative numbers and NaN all end as "0 KB" and never reach `byteSize`.
  return bytes && bytes > 0 ? byteSize(bytes, ROUND_SIZE) : '0 KB';
}

export function authProviderName(provider: string | null | undefined): string | null {
  if (!provider) return null;
  const name = provider.trim().toUpperCase();
  // An unlisted provider is still shown, with one capital: " okta" becomes "Okta".
  return Object.hasOwn(PROVIDERS, name) ? PROVIDERS[name]! : name.slice(0, 1) + name.slice(1).toLowerCase();
}

/** Has the person changed anything that isn't saved yet? Spaces around a text are no change. */
export function isProfileDirty(form: ProfileForm, saved: SavedProfile | null | undefined): boolean {
  // With nothing saved to compare against, the form counts as unchanged.
  if (!saved) return false;
  const texts = ['displayName', 'firstName', 'lastName', 'phone', 'aboutMe'] as const;
  // An empty saved locale or text size equals its default, so a form showing "en" and "medium"
  // isn't dirty for that.
  return (
    texts.some((field) => form[field].trim() !== (saved[field] ?? '')) ||
    form.country !== saved.country ||
    form.locale !== (saved.locale || 'en') ||
    form.textSize !== (saved.textSize || 'medium')
  );
}
