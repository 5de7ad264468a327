// Whom a typed name means. Anybody can call themselves Ben: where several bear the name, only the person decides, now or
// the last time.

import type { ShareContact } from '#shared/shell/summon-bridge.ts';
import { fold } from '#shared/text/fold.ts';

export interface Teammate {
  userId: string;
  name: string;
  avatarUrl: string | null;
  /** The workspace to send in. */
  ws: string;
}

export type ResolvedRecipient =
  { kind: 'teammate'; person: Teammate } | { kind: 'contact'; contact: ShareContact };

export type RecipientMatch =
  | { kind: 'one'; who: ResolvedRecipient; remembered: boolean }
  | { kind: 'many'; options: ResolvedRecipient[] }
  /** They could be searched, once the person allows it. */
  | { kind: 'ask-contacts' }
  /** With the state of the access to contacts. */
  | { kind: 'none'; contacts: string };

export interface RecipientSources {
  teammates: readonly Teammate[];
  /** The id that this folded name has meant the last time. */
  remembered(name: string): string | undefined;
  contacts?: { status(): Promise<string>; find(name: string): Promise<ShareContact[]> };
  /** The person has said no to searching them. */
  contactsDeclined?: boolean;
}

const MOST_CONTACTS = 5;

export async function resolveRecipient(typed: string, sources: RecipientSources): Promise<RecipientMatch> {
  const name = typed.trim();
  const { contacts } = sources;
  const teammates = sources.teammates
    .filter((person) => nameMatches(name, person.name))
    .map((person): ResolvedRecipient => ({ kind: 'teammate', person }));
  const status = contacts ? await contacts.status().catch(() => 'unavailable') : 'unavailable';
  const found = contacts && status === 'granted' ? await contacts.find(name).catch(() => []) : [];
  const known = found
    .filter((contact) => nameMatches(name, contact.name))
    .slice(0, MOST_CONTACTS)
    .map((contact): ResolvedRecipient => ({ kind: 'contact', contact }));
  const options = [...teammates, ...known];
  const id = sources.remembered(foldedName(name));
  const before = id === undefined ? undefined : options.find((one) => recipientId(one) === id);
  if (before) return { kind: 'one', who: before, remembered: true };
  if (options.length === 1) return { kind: 'one', who: options[0]!, remembered: false };
  if (options.length > 1) return { kind: 'many', options };
  const canAsk = status === 'not-asked' && !sources.contactsDeclined;
  return canAsk ? { kind: 'ask-contacts' } : { kind: 'none', contacts: status };
}

export function recipientId(who: ResolvedRecipient): string {
  return who.kind === 'teammate' ? `p:${who.person.userId}` : `c:${who.contact.id}`;
}

export function recipientName(who: ResolvedRecipient): string {
  return who.kind === 'teammate' ? who.person.name : who.contact.name;
}

export function foldedName(name: string): string {
  return fold(name.normalize('NFC')).replace(/\s+/g, ' ').trim();
}

/** Whole words of the name that follow each other. */
export function nameMatches(typed: string, name: string): boolean {
  const wanted = foldedName(typed);
  return wanted !== '' && ` ${foldedName(name)} `.includes(` ${wanted} `);
}
