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
