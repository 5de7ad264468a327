// What a word means, in the sentence in which it stands.
import { aiFetch } from '../../../core/ai/ai-fetch.ts';
import { apiFetch } from '../../../core/service/api-client.ts';

export interface WordAsked {
  word: string;
  sentence: string;
  lang: string;
}

export interface Definition {
  word: string;
  entries: { partOfSpeech?: string; meaning: string; example?: string }[];
  synonyms: string[];
}

export async function lookUp(asked: WordAsked, signal: AbortSignal): Promise<Definition> {
  const answer = await apiFetch<Partial<Definition> | null>('POST', '/ai/doc-tools/define', asked, {
    fetcher: aiFetch,
    signal,
    timeoutMs: 60_000,
  });
  const entries = Array.isArray(answer?.entries) ? answer.entries : [];
  const synonyms = Array.isArray(answer?.synonyms) ? answer.synonyms : [];
  return {
    word: typeof answer?.word === 'string' && answer.word ? answer.word : asked.word,
    entries: entries.filter((entry) => typeof entry?.meaning === 'string' && entry.meaning).slice(0, 4),
    synonyms: synonyms.filter((word) => typeof word === 'string' && word).slice(0, 8),
  };
}
