// The check that runs by itself whenever somebody has stopped typing. It remembers what it was told about each block, so
// that only changed ones are sent.
import type { ProofIssue } from '#shared/documents/tool-commands.ts';
import type { ProofBlock, ProofText } from './card-steps.ts';

export const BUSY_RETRY_BUDGET_MS = 120_000;

/** How long a busy AI is left alone before the next try; null once it has been busy for too long. */
export function busyRetryDelay(start: number, now: number, tries: number): number | null {
  if (now - start >= BUSY_RETRY_BUDGET_MS) return null;
  return tries < 10 ? 3000 : 6000;
}

export interface LearnedIssues {
  learn(text: ProofText, issues: readonly ProofIssue[]): void;
  /** What is known of these blocks. */
  recall(text: ProofText): ProofIssue[];
  /** The blocks of which nothing is known. */
  unknown(text: ProofText): ProofBlock[];
}

export function learnedIssues(): LearnedIssues {
  const known = new Map<string, readonly ProofIssue[]>();
  return {
    learn({ blocks, lang }, issues) {
      if (known.size > MOST_KNOWN) known.clear();
      const byKey = Map.groupBy(issues, ({ key }) => key);
      for (const { key, text } of blocks) known.set(`${lang}\n${text}`, byKey.get(key) ?? []);
    },
    recall: ({ blocks, lang }) =>
      blocks.flatMap(({ key, text }) =>
        (known.get(`${lang}\n${text}`) ?? []).map((issue) => ({ ...issue, key })),
      ),
    unknown: ({ blocks, lang }) => blocks.filter(({ text }) => !known.has(`${lang}\n${text}`)),
  };
}

const MOST_KNOWN = 5000;
