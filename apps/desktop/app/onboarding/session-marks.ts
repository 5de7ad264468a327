// What has come up by itself in this tab, and whose turn it is: one voice speaks at a time, and says a thing once.
import { createStore } from '../core/store.ts';

/** In their order: nobody speaks while an earlier one could. */
export const VOICES = ['tour', 'intro', 'whats-new', 'coach', 'tip'] as const;
export type Voice = (typeof VOICES)[number];

/** Set in a tab whose person wants none of them; scenarios begin so. Those that the address asks for come all the same. */
export const QUIET_KEY = 'lx_no_moments';

/** The address asks to see one of them, for a look only. */
const PREVIEW_PARAMS = ['whats_new', 'editor_intro', 'tips'];

export const WHATS_NEW_SESSION_KEY = 'lx_ran:whats-new';
export const TIP_SESSION_KEY = 'lx_ran:tip';

interface Turns {
  speaking: Voice | null;
  /** Could come up on the screen that is open now, as soon as it is quiet. */
  pending: ReadonlySet<Voice>;
}

export const turns = createStore<Turns>({ speaking: null, pending: new Set() });

/** Whoever may speak calls it with true, and with false as soon as they can't on this screen. */
export function setPending(voice: Voice, isPending: boolean): void {
  if (turns.get().pending.has(voice) === isPending) return;
  turns.update(({ speaking, pending }) => ({
    speaking,
    pending: new Set(VOICES.filter((one) => (one === voice ? isPending : pending.has(one)))),
  }));
}

/** Somebody else is speaking, or comes first. */
export function isOthersTurn(voice: Voice, { speaking, pending }: Turns = turns.get()): boolean {
  if (speaking) return speaking !== voice;
  return VOICES.slice(0, VOICES.indexOf(voice)).some((one) => pending.has(one));
}

/** Just before it shows. False when it isn't its turn: then nothing may show. */
export function beginToSpeak(voice: Voice): boolean {
  if (isOthersTurn(voice)) return false;
  turns.update(({ pending }) => ({ speaking: voice, pending }));
  markRan(voice);
  return true;
}

export function endSpeaking(voice: Voice): void {
  if (turns.get().speaking !== voice) return;
  endedAt = Date.now();
  turns.update((now) => ({ ...now, speaking: null }));
}

/** Somebody has just been told something: whatever can wait does. */
export function hasJustSpoken(now: number): boolean {
  return now - endedAt < PAUSE_MS;
}

const PAUSE_MS = 60_000;
let endedAt = Number.NEGATIVE_INFINITY;

const ranHere = new Set<Voice>();

/** It has come up in this tab, also before a reload. */
export function ranThisSession(voice: Voice): boolean {
  return ranHere.has(voice) || stored(keyOf(voice)) !== null;
}

export function isQuietTab(search = location.search): boolean {
  return stored(QUIET_KEY) !== null && !isPreviewTab(search);
}

/** One of them is looked at: the others don't come up over it. */
export function isPreviewTab(search = location.search): boolean {
  const query = new URLSearchParams(search);
  return PREVIEW_PARAMS.some((name) => query.has(name));
}

function markRan(voice: Voice): void {
  ranHere.add(voice);
  try {
    // Some keep more under it.
    if (stored(keyOf(voice)) === null) sessionStorage.setItem(keyOf(voice), '1');
  } catch {
    // It holds until the next reload.
  }
}

function keyOf(voice: Voice): string {
  return `lx_ran:${voice}`;
}

function stored(key: string): string | null {
  try {
    return sessionStorage.getItem(key);
  } catch {
    return null;
  }
}
