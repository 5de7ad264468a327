// What is typed in the chat outlives a reload: the words of each conversation's draft lie in the tab's own storage. They are
// written a moment after the last key, and at once when the page is left.
import { changeDraft, draftOf, drafts } from './drafts.ts';

const KEPT_KEY = 'lx_chat_words';
const WAIT_MS = 300;

/** By their conversations. No other window has this storage, so it is read once. */
let kept: Map<string, string> | undefined;
/** Under what the words of a conversation are kept that hasn't begun: each workspace has one. */
let newConversationIn = '';
let seen = drafts.get();
let timer: ReturnType<typeof setTimeout> | undefined;

/** Keeps words from now on, also those that are there already, until the function is called that this answers. */
export function installKeptWords(): () => void {
  const end = new AbortController();
  const stop = drafts.subscribe(noteChanges);
  window.addEventListener('pagehide', writeNow, { signal: end.signal });
  document.addEventListener('visibilitychange', () => document.hidden && writeNow(), { signal: end.signal });
  noteChanges();
  return () => {
    stop();
    end.abort();
    writeNow();
  };
}

/** Puts the words back into the drafts of a workspace that is entered. `newKey` is the key of its new conversation. */
export function recallWords(workspaceId: string, newKey: string): void {
  noteChanges();
  newConversationIn = `in ${workspaceId}`;
  for (const [place, text] of [...keptWords()]) {
    const key = place === newConversationIn ? newKey : place;
    if (!key.startsWith('in ') && !draftOf(key).text) changeDraft(key, { text });
  }
}

/** Somebody has signed out. */
export function forgetWords(): void {
  seen = drafts.get();
  kept = new Map();
  write();
}

function noteChanges(): void {
  const before = seen;
  seen = drafts.get();
  if (seen === before) return;
  for (const key of new Set([...before.keys(), ...seen.keys()])) {
    const text = seen.get(key)?.text ?? '';
    if (text === (before.get(key)?.text ?? '')) continue;
    const place = key.startsWith('new:') ? newConversationIn : key;
    if (text.trim()) keptWords().set(place, text);
    else keptWords().delete(place);
    timer ??= setTimeout(writeNow, WAIT_MS);
  }
}

function keptWords(): Map<string, string> {
  kept ??= readKept();
  return kept;
}

function readKept(): Map<string, string> {
  try {
    return new Map(Object.entries(JSON.parse(sessionStorage.getItem(KEPT_KEY) ?? '{}')));
  } catch {
    return new Map();
  }
}

/** Nothing is written where nothing has changed. */
function writeNow(): void {
  if (timer !== undefined) write();
}

function write(): void {
  clearTimeout(timer);
  timer = undefined;
  const words = keptWords();
  try {
    if (words.size > 0) sessionStorage.setItem(KEPT_KEY, JSON.stringify(Object.fromEntries(words)));
    else sessionStorage.removeItem(KEPT_KEY);
  } catch {
    // The field still has them.
  }
}
