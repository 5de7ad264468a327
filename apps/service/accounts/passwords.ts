// The passwords of people who came by themselves. The sample people take any.
import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto';
import { PEOPLE, type Person } from './people.ts';

export const PASSWORD_MIN = 8;

/** What is kept of it: a salt, and what they make together. */
export function hashOf(password: string, salt = randomBytes(16).toString('hex')): string {
  return `${salt}:${scryptSync(password, salt, 32).toString('hex')}`;
}

export function isSample({ id }: Person): boolean {
  return PEOPLE.some((sample) => sample.id === id);
}

export function passwordFits(person: Person, given: unknown): boolean {
  if (typeof given !== 'string' || !given) return false;
  if (!person.password) return isSample(person);
  const [salt = ''] = person.password.split(':');
  return timingSafeEqual(Buffer.from(hashOf(given, salt)), Buffer.from(person.password));
}
