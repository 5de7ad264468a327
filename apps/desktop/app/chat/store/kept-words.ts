// What is typed in the chat outlives a reload, and so do the files that came along: each conversation's draft lies in the tab's own
// storage. It is written a moment after the last key, and at once when the page is left.
import { translateStandalone as t } from '../../core/words/translate.ts';
import { type ChatDraft, changeDraft, draftOf, drafts, EMPTY_DRAFT, type HeldAttachment } from './drafts.ts';

const KEPT_KEY = 'lx_chat_words';
const WAIT_MS = 300;

/** The words alone, where there are no files. */
type KeptDraft = string | Pick<ChatDraft, 'text' | 'attachments'>;

/** By their conversations. No other window has this storage, so it is read once. */
let kept: Map<string, KeptDraft> | undefined;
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
  for (const [place, draft] of [...keptWords()]) {
    const key = place === newConversationIn ? newKey : place;
    const { text, attachments } = draftOf(key);
    if (key.startsWith('in ') || text || attachments.length > 0) continue;
    if (typeof draft === 'string') changeDraft(key, { text: draft });
    else changeDraft(key, { text: draft.text, attachments: draft.attachments.map(recalled) });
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
    const { text, attachments } = seen.get(key) ?? EMPTY_DRAFT;
    const last = before.get(key) ?? EMPTY_DRAFT;
    if (text === last.text && attachments === last.attachments) continue;
    const place = key.startsWith('new:') ? newConversationIn : key;
    if (attachments.length > 0) keptWords().set(place, { text, attachments });
    else if (text.trim()) keptWords().set(place, text);
    else keptWords().delete(place);
    timer ??= setTimeout(writeNow, WAIT_MS);
  }
}

/** The file itself is gone with the window: what had not arrived by then has to be attached again. */
function recalled(held: HeldAttachment): HeldAttachment {
  const { file: _, ...known } = held;
  if (held.state === 'ready') return known;
  return { ...known, state: 'failed', problem: held.problem ?? t('chat.attach.cutOff') };
}

function keptWords(): Map<string, KeptDraft> {
  kept ??= readKept();
  return kept;
}

function readKept(): Map<string, KeptDraft> {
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
