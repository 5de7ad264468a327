// What the service knows of a person's account, and what they may change of it.

export type TextSize = 'small' | 'medium' | 'large';

export interface AccountFields {
  displayName: string;
  firstName: string | null;
  lastName: string | null;
  /** As it was typed. */
  phone: string | null;
  aboutMe: string | null;
  /** Two letters; null or empty when the person hasn't said. */
  countryCode: string | null;
  locale: string | null;
  textSize: TextSize | null;
}

/** Of GET `/auth/me`. */
export interface AccountProfile extends AccountFields {
  email: string | null;
  hasPassword?: boolean;
  /** The name was only guessed: whoever shows it to others asks first. */
  nameToConfirm?: boolean;
  /** The country follows from a contract, say, and can't be chosen. */
  countryLocked?: boolean;
}

/** For PATCH `/account/profile`: what is missing stays. `confirmName` says that the person has looked at their name. */
export type ProfileChanges = Partial<AccountFields> & { confirmName?: boolean };

export interface ProfileSaved extends AccountProfile {
  /** A new name gives the person's own workspace a new address. */
  workspaceSlugRenames: { oldSlug: string; newSlug: string }[];
}

/** Of GET `/workspaces/slug-available`. */
export interface AddressAvailability {
  available: boolean;
  /** A name close to the wanted one whose address is free. */
  freeName?: string;
}
