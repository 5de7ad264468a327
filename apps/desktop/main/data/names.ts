// What datasets, keys and answers are called.
import { randomBytes, randomInt } from 'node:crypto';

export function newId(prefix: string): string {
  // Sixteen draws from 36 signs, by the cryptographic generator. LETTERS stands below, which works
  // since it is read only when this is called.
  return prefix + Array.from({ length: 16 }, () => LETTERS[randomInt(LETTERS.length)]).join('');
}

export function newKey(): string {
  return `lk_${randomBytes(16).toString('hex')}`;
}

export function datasetName(name: unknown): string {
  return String(name ?? '').slice(0, 200) || 'Responses';
}

const LETTERS = 'abcdefghijklmnopqrstuvwxyz0123456789';
