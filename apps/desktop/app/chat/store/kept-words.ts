// What is typed in the chat outlives a reload: the words of each conversation's draft lie in the tab's own storage.
import { changeDraft, draftOf, drafts } from './drafts.ts';

const KEPT_KEY = 'lx_chat_words';

/** Under what the words of a conversation are kept that hasn't begun: each workspace has one. */
let newConversationIn = '';
let seen = drafts.get();
drafts.subscribe(keepChanges);

/** Puts the words back into the drafts of a workspace that is entered. `newKey` is the key of its new conversation. */
export function recallWords(workspaceId: string, newKey: string): void {
  newConversationIn = `in ${workspaceId}`;
  for (const [place, text] of Object.entries(readKept())) {
    const key = place === newConversationIn ? newKey : place;
    if (!key.startsWith('in ') && !draftOf(key).text) changeDraft(key, { text });
  }
}

/** Somebody has signed out. */
export function forgetWords(): void {
  write({});
}

function keepChanges(): void {
  const before = seen;
  seen = drafts.get();
  for (const key of new Set([...before.keys(), ...seen.keys()])) {
    const text = seen.get(key)?.text ?? '';
    if (text === (before.get(key)?.text ?? '')) continue;
    const place = key.startsWith('new:') ? newConversationIn : key;
    const { [place]: _, ...others } = readKept();
    write(text.trim() ? { ...others, [place]: text } : others);
  }
}

function readKept(): Readonly<Record<string, string>> {
  try {
    return JSON.parse(sessionStorage.getItem(KEPT_KEY) ?? '{}');
  } catch {
    return {};
  }
}

function write(kept: Readonly<Record<string, string>>): void {
  try {
    if (Object.keys(kept).length > 0) sessionStorage.setItem(KEPT_KEY, JSON.stringify(kept));
    else sessionStorage.removeItem(KEPT_KEY);
  } catch {
    // The field still has them.
  }
}
