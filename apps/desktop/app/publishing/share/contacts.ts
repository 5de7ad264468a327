// Whom the person may want to share with: people they have shared with before, at once, and whoever the service finds.

import { useEffect, useState } from 'react';
import type { Contact } from '#shared/service/sharing.ts';
import { fold } from '#shared/text/fold.ts';
import { searchedName } from '#shared/text/searched-name.ts';
import { ask } from '../../core/service/ask.ts';
import { RECENT_CONTACTS_KEY } from '../../core/session/kept-of-person.ts';

const MOST_RECENT = 12;
export const SEARCH_WAIT_MS = 200;

export function recentContacts(): Contact[] {
  try {
    const kept: unknown = JSON.parse(localStorage.getItem(RECENT_CONTACTS_KEY) ?? '[]');
    return Array.isArray(kept) ? kept.filter((one) => one && typeof one === 'object') : [];
  } catch {
    return [];
  }
}

export function keepContact(contact: Contact): void {
  const others = recentContacts().filter((one) => keyOf(one) !== keyOf(contact));
  try {
    localStorage.setItem(RECENT_CONTACTS_KEY, JSON.stringify([contact, ...others].slice(0, MOST_RECENT)));
  } catch {
    // Without room, they are typed again.
  }
}

export function matchContacts(contacts: readonly Contact[], typed: string): Contact[] {
  const query = searchedName(typed);
  return contacts.filter(({ email, displayName }) =>
    [email, displayName].some((text) => searchedName(text ?? '').includes(query)),
  );
}

/** Whether one of the person's names begins so. An address that is being typed is nobody's name, nor is an id that nobody sees. */
export function beginsName(typed: string, { email, displayName }: Contact): boolean {
  const letters = fold(typed.trim());
  if (!letters || letters.includes('@')) return false;
  return [displayName, email].some((name) => ` ${fold(name)}`.includes(` ${letters}`));
}

/** Everybody once, as they come first. Without an address and an id, there is nobody to share with. */
export function mergeContacts(...lists: readonly (readonly Contact[])[]): Contact[] {
  const taken = new Set<string>();
  return lists.flat().filter((contact) => {
    const key = keyOf(contact);
    if (!key || taken.has(key)) return false;
    taken.add(key);
    return true;
  });
}

/** Follows what is typed. The service is asked once the person pauses, and never for nothing. */
export function useSuggestions(typed: string, workspaceId: string | undefined): Contact[] {
  const [recent] = useState(recentContacts);
  const [found, setFound] = useState<{ for: string; contacts: Contact[] }>({ for: '', contacts: [] });
  const asks = Boolean(typed.trim() && workspaceId);
  useEffect(() => {
    if (!asks) return;
    let isWanted = true;
    const timer = setTimeout(async () => {
      const given = { query: { q: typed }, silent: true, noRetry: true };
      const asking = ask('GET /workspaces/:workspace/members/search', { workspace: workspaceId! }, given);
      const contacts = await asking.catch(() => []);
      if (isWanted) setFound({ for: typed, contacts: Array.isArray(contacts) ? contacts : [] });
    }, SEARCH_WAIT_MS);
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [asks, typed, workspaceId]);
  // What was found for the letters before stays, as far as it still fits, until the next answer.
  const fitting = found.for === typed ? found.contacts : matchContacts(found.contacts, typed);
  return mergeContacts(matchContacts(recent, typed), asks ? fitting : []);
}

function keyOf({ email, userId }: Contact): string {
  return (email || userId || '').toLowerCase();
}
