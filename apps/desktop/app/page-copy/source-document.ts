// The shell's own parsed copy of the open page. The frame never saves: every edit is applied here, and what is saved
// is written from here.

import { watchDroppedTracks } from '#shared/page/dom/dropped-tracks.ts';
import { ensureElementIds } from '#shared/page/dom/ensure-element-ids.ts';
import { parsePage } from '#shared/page/dom/parsed-html.ts';
import { createLogger } from '../core/log/logger.ts';
import { keepSourceText } from './source-text.ts';

export interface SourceDocument {
  /** Never shown on screen. */
  doc: Document;
  /** How many elements got an id when the text was read. */
  healedCount: number;
  /** Whether the text was a whole document, not a fragment of a body. */
  isFullDocument: boolean;
}

/** What the shell holds for the open page. */
export interface PageCopyRefs {
  /** The page's text as it was last taken from the server. */
  baseline: { current: string };
  /** What the shell has asked the person about a page that changed on the server. */
  reloadPrompted: { current: string | null };
  /** Null when there is no usable copy. */
  source: { current: SourceDocument | null };
}

/**
 * Reads a page's text into a copy. Only for text that is not empty: an empty page has no copy. `giveIds` gives elements the ids that they
 * are known by already, and answers how many; all others get theirs by their place.
 */
export function construct(html: string, giveIds: (doc: Document) => number = () => 0): SourceDocument {
  const doc = parsePage(html);
  watchDroppedTracks(doc);
  const isFullDocument = /<!doctype|<html[\s>]/i.test(html) || doc.head.childElementCount > 0;
  const givenCount = giveIds(doc);
  const { addedCount } = ensureElementIds(doc);
  for (const el of doc.querySelectorAll(OPEN_FOR_TYPING)) el.removeAttribute('contenteditable');
  keepSourceText(html, doc);
  return { doc, healedCount: givenCount + addedCount, isFullDocument };
}

/** Takes the text that the server holds as the new state of the open page. `why` is for the log, `read` a copy that writes this text. */
export function adoptServerBytes(
  refs: PageCopyRefs,
  content: string,
  why: string,
  read?: SourceDocument,
): void {
  refs.baseline.current = content;
  refs.reloadPrompted.current = null;
  try {
    refs.source.current = read ?? (content ? construct(content) : null);
  } catch (error) {
    refs.source.current = null;
    log.warn('[source-doc] could not rebuild from the server bytes', why, (error as Error).message);
    return;
  }
  noteSourceDocChanged();
  if (log.isEnabled('debug')) log.debug('[source-doc] adopted server bytes', why, content.length);
}

/** Runs the listener whenever the copy of the open page has changed. Answers the way to end it. */
export function onSourceDocChanged(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** For whoever changed the open page's copy, or put another in its place. */
export function noteSourceDocChanged(): void {
  for (const listener of listeners) listener();
}

const listeners = new Set<() => void>();

const OPEN_FOR_TYPING = ['', 'true', 'plaintext-only']
  .map((value) => `[contenteditable="${value}" i]`)
  .join(',');

const log = createLogger('page-copy');
