// The passwords of people who came by themselves. The sample people take any.
import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto';
import { PEOPLE, type Person } from './people.ts';

export const PASSWORD_MIN = 8;

/**
 * What is kept of it: a salt, and what they make together. Keyboards write letters with accents as one sign or as two: both are the
 * same password.
 */
export function hashOf(password: string, salt = randomBytes(16).toString('hex')): string {
  return hashAsTyped(password.normalize('NFC'), salt);
}

function hashAsTyped(password: string, salt: string): string {
  return `${salt}:${scryptSync(password, salt, 32).toString('hex')}`;
}

export function isSample({ id }: Person): boolean {
  return PEOPLE.some((sample) => sample.id === id);
}

export function passwordFits(person: Person, given: unknown): boolean {
  if (typeof given !== 'string' || !given) return false;
  if (!person.password) return isSample(person);
  const kept = Buffer.from(person.password);
  const [salt = ''] = person.password.split(':');
  const fits = (hash: string): boolean => timingSafeEqual(Buffer.from(hash), kept);
  // Those of earlier were kept as they were typed.
  return fits(hashOf(given, salt)) || (given !== given.normalize('NFC') && fits(hashAsTyped(given, salt)));
}
