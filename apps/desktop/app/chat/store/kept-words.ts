// What is typed in the chat outlives a reload and the window, and so do the files that came along: each conversation's draft lies
// in the tab's own storage, and on the device in a record of this window, which the next one takes over when this one is closed.
// It is written a moment after the last key, and at once when the page is left. Which conversations ask for help with the program lies
// in the tab alone.
import { CHAT_WORDS_KEY as KEPT_KEY } from '../../core/session/kept-of-person.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import {
  type ChatDraft,
  changeDraft,
  draftOf,
  drafts,
  EMPTY_DRAFT,
  giveBack,
  type HeldAttachment,
  moveDraft,
} from './drafts.ts';

const RECORDS = `${KEPT_KEY}:`;
const OWN_RECORD = RECORDS + crypto.randomUUID();
const WAIT_MS = 300;
const HELP_KEY = 'lx_chat_help';

/** The words alone, where nothing else belongs to them. */
type KeptDraft =
  string | (Pick<ChatDraft, 'text' | 'attachments'> & Partial<Pick<ChatDraft, 'target' | 'replyTo'>>);

/** By their conversations. No other window has the tab's storage, so it is read once. */
let kept: Map<string, KeptDraft> | undefined;
/** Under what the words of a conversation are kept that hasn't begun: each workspace has one. */
let newConversationIn = '';
/** The same of all that were begun, by their keys: the person may be in another workspace by now. */
const newPlaces = new Map<string, string>();
let recallAgain = () => {};
let seen = drafts.get();
let timer: ReturnType<typeof setTimeout> | undefined;

/** Keeps words from now on, also those that are there already, until the function is called that this answers. */
export function installKeptWords(): () => void {
  const end = new AbortController();
  const stop = drafts.subscribe(noteChanges);
  window.addEventListener('pagehide', writeNow, { signal: end.signal });
  document.addEventListener('visibilitychange', () => document.hidden && writeNow(), { signal: end.signal });
  noteChanges();
  const release = holdRecord();
  return () => {
    stop();
    end.abort();
    writeNow();
    release();
  };
}

/** Puts the words back into the drafts of a workspace that is entered. `newKey` is the key of its new conversation. */
export function recallWords(workspaceId: string, newKey: string): void {
  noteChanges();
  recallAgain = () => recallWords(workspaceId, newKey);
  newConversationIn = `in ${workspaceId}`;
  // A file that is still on its way up goes on as it is.
  const left = uploadingIn(newConversationIn);
  if (left && !drafts.get().has(newKey)) moveDraft(left, newKey);
  for (const [place, draft] of [...keptWords()]) {
    const key = place === newConversationIn ? newKey : place;
    const { text, attachments } = draftOf(key);
    if (key.startsWith('in ') || text || attachments.length > 0) continue;
    if (typeof draft === 'string') changeDraft(key, { text: draft });
    else {
      const { target = null, replyTo = null } = draft;
      changeDraft(key, (now) => ({
        text: draft.text,
        attachments: draft.attachments.map(recalled),
        target: now.target ?? target,
        replyTo: now.replyTo ?? replyTo,
      }));
    }
  }
  for (const place of placesOfHelp()) {
    const key = place === newConversationIn ? newKey : place;
    if (!key.startsWith('in ')) changeDraft(key, { help: true });
  }
}

/** What came back from a workspace that the person has left: its new conversation has it when they return. */
export function keepWordsFor(
  workspaceId: string,
  { text, attachments }: Pick<ChatDraft, 'text' | 'attachments'>,
): void {
  noteChanges();
  const place = `in ${workspaceId}`;
  const left = uploadingIn(place);
  if (left) {
    giveBack(left, { text, replyTo: null, attachments }, null);
    return;
  }
  const before = keptWords().get(place) ?? '';
  const typed = typeof before === 'string' ? { text: before, attachments: [] } : before;
  keptWords().set(place, {
    ...typed,
    text: [text, typed.text].filter((words) => words.trim()).join('\n'),
    attachments: [...attachments, ...typed.attachments],
  });
  write();
}

/** The key of a new conversation there with a file that is still on its way up. */
function uploadingIn(place: string): string | undefined {
  for (const [key, { attachments }] of drafts.get()) {
    const isUploading = attachments.some(({ state }) => state === 'uploading' || state === 'waiting');
    if (isUploading && newPlaces.get(key) === place) return key;
  }
  return undefined;
}

