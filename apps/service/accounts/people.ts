// The people of the development service: a few samples, and everybody who came by themselves.
import { randomBytes } from 'node:crypto';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';

export interface Person {
  /** Also a part of the names in the trash: no "-". */
  id: string;
  displayName: string;
  /** Guests have none. */
  email: string | null;
  isGuest?: boolean;
  /** False until they have typed the code that was sent to their address. */
  emailVerified?: boolean;
}

/** The sample account comes first; the others are its colleagues. */
export const PEOPLE: readonly Person[] = [
  { id: 'ada', displayName: 'Ada Lindqvist', email: 'ada@lumivex.test' },
  { id: 'ben', displayName: 'Ben Okafor', email: 'ben@lumivex.test' },
  { id: 'chiara', displayName: 'Chiara Rossi', email: 'chiara@lumivex.test' },
];

export class People {
  readonly #path: string;
  readonly #newcomers: Person[];

  /** Newcomers are kept at this path, so that they outlive the service's restart. */
  constructor(path: string) {
    this.#path = path;
    this.#newcomers = keptPeople(path);
  }

  get all(): readonly Person[] {
    return [...PEOPLE, ...this.#newcomers];
  }

  find(field: 'id' | 'email', value: unknown): Person | null {
    return typeof value === 'string' ? (this.all.find((person) => person[field] === value) ?? null) : null;
  }

  addGuest(): Person {
    const id = `guest${randomBytes(4).toString('hex')}`;
    const guest: Person = { id, displayName: 'Guest', email: null, isGuest: true };
    this.#newcomers.push(guest);
    this.#keep();
    return guest;
  }

  change(person: Person, changes: Partial<Person>): void {
    Object.assign(person, changes);
    this.#keep();
  }

  #keep(): void {
    mkdirSync(dirname(this.#path), { recursive: true });
    writeFileSync(this.#path, JSON.stringify(this.#newcomers, null, 2), { mode: 0o600 });
  }
}

/** A person as "/auth/me" answers. */
export function accountOf({ id, displayName, email, isGuest = false, emailVerified = true }: Person) {
  return { id, displayName, email, avatarUrl: null, isGuest, emailVerified, locale: null };
}

function keptPeople(path: string): Person[] {
  try {
    return JSON.parse(readFileSync(path, 'utf8'));
  } catch {
    return [];
  }
}
