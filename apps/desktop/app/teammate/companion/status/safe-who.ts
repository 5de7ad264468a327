// A first name for a place with little room, out of a name that its owner has typed.

/** Control characters, and those that nobody sees but that turn the text around them. */
const UNSEEN = /[\u0000-\u001f\u007f-\u009f\u200b-\u200f\u202a-\u202e\u2066-\u2069]/g;
const NAME = /^[\p{L}\p{M}](?:[\p{L}\p{M}'’-]*[\p{L}\p{M}])?$/u;
const LONGEST = 24;
const SHOWN = 16;

/** Null for what reads like no name. */
export function safeWho(name: unknown): string | null {
  if (typeof name !== 'string') return null;
  const [first = ''] = name.normalize('NFC').replace(UNSEEN, '').trim().split(/\s/);
  if (first.length > LONGEST || !NAME.test(first)) return null;
  return [...first].slice(0, SHOWN).join('');
}