/** Somebody has signed out. */
export function forgetWords(): void {
  seen = drafts.get();
  kept = new Map();
  newPlaces.clear();
  recallAgain = () => {};
  for (const place of placesOfHelp()) keepHelp(place, false);
  write();
  for (const record of records()) localStorage.removeItem(record);
}

/** As long as a window is open it holds the lock of its record, and nobody else takes that. */
function holdRecord(): () => void {
  const { promise, resolve } = Promise.withResolvers<void>();
  // Where the browser has no locks, the tab alone keeps the words.
  if ('locks' in navigator) {
    navigator.locks.request(OWN_RECORD, () => promise).catch(() => {});
    for (const record of records())
      navigator.locks
        .request(record, { ifAvailable: true }, (lock) => lock && takeOver(record))
        .catch(() => {});
  }
  return resolve;
}

/** Where this window has other words itself, those of the closed one wait for another. */
function takeOver(record: string): void {
  const left = readKept(localStorage, record);
  const own = keptWords();
  for (const [place, draft] of left) {
    const mine = own.get(place);
    if (mine !== undefined && JSON.stringify(mine) !== JSON.stringify(draft)) continue;
    own.set(place, draft);
    left.delete(place);
  }
  write();
  put(localStorage, record, left);
  recallAgain();
}

function records(): string[] {
  try {
    return Object.keys(localStorage).filter((key) => key.startsWith(RECORDS) && key !== OWN_RECORD);
  } catch {
    return [];
  }
}

function noteChanges(): void {
  const before = seen;
  seen = drafts.get();
  if (seen === before) return;
  for (const key of new Set([...before.keys(), ...seen.keys()])) {
    const { text, attachments, help, target, replyTo } = seen.get(key) ?? EMPTY_DRAFT;
    const last = before.get(key) ?? EMPTY_DRAFT;
    if (help !== last.help) keepHelp(placeOf(key), help);
    const isSame = text === last.text && attachments === last.attachments;
    if (isSame && target === last.target && replyTo === last.replyTo) continue;
    const place = placeOf(key);
    const isWritten = attachments.length > 0 || text.trim() !== '';
    if (isWritten && (attachments.length > 0 || target || replyTo))
      keptWords().set(place, { text, attachments, ...(target && { target }), ...(replyTo && { replyTo }) });
    else if (text.trim()) keptWords().set(place, text);
    // Those of the next new conversation may lie there by now.
    else if (textAt(place) === last.text) keptWords().delete(place);
    timer ??= setTimeout(writeNow, WAIT_MS);
  }
}

function placesOfHelp(): Set<string> {
  try {
    return new Set(JSON.parse(sessionStorage.getItem(HELP_KEY) ?? '[]'));
  } catch {
    return new Set();
  }
}

function keepHelp(place: string, isAsked: boolean): void {
  const places = placesOfHelp();
  if (isAsked) places.add(place);
  else places.delete(place);
  try {
    sessionStorage.setItem(HELP_KEY, JSON.stringify([...places]));
  } catch {
    // It lasts as long as the window.
  }
}

function placeOf(key: string): string {
  if (!key.startsWith('new:')) return key;
  const place = newPlaces.get(key) ?? newConversationIn;
  newPlaces.set(key, place);
  return place;
}

function textAt(place: string): string {
  const draft = keptWords().get(place) ?? '';
  return typeof draft === 'string' ? draft : draft.text;
}

/** The file itself is gone with the window: what had not arrived by then has to be attached again. */
function recalled(held: HeldAttachment): HeldAttachment {
  const { file: _, ...known } = held;
  if (held.state === 'ready') return known;
  return { ...known, state: 'failed', problem: held.problem ?? t('chat.attach.cutOff') };
}

function keptWords(): Map<string, KeptDraft> {
  kept ??= readKept(sessionStorage, KEPT_KEY);
  return kept;
}

function readKept(storage: Storage, key: string): Map<string, KeptDraft> {
  try {
    return new Map(Object.entries(JSON.parse(storage.getItem(key) ?? '{}')));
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
  put(sessionStorage, KEPT_KEY, keptWords());
  put(localStorage, OWN_RECORD, keptWords());
}

function put(storage: Storage, key: string, words: Map<string, KeptDraft>): void {
  try {
    if (words.size > 0) storage.setItem(key, JSON.stringify(Object.fromEntries(words)));
    else storage.removeItem(key);
  } catch {
    // The field still has them.
  }
}
