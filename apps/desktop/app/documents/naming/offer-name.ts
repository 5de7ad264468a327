// Finds a name for an untitled page that holds something by now: the one that an AI proposes, or the title that the
// person has finished.

import { deviceCallId } from '#shared/device-ai/routing/call-ids.ts';
import { NAME_ROUTE, type NameRequest, type PageReading } from '#shared/documents/intelligence/routes.ts';
import { enoughToName, finishedTitle } from '#shared/documents/naming.ts';
import { fileNameFrom } from '#shared/files/file-name-from.ts';
import { aiFetchBackground } from '../../core/ai/ai-fetch.ts';
import { aiCallBlocked } from '../../core/ai/ai-gate.ts';
import { ask } from '../../core/service/ask.ts';
import type { NameProposal } from '../intelligence/own-items.ts';
import { autoNameTarget, writtenTitle } from './name-offer.ts';
import { ownLines, starterFor } from './starter-lines.ts';

const TIMEOUT_MS = 45_000;

/** Null for a page that has a name, or too little in it. `labels` are the words for what has none yet. */
export async function offerName(reading: PageReading, labels: readonly string[]): Promise<NameProposal | null> {
  const { pagePath, kind } = reading;
  const target = autoNameTarget(pagePath, labels);
  if (!target) return null;
  const text = kind === 'deck' ? ownLines(reading.text, await starterFor(reading.locale)) : reading.text;
  const title = writtenTitle(reading.title, text, labels);
  if (!enoughToName(kind, text, title)) return null;
  const ending = target.target === 'file' ? '.html' : '';
  const proposed = await askForName({ ...reading, text, title, target: target.target });
  if (proposed) return { ...proposed, path: target.path };
  const name = finishedTitle(title) ? fileNameFrom(title) : '';
  return name ? { name: name + ending, path: target.path, title } : null;
}

async function askForName(request: NameRequest): Promise<{ name: string; title: string } | null> {
  if (aiCallBlocked(deviceCallId(NAME_ROUTE, request))) return null;
  const options = { fetcher: aiFetchBackground, noRetry: true, silent: true, timeoutMs: TIMEOUT_MS };
  const answer = await ask('POST /ai/page-intelligence/name', {}, { body: request, ...options }).catch(
    () => null,
  );
  const { name, title = '' } = answer ?? {};
  return typeof name === 'string' && name.trim() ? { name, title } : null;
}
