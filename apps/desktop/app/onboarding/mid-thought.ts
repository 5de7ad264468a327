// Whether the person is in the middle of writing something: nothing that comes up by itself may take their next letter.
import { lastTypedAt } from '../editor/reports/last-typing.ts';

/** So long after the last key somebody still thinks of the next word. */
export const WRITING_QUIET_MS = 4000;

const TEXT_INPUTS = new Set(['text', 'search', 'email', 'url']);

export function midThought(): boolean {
  try {
    // The open page is a frame: it tells of its keys.
    if (Date.now() - lastTypedAt() < WRITING_QUIET_MS) return true;
    if (document.querySelector('[data-chat-busy]')) return true;
    const { activeElement: at, body } = document;
    if (!at || at === body) return false;
    if (at instanceof HTMLTextAreaElement) return at.value.trim() !== '';
    if (at instanceof HTMLInputElement) return TEXT_INPUTS.has(at.type) && at.value.trim() !== '';
    return at instanceof HTMLElement && at.isContentEditable && (at.textContent ?? '').trim() !== '';
  } catch {
    return false;
  }
}
