// For whom each invitation was made, and its link: the service knows neither, so only this device can say it.
import { deviceStorage } from '../../../core/host/device-storage.ts';
import { INVITE_LINKS_KEY, INVITE_NAMES_KEY, INVITE_TEAMS_KEY } from '../../../core/session/kept-of-person.ts';
import { createStore } from '../../../core/store.ts';

/** Counts the changes, for whoever shows it. */
export const bookChanges = createStore(0);

type Store = Pick<Storage, 'getItem' | 'setItem'>;

/** An email address, or the name of somebody who was sent a text message. */
export const addressOf = (inviteId: string) => read(INVITE_NAMES_KEY)[inviteId] ?? null;
export const linkOf = (inviteId: string) => read(INVITE_LINKS_KEY)[inviteId] ?? null;

export const rememberAddress = (inviteId: string, who: string) => write(INVITE_NAMES_KEY, inviteId, who);
export function rememberLink(inviteId: string, url: string, teamId: string): void {
  write(INVITE_LINKS_KEY, inviteId, url);
  write(INVITE_TEAMS_KEY, inviteId, teamId);
}

/** All that were made on this device, and may still be open. */
export const notedInvites = () => Object.keys(read(INVITE_LINKS_KEY));

/** Those of all other teams, of which a list of this team's says nothing. */
export function invitesElsewhere(teamId: string): string[] {
  const teams = Object.entries(read(INVITE_TEAMS_KEY));
  return teams.filter(([, team]) => team !== teamId).map(([id]) => id);
}

/** Forgets all others. */
export function pruneAddresses(live: readonly string[], store: Store | null = deviceStorage()): void {
  for (const key of [INVITE_NAMES_KEY, INVITE_LINKS_KEY, INVITE_TEAMS_KEY]) {
    const entries = Object.entries(read(key, store));
    const kept = entries.filter(([id]) => live.includes(id));
    if (kept.length < entries.length) put(key, Object.fromEntries(kept), store);
  }
}

function read(key: string, store: Store | null = deviceStorage()): Partial<Record<string, string>> {
  try {
    const book: unknown = JSON.parse(store?.getItem(key) ?? '{}');
    const entries = Object.entries(Object(book) as object);
    return Object.fromEntries(entries.filter((one): one is [string, string] => typeof one[1] === 'string'));
  } catch {
    return {};
  }
}

function write(key: string, inviteId: string, text: string): void {
  put(key, { ...read(key), [inviteId]: text }, deviceStorage());
}

function put(key: string, book: object, store: Store | null): void {
  try {
    store?.setItem(key, JSON.stringify(book));
    bookChanges.update((count) => count + 1);
  } catch {
    // The invitation works without.
  }
}
