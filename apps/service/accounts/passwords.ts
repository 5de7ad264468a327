// The passwords of people who came by themselves. The sample people take any.
import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';
import { turns } from '../../desktop/main/local-api/turns.ts';
import { PEOPLE, type Person } from './people.ts';

export const PASSWORD_MIN = 8;
/** Longer ones are kept as they are: to compose thousands of accents on one letter takes minutes. */
const MOST_COMPOSED = 1000;

const scrambled = promisify<string, string, number, Buffer>(scrypt);
/** Each takes a moment of the computer's, and anybody may try many at once: files are read meanwhile. */
const inTurn = turns(2);

/**
 * What is kept of it: a salt, and what they make together. Keyboards write letters with accents as one sign or as two: both are the
 * same password.
 */
export function hashOf(password: string, salt = randomBytes(16).toString('hex')): Promise<string> {
  return hashAsTyped(composed(password), salt);
}

function composed(password: string): string {
  return password.length > MOST_COMPOSED ? password : password.normalize('NFC');
}

async function hashAsTyped(password: string, salt: string): Promise<string> {
  return `${salt}:${(await inTurn(() => scrambled(password, salt, 32))).toString('hex')}`;
}

export function isSample({ id }: Person): boolean {
  return PEOPLE.some((sample) => sample.id === id);
}

/** Of one account. Whoever forgets theirs has tried fewer. */
const MOST_TRIES = 10;
const TRIES_COUNT_MS = 15 * 60_000;
/** When wrong passwords were tried. */
const tries = new WeakMap<Person, number[]>();

/** Whether the password is right; null after too many wrong ones. To be asked wherever a stranger can hear the answer. */
export async function tryPassword(person: Person, given: unknown): Promise<boolean | null> {
  const recent = (tries.get(person) ?? []).filter((at) => at > Date.now() - TRIES_COUNT_MS);
  // Before anything is worked out, which would keep others waiting. Those that are still being looked at count, too.
  if (recent.length >= MOST_TRIES) return null;
  tries.set(person, [...recent, Date.now()]);
  const fits = await passwordFits(person, given);
  if (fits) tries.delete(person);
  return fits;
}

export async function passwordFits(person: Person, given: unknown): Promise<boolean> {
  if (typeof given !== 'string' || !given) return false;
  if (!person.password) return isSample(person);
  const kept = Buffer.from(person.password);
  const [salt = ''] = person.password.split(':');
  const fits = (hash: string): boolean => timingSafeEqual(Buffer.from(hash), kept);
  // Those of earlier were kept as they were typed.
  if (fits(await hashOf(given, salt))) return true;
  return given !== composed(given) && fits(await hashAsTyped(given, salt));
}
