// How people are named in running text.
import type { TeammatePerson } from '#shared/teammate/records/people.ts';
import type { Translate } from '../../../core/words/translate.ts';

/** The first word of a name; the whole name where it has none. */
export function firstOf(displayName: string): string {
  return displayName.trim().split(/\s+/)[0] || displayName;
}

/** A text that says whose a device is. */
export function owned(t: Translate, key: string, name: string): string {
  return t(key, { name, device: name });
}

export type TeamHead = { key: 'alone' } | { key: 'pair'; name: string } | { key: 'many'; count: number };

/** How many work together in a workspace, oneself among them. */
export function teamHead(people: readonly Pick<TeammatePerson, 'isMe' | 'displayName'>[]): TeamHead {
  const [first, ...more] = people.filter(({ isMe }) => !isMe);
  if (!first) return { key: 'alone' };
  return more.length
    ? { key: 'many', count: more.length + 2 }
    : { key: 'pair', name: firstOf(first.displayName) };
}
