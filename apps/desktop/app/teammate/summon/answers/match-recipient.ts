import { calledLast, foldName } from '#shared/asks/results/send-to.ts';
import type { Recipient } from '../people/recipients.ts';

type Named = Pick<Recipient, 'kind' | 'name'>;

const AROUND = /^(?:the|my|our)\s+|\s+(?:team|nhom)$/g;

/** Who is meant by a typed name. Nobody, where it could be several: a file would go to the wrong one. */
export function matchRecipient<Row extends Named>(typed: string, list: readonly Row[]): Row | null {
  const meant = namesakes(typed, list);
  return meant.length === 1 ? meant[0]! : null;
}

/** All those who could be: by their whole name, else by its beginning, or the name that they go by. */
export function namesakes<Row extends Named>(typed: string, list: readonly Row[]): Row[] {
  const wanted = foldName(typed).replace(AROUND, '').trim();
  if (!wanted) return [];
  const whole = list.filter(({ name }) => foldName(name) === wanted);
  if (whole.length > 0) return whole;
  const people = list.filter(({ kind }) => kind === 'person');
  if (wanted.includes(' ')) return people.filter(({ name }) => foldName(name).startsWith(`${wanted} `));
  const first = people.filter(({ name }) => foldName(name).split(' ')[0] === wanted);
  return first.length > 0
    ? first
    : people.filter(({ name }) => calledLast(foldName(name).split(' ')) === wanted);
}

/** What Enter takes after a few letters: the first that fits, but never one of several who bear the typed name. */
export function byFewLetters<Row extends Named>(typed: string, fitting: readonly Row[]): Row | null {
  if (!typed.trim()) return null;
  const first = namesakes(typed, fitting).length > 1 ? null : (fitting[0] ?? null);
  return matchRecipient(typed, fitting) ?? first;
}
