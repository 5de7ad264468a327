// The people of the development service. Every sign-in is as one of them.

export interface Person {
  /** Also a part of the names in the trash: no "-". */
  id: string;
  displayName: string;
  email: string;
}

/** The sample account comes first; the others are its colleagues. */
export const PEOPLE: readonly Person[] = [
  { id: 'ada', displayName: 'Ada Lindqvist', email: 'ada@lumivex.test' },
  { id: 'ben', displayName: 'Ben Okafor', email: 'ben@lumivex.test' },
  { id: 'chiara', displayName: 'Chiara Rossi', email: 'chiara@lumivex.test' },
];

export const SAMPLE_ACCOUNT = PEOPLE[0]!;

export function personWith(field: 'id' | 'email', value: unknown): Person | null {
  return PEOPLE.find((person) => person[field] === value) ?? null;
}

/** A person as "/auth/me" answers. */
export function accountOf({ id, displayName, email }: Person) {
  return { id, displayName, email, avatarUrl: null, isGuest: false, emailVerified: true, locale: 'en' };
}
