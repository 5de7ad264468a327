// What a person has changed in their profile and not saved yet.
import type { AccountProfile, ProfileChanges, TextSize } from '#shared/service/account.ts';

export interface ProfileEdits {
  displayName: string;
  firstName: string;
  lastName: string;
  phone: string;
  aboutMe: string;
  /** Empty: not set. */
  country: string;
}

const TEXTS = ['displayName', 'firstName', 'lastName', 'phone', 'aboutMe'] as const;

export function editsOf(profile: Partial<AccountProfile>): ProfileEdits {
  const { displayName, firstName, lastName, phone, aboutMe, countryCode } = profile;
  return {
    displayName: displayName ?? '',
    firstName: firstName ?? '',
    lastName: lastName ?? '',
    phone: phone ?? '',
    aboutMe: aboutMe ?? '',
    country: countryCode ?? '',
  };
}

/** `now`: the language and the size of texts that hold in the app. */
export function profileChanges(
  edits: ProfileEdits,
  profile: Partial<AccountProfile>,
  now: { locale: string; textSize: TextSize },
): ProfileChanges {
  const changes = editChanges(edits, profile);
  if (now.locale !== (profile.locale || 'en')) changes.locale = now.locale;
  if (now.textSize !== (profile.textSize || 'medium')) changes.textSize = now.textSize;
  return changes;
}

/** Spaces around a text are no change. */
function editChanges(edits: ProfileEdits, profile: Partial<AccountProfile>): ProfileChanges {
  const changes: ProfileChanges = {};
  for (const field of TEXTS) {
    const text = edits[field].trim();
    if (text !== (profile[field] ?? '')) changes[field] = text;
  }
  if (edits.country !== (profile.countryCode ?? '')) changes.countryCode = edits.country;
  return changes;
}

export function isProfileDirty(edits: ProfileEdits, profile: Partial<AccountProfile> | null): boolean {
  return profile !== null && Object.keys(editChanges(edits, profile)).length > 0;
}
