// What an AI request is about: the elements that are selected on the page, or the words of one of them.

import type { AiTarget } from '#shared/frame/frame-channels.ts';
import { ELEMENT_ID_ATTR, ELEMENT_ID_PATTERN } from '#shared/page/element-id.ts';
import { SELECTED_WORDS_MAX, type WordsPlace } from '#shared/page/making/page-edit-job.ts';
import { sendWindowEvent } from '../../core/window-events.ts';

export interface PageSelection {
  /** Element ids. */
  ids: string[];
  /** The selected words, when it is about words. Long ones are cut. */
  words?: string;
  /** Where they stand in their element, and all of them. */
  place?: WordsPlace;
}

/** Carries an `AiTarget`, or null when nothing is selected that AI could work on. */
export const SELECTION_TARGET_EVENT = 'lx:selection-target';

const MOST_IDS = 20;
const START_TAG_ID = new RegExp(`^\\s*<[a-z](?:[^"'>]|"[^"]*"|'[^']*')*?\\s${ELEMENT_ID_ATTR}="([^"]*)"`, 'i');

/** What a menu over the page is about. */
export interface SelectedParts {
  multi?: boolean;
  outerHTML?: string;
  elements?: readonly { outerHTML?: string }[];
  aiTextRange?: { hostId: string; html?: string; text?: string; start?: number; end?: number };
}

export function pageSelection(context: SelectedParts): PageSelection {
  const range = context.multi ? undefined : context.aiTextRange;
  if (range && ELEMENT_ID_PATTERN.test(range.hostId)) {
    const marked = /^<span\b(?:[^"'>]|"[^"]*"|'[^']*')*>([\s\S]*)<\/span\s*>$/i.exec(range.html?.trim() ?? '');
    const words = (marked?.[1] ?? range.text ?? '').trim().slice(0, SELECTED_WORDS_MAX);
    const { start, end, text = '' } = range;
    const isPlaced = start !== undefined && end !== undefined && text.trim();
    return {
      ids: [range.hostId],
      ...(words ? { words } : {}),
      ...(isPlaced ? { place: { start, end, text } } : {}),
    };
  }
  const markups = context.multi
    ? (context.elements ?? []).map((element) => element.outerHTML)
    : [context.outerHTML];
  const ids = markups.map((html) => START_TAG_ID.exec(html ?? '')?.[1] ?? '');
  return { ids: [...new Set(ids.filter((id) => ELEMENT_ID_PATTERN.test(id)))].slice(0, MOST_IDS) };
}

/** Tells the rest of the shell what the frame reports as the target of AI. */
export function announceSelectionTarget(payload: unknown): void {
  sendWindowEvent(SELECTION_TARGET_EVENT, targetOf(payload));
}

function targetOf(payload: unknown): (Omit<AiTarget, 'tag'> & { tag?: string }) | null {
  const { kind, label, tag, since } = (payload ?? {}) as Partial<AiTarget>;
  if ((kind !== 'text' && kind !== 'element') || typeof label !== 'string') return null;
  return {
    kind,
    label: label.slice(0, 80),
    ...(typeof tag === 'string' ? { tag: tag.slice(0, 20) } : {}),
    since: Number(since) || 0,
  };
}
