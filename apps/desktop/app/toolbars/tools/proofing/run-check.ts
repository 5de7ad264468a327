// Has the words of a document checked. They are sent in portions that an AI reads whole, whoever answers.
import type { ProofIssue } from '#shared/documents/tool-commands.ts';
import { placeAlone } from '#shared/text/standing-words.ts';
import { ask } from '../../../core/service/ask.ts';
import { statusOf } from '../../../core/service/network-error.ts';
import { inBatches } from '../in-batches.ts';
import type { ProofBlock, ProofText } from './card-steps.ts';

export interface CheckOptions {
  fetcher: typeof fetch;
  signal: AbortSignal;
  /** How long a busy AI is left alone before the next try; null gives up. */
  pause(tries: number): number | null;
  /** Hears of each portion, since the rest may never come. */
  onPortion?(blocks: readonly ProofBlock[], issues: readonly ProofIssue[]): void;
}

/** Fails as its first failed portion does, and as soon as it is aborted. */
export async function runCheck({ blocks, lang }: ProofText, options: CheckOptions): Promise<ProofIssue[]> {
  const found: ProofIssue[] = [];
  for (const batch of inBatches(blocks.flatMap(cut), ({ text }) => text.length, MOST_CHARS, MOST_BLOCKS)) {
    const answer = await check(batch, lang, options);
    const issues = readIssues(answer, batch);
    options.onPortion?.(batch, issues);
    found.push(...issues);
  }
  return found;
}

/** A person waits: five more tries, two seconds apart. */
export function manualPause(tries: number): number | null {
  return tries <= 5 ? 2000 : null;
}

const MOST_BLOCKS = 60;
const MOST_CHARS = 12_000;
const TIMEOUT_MS = 120_000;

async function check(blocks: ProofBlock[], lang: string, { fetcher, signal, pause }: CheckOptions) {
  for (let tries = 1; ; tries++) {
    try {
      const body = { blocks, lang };
      const options = { fetcher, signal, timeoutMs: TIMEOUT_MS, noRetry: true, silent: true };
      return await ask('POST /ai/doc-tools/proofread', {}, { body, ...options });
    } catch (error) {
      const wait = statusOf(error) === 503 ? pause(tries) : null;
      if (wait === null || signal.aborted) throw error;
      await new Promise((resolve) => setTimeout(resolve, wait));
      signal.throwIfAborted();
    }
  }
}

/** Only what can be found in the text, and mended. */
function readIssues(answer: { issues?: unknown } | null, blocks: readonly ProofBlock[]): ProofIssue[] {
  const given: unknown[] = Array.isArray(answer?.issues) ? answer.issues : [];
  return given.flatMap((issue) => {
    const { key, original, suggestion, reason, kind } = (issue ?? {}) as Record<string, unknown>;
    if (typeof original !== 'string' || typeof suggestion !== 'string') return [];
    if (!original.trim() || original === suggestion) return [];
    const texts = blocks.filter((block) => block.key === key).map(({ text }) => text);
    if (!texts.some((text) => text.includes(original))) return [];
    const isPart = texts.every((text) => placeAlone(text, original) < 0);
    const more = {
      ...(isPart && { isPart }),
      ...(typeof reason === 'string' && { reason }),
      ...(typeof kind === 'string' && { kind }),
    };
    return { key: key as string, original, suggestion, ...more };
  });
}

/** A block that is too long for one portion, in parts that end with a sentence, or else with a word. */
function cut({ key, text }: ProofBlock): ProofBlock[] {
  if (text.length <= MOST_CHARS) return [{ key, text }];
  const head = text.slice(0, MOST_CHARS);
  const sentence = /^.*[.!?…](?=\s)|^.*[。！？]/su.exec(head)?.[0].length;
  const end = sentence || head.lastIndexOf(' ') + 1 || MOST_CHARS;
  return [{ key, text: text.slice(0, end) }, ...cut({ key, text: text.slice(end).trimStart() })];
}
