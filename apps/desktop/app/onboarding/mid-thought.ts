// Whether the person is in the middle of writing something: nothing that comes up by itself may take their next letter.
import { lastTypedAt, lastTypedInPageAt } from '../editor/reports/last-typing.ts';

/** So long after the last key somebody still thinks of the next word. */
export const WRITING_QUIET_MS = 4000;
/** So long they may read what they have written, or look for the next word on paper, with their hands on the keys. */
export const AT_WORK_MS = 60_000;

/** Vyr replies, or the microphone is on. */
export const CONVERSING = '[data-chat-busy], [data-listening]';

/** Somebody writes in the page that was opened at that time: no dialog comes up over it by itself. */
export function isAtWork(openedAt: number | null): boolean {
  const typedAt = lastTypedInPageAt();
  return openedAt !== null && typedAt >= openedAt && Date.now() - typedAt < AT_WORK_MS;
}

const TEXT_INPUTS = new Set(['text', 'search', 'email', 'url']);

export function midThought(): boolean {
  try {
    // The open page is a frame: it tells of its keys.
    if (Date.now() - lastTypedAt() < WRITING_QUIET_MS) return true;
    if (document.querySelector(CONVERSING)) return true;
    const { activeElement: at, body } = document;
    if (!at || at === body) return false;
    if (at instanceof HTMLTextAreaElement) return at.value.trim() !== '';
    if (at instanceof HTMLInputElement) return TEXT_INPUTS.has(at.type) && at.value.trim() !== '';
    return at instanceof HTMLElement && at.isContentEditable && (at.textContent ?? '').trim() !== '';
  } catch {
    return false;
  }
}
