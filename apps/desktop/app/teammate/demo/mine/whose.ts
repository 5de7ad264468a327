// Whom words such as "dad" stand for in the demo.
import type { MineHost, WhoseKnown } from '#shared/teammate/records/mine.ts';
import { MY_NAME } from '../world/cast.ts';

/**
 * Names must match one of these exactly; with any other, `whose` returns null and remembers
 * nothing.
 */
const KNOWN_PEOPLE: readonly string[] = ['Henrik Lindqvist', 'Jonas Weber', MY_NAME];

export interface WhoseSaid {
  /** Of the role that the text names, once somebody has told. */
  known(text: string): WhoseKnown | null;
  verbs: Required<Pick<MineHost, 'whose' | 'whoseForget'>>;
}

export function whoseSaid(): WhoseSaid {
  const people = new Map<string, string>();
  return {
    known(text) {
      const role = roleIn(text);
      const name = role && people.get(role);
      return name ? { role: role!, name } : null;
    },
    verbs: {
      async whose(text, name) {
        const role = roleIn(text);
        if (!role || !KNOWN_PEOPLE.includes(name)) return null;
        // One person holds one role at a time. Whoever was told as father and is then told as
        // husband is no longer known as father.
        for (const [other, one] of people) if (one === name) people.delete(other);
        people.set(role, name);
        return { role, name };
      },
      async whoseForget(role) {
        people.delete(role);
      },
    },
  };
}

function roleIn(text: string): string | null {
  // The first match wins, and whole words count: "dad's passport" names the father, "granddad"
  // doesn't. For 'self' the text must be "my passport" and nothing more.
  if (/\b(?:dad|father)\b/i.test(text)) return 'father';
  if (/\bhusband\b/i.test(text)) return 'husband';
  return /^\s*my passport\s*$/i.test(text) ? 'self' : null;
}
