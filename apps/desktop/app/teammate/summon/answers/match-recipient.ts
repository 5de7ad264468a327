import { foldName } from '#shared/asks/results/send-to.ts';
import type { Recipient } from '../people/recipients.ts';

const AROUND = /^(?:the|my|our)\s+|\s+(?:team|nhom)$/g;

/** Who is meant by a typed name. Nobody, where it could be several: a file would go to the wrong one. */
export function matchRecipient(typed: string, list: readonly Recipient[]): Recipient | null {
  const wanted = foldName(typed).replace(AROUND, '').trim();
  if (!wanted) return null;
  const whole = list.filter(({ name }) => foldName(name) === wanted);
  if (whole.length > 0) return onlyOne(whole);
  const isOneWord = !wanted.includes(' ');
  const begun = list.filter(({ kind, name }) => {
    if (kind !== 'person') return false;
    return isOneWord ? foldName(name).split(' ')[0] === wanted : foldName(name).startsWith(`${wanted} `);
  });
  return onlyOne(begun);
}

function onlyOne<Item>(items: readonly Item[]): Item | null {
  return items.length === 1 ? items[0]! : null;
}
