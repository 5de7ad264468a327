// The people of the development service: a few samples, and everybody who came by themselves.
import { randomBytes } from 'node:crypto';
import type { AccountFields, OwnAccount } from '#shared/service/account.ts';
import { takeOff } from '#shared/values/take-off.ts';
import { readKept, writeKept } from '../workspaces/kept-record.ts';

export interface Person extends Partial<Omit<AccountFields, 'displayName'>> {
  /** Also a part of the names in the trash: no "-". */
  id: string;
  displayName: string;
  /** Guests have none. */
  email: string | null;
  isGuest?: boolean;
  /** False until they have typed the code that was sent to their address. */
  emailVerified?: boolean;
  /** The staff have given their confirmed account another address: the password is their own all the same. */
  hasNewAddress?: boolean;
  /** Their name was only guessed, and nobody has looked at it yet. */
  nameToConfirm?: boolean;
  /** When they let AI providers have their words. */
  aiAllowedAt?: string | null;
  createdAt?: string;
  /** When the guest that they were took an account. */
  signedUpAt?: string;
  /** What is new in the program and was shown to them. */
  seenAnnouncements?: string[];
  isAmbassador?: boolean;
  /** As `hashOf` keeps it. Whoever signs in by codes has none. */
  password?: string;
  /** The one that they sign in with, in its international form. */
  phoneNumber?: string;
  /** Who of the staff has taken the account out of service, and why. */
  suspended?: { reason: string; by: string; at: string };
}

/** The sample account comes first; the others are its colleagues. */
export const PEOPLE: readonly Person[] = [
  { id: 'ada', displayName: 'Ada Lindqvist', email: 'ada@lumivex.test' },
  { id: 'ben', displayName: 'Ben Okafor', email: 'ben@lumivex.test', phoneNumber: '+447700900102' },
  { id: 'chiara', displayName: 'Chiara Rossi', email: 'chiara@lumivex.test', phoneNumber: '+447700900103' },
  {
    id: 'dana',
    displayName: 'Dana Novak',
    email: 'dana@lumivex.test',
    nameToConfirm: true,
    phoneNumber: '+447700900104',
  },
  { id: 'emil', displayName: 'Emil Haas', email: 'emil@lumivex.test' },
];

/** The sample people who run the service. Whoever keeps a record of them from earlier keeps no role in it. */
const STAFF: Readonly<Record<string, Pick<OwnAccount, 'isAdmin' | 'isSupport'>>> = {
  ada: { isAdmin: true, isSupport: true },
  emil: { isSupport: true },
};

/** Of whoever was there before it was kept. */
const LONG_AGO = '2026-01-05T09:00:00.000Z';

export class People {
  readonly #path: string;
  readonly #people: Person[];
  readonly #byId: Map<string, Person>;
  readonly #onConfirmed = new Set<(person: Person) => void>();
  readonly #onClaimed = new Set<(person: Person) => void>();
  readonly #onRemoved = new Set<(person: Person) => void>();

