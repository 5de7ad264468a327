// What one computer of a person tells another about a rule that lives there, before it is sealed. A grant counts where its folder
// is; whoever has asked for it learns what came of it by an answer.
import { isId, isRev } from '../patterns.ts';
import { recordIn } from '../sealed/exact-record.ts';
import { padTo } from '../sealed/padding.ts';
import type { NewGrant } from './engine-records.ts';

const RULE_NOTE_PLAIN_BYTES = 12_288;

export type RuleNoteSays =
  /** "stop" is for the rule that this grant has made. */
  | { kind: 'grant' | 'stop'; grant: NewGrant }
  /** To the note with that number. */
  | { kind: 'answer'; to: number; isOn: boolean }
  /** It was turned on or off where it lives. */
  | { kind: 'state'; grant: NewGrant; isOn: boolean };

export type RuleNote = RuleNoteSays & {
  v: 1;
  from: string;
  /** Rises with each note of its sender: an older one that comes again changes nothing. */
  seq: number;
};

/** All have one size. Fails when it doesn't fit. */
export function ruleNotePlaintext(note: RuleNote): Uint8Array<ArrayBuffer> {
  return padTo(note, RULE_NOTE_PLAIN_BYTES, 'teammate-rule');
}

/** What is in its grant hasn't been looked at. */
export function parseRuleNote(bytes: Uint8Array | null): RuleNote | null {
  const { v, from, seq, kind, grant, to, isOn } = recordIn(bytes, RULE_NOTE_PLAIN_BYTES) ?? {};
  if (v !== 1 || !isId(from) || !isRev(seq)) return null;
  const about = { v, from, seq } as const;
  if (kind === 'grant' || kind === 'stop') return { ...about, kind, grant: Object(grant) as NewGrant };
  if (typeof isOn !== 'boolean') return null;
  if (kind === 'state') return { ...about, kind, grant: Object(grant) as NewGrant, isOn };
  return kind === 'answer' && isRev(to) ? { ...about, kind, to, isOn } : null;
}
