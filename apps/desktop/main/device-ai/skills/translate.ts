// A document in pieces for a model to translate, and its answer back in the same pieces.
import { firstJson } from '#shared/device-ai/first-json.ts';
import { listIn, objectIn } from '#shared/values/given.ts';

export interface TranslatedSegment {
  key: string;
  html: string;
}

const TRANSLATE_MAX_SEGMENTS = 80;
const TRANSLATE_MAX_CHARS = 12_000;

/**
 * `kept` is in the order of the numbers in `text`; whoever reads the reply needs it to find the
 * keys again.
 */
export function translateInput(segments: unknown): { text: string; kept: TranslatedSegment[] } {
  const kept: TranslatedSegment[] = [];
  let used = 0;
  for (const entry of listIn(segments).slice(0, TRANSLATE_MAX_SEGMENTS)) {
    const { key, html } = objectIn(entry);
    const segment = {
      key: typeof key === 'string' ? key.slice(0, 40) : '',
      html: typeof html === 'string' ? html.trim() : '',
    };
    if (!segment.key || !segment.html) continue;
    used += segment.html.length;
    // The first usable piece is kept even if it is over the limit, and cut below. After that, the
    // piece that goes over ends the list: of 7,000 and 6,000 characters only the first is kept.
    if (used > TRANSLATE_MAX_CHARS && kept.length > 0) break;
    kept.push({ ...segment, html: segment.html.slice(0, TRANSLATE_MAX_CHARS) });
  }
  return { text: segmentsText(kept), kept };
}

export function segmentsText(segments: readonly TranslatedSegment[]): string {
  return JSON.stringify(segments.map(({ html }, at) => ({ i: at + 1, html })));
}

/** One that is far longer than its source has run away. */
export function readTranslations(reply: string, kept: readonly TranslatedSegment[]): TranslatedSegment[] {
  // Pieces that are missing or unusable are left out, so the result can be shorter than `kept`.
  return listIn(firstJson(reply)).flatMap((entry) => {
    const { i, html } = objectIn(entry);
    const source = kept[Number(i) - 1];
    // The fixed 200 gives short pieces room to grow: three characters may become 212.
    const isUsable =
      source && typeof html === 'string' && html.trim() && html.length <= 4 * source.html.length + 200;
    return isUsable ? { key: source.key, html } : [];
  });
}
