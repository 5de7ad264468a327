// What the tools of a document ask an AI: mistakes in its words, what a word means, works that it cites, and the same words in
// another language. Whoever asks reads the answers with care: a model may have written them.
import type { ProofIssue } from '../documents/tool-commands.ts';

export interface DocToolRoutes {
  'POST /ai/doc-tools/proofread': {
    body: { blocks: readonly { key: string; text: string }[]; lang: string };
    answer: { issues: ProofIssue[] };
  };
  'POST /ai/doc-tools/define': { body: WordAsked; answer: Definition };
  'POST /ai/doc-tools/cite-lookup': { body: { query: string }; answer: KnownWork };
  'POST /ai/doc-tools/translate': {
    body: { segments: readonly TranslationSegment[]; to: string };
    answer: { segments: TranslationSegment[] };
  };
}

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

/** A book or an address, as far as it is known. */
export interface KnownWork {
  title: string;
  type?: string;
  authors?: { first: string; last: string }[];
  year?: string;
  publisher?: string;
  container?: string;
  url?: string;
}

/** A part of a document, with its markup. */
export interface TranslationSegment {
  key: string;
  html: string;
}
