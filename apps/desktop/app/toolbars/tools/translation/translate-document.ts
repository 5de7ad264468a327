// Translates a whole document: portion by portion, into a copy. Nothing comes of it when a portion fails, or no
// words come back.

import { parsePage, releaseParsedDocument } from '#shared/page/dom/parsed-html.ts';
import type { TranslationSegment } from '#shared/service/doc-tools.ts';
import { aiFetch } from '../../../core/ai/ai-fetch.ts';
import { ask } from '../../../core/service/ask.ts';
import { batchSegments, translationSegments } from './segments.ts';
import { applyTranslations, type WriteBackCounts } from './write-back.ts';

export interface TranslationOptions {
  signal: AbortSignal;
  /** From 0 to 1. */
  onProgress(done: number): void;
}

export interface TranslatedDocument {
  html: string;
  counts: WriteBackCounts;
}

/** Null when there is nothing to translate. */
export async function translateDocument(
  html: string,
  to: string,
  { signal, onProgress }: TranslationOptions,
): Promise<TranslatedDocument | null> {
  const doc = parsePage(html);
  try {
    const cut = translationSegments(doc);
    if (!cut.segments.length) return null;
    const batches = batchSegments(cut.segments.filter((segment) => segment.html.length <= LONGEST_SEGMENT));
    const translated: TranslationSegment[] = [];
    for (const [done, segments] of batches.entries()) {
      onProgress(done / batches.length);
      const answer = await ask(
        'POST /ai/doc-tools/translate',
        {},
        { body: { segments, to }, fetcher: aiFetch, signal, timeoutMs: TIMEOUT_MS },
      );
      signal.throwIfAborted();
      translated.push(...readSegments(answer));
    }
    // A copy in the old language would pass for the translation.
    if (translated.length === 0) throw new Error('nothing was translated');
    const counts = applyTranslations(doc, cut, translated, to);
    return { html: `<!doctype html>\n${doc.documentElement.outerHTML}`, counts };
  } finally {
    releaseParsedDocument(doc);
  }
}

const TIMEOUT_MS = 180_000;
/** A longer one would come back cut. */
const LONGEST_SEGMENT = 12_000;

function readSegments(answer: { segments?: unknown } | null): TranslationSegment[] {
  if (!Array.isArray(answer?.segments)) throw new Error('the translation could not be read');
  return (answer.segments as Partial<TranslationSegment>[]).flatMap(({ key, html }) =>
    typeof key === 'string' && typeof html === 'string' ? [{ key, html }] : [],
  );
}