  /** They are kept at this path with all that they have changed, so that they outlive the service's restart. */
  constructor(path: string) {
    this.#path = path;
    const kept = new Map((readKept<Person[]>(path) ?? []).map((person) => [person.id, person]));
    for (const sample of PEOPLE) if (!kept.has(sample.id)) kept.set(sample.id, { ...sample });
    const isSample = ({ id }: Person) => PEOPLE.some((sample) => sample.id === id);
    this.#people = [
      ...PEOPLE.map(({ id }) => kept.get(id)!),
      ...[...kept.values()].filter((one) => !isSample(one)),
    ];
    this.#byId = new Map(this.#people.map((person) => [person.id, person]));
  }

  get all(): readonly Person[] {
    return this.#people;
  }

  find(field: 'id' | 'email' | 'phoneNumber', value: unknown): Person | null {
    if (typeof value !== 'string') return null;
    // Each request asks who somebody is, and each list who they all are.
    if (field === 'id') return this.#byId.get(value) ?? null;
    return this.all.find((person) => person[field] === value) ?? null;
  }

  /** One of the samples, whom anybody may be here. All others come in by their own codes and passwords. */
  sample(id: unknown): Person | null {
    return PEOPLE.some((sample) => sample.id === id) ? this.find('id', id) : null;
  }

  /** The one whose address this is. Whoever has only typed it, and confirmed nothing, may be anybody. */
  confirmed(email: unknown): Person | null {
    const person = this.find('email', String(email).trim().toLowerCase());
    return person && addressOf(person) ? person : null;
  }

  /** Hears of everybody who has just shown that an address is theirs. */
  onConfirmed(hear: (person: Person) => void): void {
    this.#onConfirmed.add(hear);
  }

  /** Hears of everybody who has taken over an account that others may have made or used: what lets these in has to go. */
  onClaimed(hear: (person: Person) => void): void {
    this.#onClaimed.add(hear);
  }

  /** Hears of everybody who has deleted their account. */
  onRemoved(hear: (person: Person) => void): void {
    this.#onRemoved.add(hear);
  }

  addGuest(): Person {
    // Whoever had the same would be somebody else, with all that is theirs.
    const id = `guest${randomBytes(16).toString('hex')}`;
    const createdAt = new Date().toISOString();
    const guest: Person = { id, displayName: 'Guest', email: null, isGuest: true, createdAt };
    this.#people.push(guest);
    this.#byId.set(id, guest);
    this.#keep();
    return guest;
  }

  change(person: Person, changes: Partial<Person>): void {
    const before = addressOf(person);
    if (person.isGuest && changes.isGuest === false) person.signedUpAt = new Date().toISOString();
    Object.assign(person, changes);
    this.#keep();
    if (addressOf(person) && addressOf(person) !== before) {
      for (const hear of this.#onConfirmed) hear(person);
    }
  }

  /** Without the number, nobody comes in by phone any more. */
  claim(person: Person): void {
    delete person.phoneNumber;
    this.#keep();
    for (const hear of this.#onClaimed) hear(person);
  }

  /** A sample comes back with the next start. */
  remove(person: Person): void {
    if (!takeOff(this.#people, person)) return;
    this.#byId.delete(person.id);
    this.#keep();
    for (const hear of this.#onRemoved) hear(person);
  }

  #keep(): void {
    writeKept(this.#path, this.#people, { mode: 0o600 });
  }
}

/** Their address in lower case, if they have shown that it is theirs. */
export function addressOf({ email, emailVerified }: Person): string | null {
  return emailVerified === false ? null : (email?.toLowerCase() ?? null);
}

/** A person as others see them. */
export function accountOf({ id, displayName, email, isGuest = false, emailVerified = true, locale }: Person) {
  return { id, displayName, email, avatarUrl: null, isGuest, emailVerified, locale: locale ?? null };
}

/** Which role they have among the service's staff. */
export function staffRolesOf({ id }: Person): Pick<OwnAccount, 'isAdmin' | 'isSupport'> {
  return Object.hasOwn(STAFF, id) ? STAFF[id]! : {};
}

/** A person as they see themselves, as "/auth/me" answers. */
export function profileOf(person: Person): OwnAccount {
  const { firstName = null, lastName = null, phone = null, aboutMe = null } = person;
  const { countryCode = null, textSize = null } = person;
  const own = { firstName, lastName, phone, aboutMe, countryCode, textSize };
  return {
    ...accountOf(person),
    ...own,
    ...(person.nameToConfirm && { nameToConfirm: true }),
    hasPassword: person.password !== undefined || PEOPLE.some(({ id }) => id === person.id),
    createdAt: person.createdAt ?? LONG_AGO,
    seenAnnouncements: person.seenAnnouncements ?? [],
    ...(person.isAmbassador && { isAmbassador: true }),
    ...staffRolesOf(person),
  };
}
