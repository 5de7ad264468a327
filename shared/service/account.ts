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

/** Somebody as they see themselves. */
export interface OwnAccount extends AccountProfile {
  id: string;
  avatarUrl: string | null;
  isGuest: boolean;
  emailVerified: boolean;
  /** Confirms the address, together with the code that was sent there. */
  emailVerifyToken?: string;
  createdAt: string;
  /** What is new in the program and was shown to them, by its ids. */
  seenAnnouncements: string[];
  /** They show the program to others where they live. */
  isAmbassador?: true;
  /** They belong to the service's staff. */
  isAdmin?: true;
  isSupport?: true;
}

export function isAnnouncementId(id: string): boolean {
  return /^[\w.:-]{1,80}$/.test(id);
}

export interface ProfileRoutes {
  'GET /auth/me': { answer: OwnAccount };
  'POST /announcements/seen': { body: { id: string }; answer: unknown };
  'PATCH /account/profile': { body: ProfileChanges; answer: ProfileSaved };
  /** Refused while a workspace would be left without an owner. */
  'DELETE /account': { answer: unknown };
  /** The page of the person's own workspace begins with what they say of themselves. */
  'POST /workspaces/:workspace/profile/generate': { body: { bio: string }; answer: { started: boolean } };
}

/** Whether the person's words may go to AI providers. `surface` and `version` say which text they were shown. */
export interface AiSharingRoutes {
  'GET /ai/acknowledgments': {
    query: { surface: string };
    answer: { acknowledged: boolean; acceptedAt: string | null };
  };
  'POST /ai/acknowledgments': { body: { surface: string; version: number }; answer: unknown };
  'DELETE /ai/acknowledgments': { query: { surface: string }; answer: unknown };
}

/** What keeps a reader safe among pages that others have published. */
export interface ReaderSafety {
  blockedUserIds: string[];
  /** The reader is an adult. */
  matureConfirmed: boolean;
}

export interface SafetyRoutes {
  'GET /safety/me': { answer: ReaderSafety };
  'POST /safety/age-confirm': { answer: ReaderSafety };
  'POST /safety/block': { body: { userId: string }; answer: ReaderSafety };
}

/** Of GET `/workspaces/slug-available`. */
export interface AddressAvailability {
  available: boolean;
  /** A name close to the wanted one whose address is free. */
  freeName?: string;
}
