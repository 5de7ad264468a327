// What the tools of a document ask: mistakes in its words, what a word means, works that it cites, and the same words in
// another language. Small tables stand in for an AI.
import { setTimeout as wait } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import type { DocToolRoutes } from '#shared/service/doc-tools.ts';
import { type Area, type RoutesFor, signedIn } from '../../serving/area.ts';
import { refusal } from '../../serving/refusal.ts';
import { workFor } from './known-works.ts';
import { meaningOf } from './meanings.ts';
import { mistakesIn } from './mistakes.ts';
import { translated } from './word-list.ts';

/** Long enough to see that something is going on. */
const THINKING_MS = 400;

export function docToolsArea(): Area {
  return {
    sample: fileURLToPath(new URL('sample', import.meta.url)),
    routes: {
      'POST /ai/doc-tools/proofread': signedIn(async ({ json }) => {
        const { blocks } = await json();
        const texts = readPieces(blocks, 'text');
        if (!texts) return refusal(400, 'The request has no blocks');
        await wait(THINKING_MS);
        return { issues: texts.flatMap(({ key, value }) => mistakesIn(key, value)) };
      }),
      'POST /ai/doc-tools/define': signedIn(async ({ json }) => {
        const { word } = await json();
        if (typeof word !== 'string' || !word.trim()) return refusal(400, 'The request has no word');
        await wait(THINKING_MS);
        return meaningOf(word.trim());
      }),
      'POST /ai/doc-tools/cite-lookup': signedIn(async ({ json }) => {
        const { query } = await json();
        if (typeof query !== 'string' || !query.trim()) return refusal(400, 'The request has no query');
        await wait(THINKING_MS);
        return workFor(query) ?? refusal(404, 'No work of this name is known');
      }),
      'POST /ai/doc-tools/translate': signedIn(async ({ json }) => {
        const { segments, to } = await json();
        const pieces = readPieces(segments, 'html');
        if (!pieces || typeof to !== 'string') return refusal(400, 'The request has no segments');
        await wait(THINKING_MS);
        return { segments: pieces.map(({ key, value }) => ({ key, html: translated(value, to) })) };
      }),
    } satisfies RoutesFor<DocToolRoutes>,
  };
}

function readPieces(list: unknown, field: 'text' | 'html'): { key: string; value: string }[] | null {
  if (!Array.isArray(list)) return null;
  return list.flatMap((piece: Record<string, unknown> | null) => {
    const { key, [field]: value } = piece ?? {};
    return typeof key === 'string' && typeof value === 'string' ? [{ key, value }] : [];
  });
}
