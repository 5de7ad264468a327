// What one computer of a person tells another about standing rules, before it is sealed. A grant counts where its folder is;
// whoever has asked for it learns what came of it by an answer. What keeps files back counts on all of them.
import { isId, isRev } from '../patterns.ts';
import { recordIn } from '../sealed/exact-record.ts';
import { padTo } from '../sealed/padding.ts';
import type { EngineRule, NewEngineRule, NewGrant } from './engine-records.ts';

const RULE_NOTE_PLAIN_BYTES = 12_288;

export type GrantNoteSays =
  /** "stop" is for the rule that this grant has made. */
  | { kind: 'grant' | 'stop'; grant: NewGrant }
  /** To the note with that number. */
  | { kind: 'answer'; to: number; isOn: boolean }
  /** It was turned on or off where it lives. */
  | { kind: 'state'; grant: NewGrant; isOn: boolean };

/** A rule that keeps files back. Its folders are named as all computers of the person know them. */
export type KeptRule = Omit<NewEngineRule, 'families' | 'dailyCap'> & Pick<EngineRule, 'enabled' | 'createdAt'>;

export type KeepNoteSays =
  /** The `seq` of such a note is the time of this word about the rule. Null: it keeps nothing back any more. */
  | { kind: 'kept'; id: string; rule: KeptRule | null }
  /** Files that others have sent to the person, by the beginnings of their digests: no rule hands them on. */
  | { kind: 'came'; files: readonly unknown[] }
  /** Its sender hears from now on, and is to be told of everything. */
  | { kind: 'hears' };

interface NoteHead {
  v: 1;
  from: string;
  /** Rises with each note of its sender: an older one that comes again changes nothing. */
  seq: number;
}

export type GrantNote = GrantNoteSays & NoteHead;
export type KeepNote = KeepNoteSays & NoteHead;
export type RuleNote = GrantNote | KeepNote;

export function isKeepNote(note: RuleNote): note is KeepNote {
  return note.kind === 'kept' || note.kind === 'came' || note.kind === 'hears';
}

/** All have one size. Fails when it doesn't fit. */
export function ruleNotePlaintext(note: RuleNote): Uint8Array<ArrayBuffer> {
  return padTo(note, RULE_NOTE_PLAIN_BYTES, 'teammate-rule');
}

/** What is in its grant or rule hasn't been looked at. */
export function parseRuleNote(bytes: Uint8Array | null): RuleNote | null {
  const { v, from, seq, kind, grant, to, isOn, id, rule, files } = recordIn(bytes, RULE_NOTE_PLAIN_BYTES) ?? {};
  if (v !== 1 || !isId(from) || !isRev(seq)) return null;
  const about = { v, from, seq } as const;
  if (kind === 'grant' || kind === 'stop') return { ...about, kind, grant: Object(grant) as NewGrant };
  if (kind === 'hears') return { ...about, kind };
  if (kind === 'came') return { ...about, kind, files: Array.isArray(files) ? files : [] };
  if (kind === 'kept')
    return isId(id) && rule !== undefined ? { ...about, kind, id, rule: rule as KeptRule | null } : null;
  if (typeof isOn !== 'boolean') return null;
  if (kind === 'state') return { ...about, kind, grant: Object(grant) as NewGrant, isOn };
  return kind === 'answer' && isRev(to) ? { ...about, kind, to, isOn } : null;
}
