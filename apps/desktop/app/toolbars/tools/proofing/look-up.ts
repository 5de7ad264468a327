// What a word means, in the sentence in which it stands.
import type { Definition, WordAsked } from '#shared/service/doc-tools.ts';
import { aiFetch } from '../../../core/ai/ai-fetch.ts';
import { ask } from '../../../core/service/ask.ts';

export async function lookUp(asked: WordAsked, signal: AbortSignal): Promise<Definition> {
  const answer = await ask(
    'POST /ai/doc-tools/define',
    {},
    {
      body: asked,
      fetcher: aiFetch,
      signal,
      timeoutMs: 60_000,
    },
  );
  // The shape of the answer isn't relied on: anything but a list counts as an empty one, so a
  // malformed answer gives no entries instead of throwing.
  const entries = Array.isArray(answer?.entries) ? answer.entries : [];
  const synonyms = Array.isArray(answer?.synonyms) ? answer.synonyms : [];
  // Blank items are dropped before the lists are cut to four and eight, so they take no place from
  // good ones.
  return {
    word: typeof answer?.word === 'string' && answer.word ? answer.word : asked.word,
    entries: entries.filter((entry) => typeof entry?.meaning === 'string' && entry.meaning).slice(0, 4),
    synonyms: synonyms.filter((word) => typeof word === 'string' && word).slice(0, 8),
  };
}
