// What the person has begun to write in each thread. It outlives the composer and a reload, not the person's stay: the
// tab's storage is emptied when they sign out.
import { ASK_WORDS_KEY, REFUSED_ASKS_KEY } from '../../../core/asks/ask-words.ts';
import { createStore } from '../../../core/store.ts';

/** By thread. */
export const drafts = createStore<Readonly<Record<string, string>>>({});

/** Refused words, by thread, that wait for the field: something else was typed meanwhile. */
let waiting: Readonly<Record<string, readonly string[]>> = {};

let owner = '';

/** Whose drafts they are from now on. */
export function openDrafts(userId: string): void {
  if (owner === userId) return;
  owner = userId;
  drafts.set(kept(ASK_WORDS_KEY, (text) => typeof text === 'string'));
  waiting = kept(REFUSED_ASKS_KEY, Array.isArray);
  for (const threadKey of Object.keys(waiting)) if (!drafts.get()[threadKey]) returnWaiting(threadKey);
}

/** Answers whether the drafts are still those of whoever writes now. */
export function sameWriter(): () => boolean {
  const writer = owner;
  return () => writer === owner;
}

/** Words that didn't go out. What was typed since stays, and they return once the field is free. */
export function returnDraft(threadKey: string, text: string): void {
  if (drafts.get()[threadKey]) setWaiting(threadKey, [...(waiting[threadKey] ?? []), text]);
  else setDraft(threadKey, text);
}

/** The field is free: what was typed has gone out. */
export function returnWaiting(threadKey: string): void {
  const [first, ...others] = waiting[threadKey] ?? [];
  if (!first) return;
  setDraft(threadKey, first);
  setWaiting(threadKey, others);
}

function setWaiting(threadKey: string, texts: readonly string[]): void {
  waiting = { ...waiting, [threadKey]: texts };
  keep(REFUSED_ASKS_KEY, waiting);
}

export function setDraft(threadKey: string, text: string): void {
  drafts.update(({ [threadKey]: before = '', ...others }) => {
    if (before === text) return drafts.get();
    return text ? { ...others, [threadKey]: text } : others;
  });
  keep(ASK_WORDS_KEY, drafts.get());
}

type Write = (text: string) => void;

/** The field on the screen, and that of a thread that is about to open with a text. */
let field: { thread: string; write: Write; focus: () => void } | null = null;
let awaited: string | null = null;

/** Somebody offers a text to be sent. The keyboard goes there, and what was typed before can be had back. */
export function fillDraft(threadKey: string, text: string): void {
  if (field?.thread === threadKey) {
    field.write(text);
    return;
  }
  const before = drafts.get()[threadKey];
  setDraft(threadKey, before && before !== text ? `${text}\n${before}` : text);
  awaited = threadKey;
}

/** Until the function that it answers is called. `onAwaited`: the thread was opened with a text. */
export function offerField(thread: string, write: Write, onAwaited: () => void): () => void {
  const own = { thread, write, focus: onAwaited };
  field = own;
  if (awaited === thread) onAwaited();
  awaited = null;
  return () => {
    if (field === own) field = null;
  };
}

/** Whoever has pressed something that is gone now goes on in the field. A phone's keyboard doesn't come up for that. */
export function toField(): void {
  requestAnimationFrame(() => {
    const { activeElement: now, body } = document;
    if ((!now || now === body) && !matchMedia('(pointer: coarse)').matches) field?.focus();
  });
}

/** The composer of one's own thread, for whoever fills it from elsewhere. */
export const boxDraft = { set: (text: string): void => fillDraft('self', text) };

function keep(key: string, texts: object): void {
  try {
    sessionStorage.setItem(key + owner, JSON.stringify(texts));
  } catch {
    // They last as long as the page.
  }
}

function kept<Text>(key: string, isText: (value: unknown) => boolean): Record<string, Text> {
  try {
    const texts: object = Object(JSON.parse(sessionStorage.getItem(key + owner) ?? '{}'));
    return Object.fromEntries(Object.entries(texts).filter(([, text]) => isText(text)));
  } catch {
    return {};
  }
}
