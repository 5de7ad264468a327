/** Reads what was typed behind the trigger: the kind of element that it names, and the words that describe it. */
import {
  type ElementKindId,
  elementSourceFromWord,
  foldKindWord,
  KIND_WORDS,
} from '#shared/page/making/element-kinds.ts';
import { fold } from '#shared/text/fold.ts';

export interface QueryReading {
  kind: ElementKindId | null;
  /** The query is the beginning of a word for the kind. */
  partial: boolean;
  description: string;
  /** The folded word that names the kind, with what follows it. */
  word?: string;
  rest?: string;
  /** Where the word says that it comes from. */
  source?: string;
}

export function readQuery(typed: string): QueryReading {
  const query = typed.replace(/\s/g, ' ').trim();
  const folded = fold(query);
  let best: { kind: ElementKindId; word: string; partial: boolean } | null = null;
  for (const [kind, words] of Object.entries(KIND_WORDS) as [ElementKindId, readonly string[]][]) {
    for (const word of words.map(fold)) {
      if (folded === word || folded.startsWith(`${word} `)) {
        if (!best || best.partial || word.length > best.word.length) best = { kind, word, partial: false };
      } else if (!best && folded && !folded.includes(' ') && word.startsWith(folded) && !TYPE_WORDS.has(word)) {
        best = { kind, word: folded, partial: true };
      }
    }
  }
  if (!best) return { kind: null, partial: false, description: query };
  const { kind, word, partial } = best;
  if (partial) return { kind, partial, description: '' };
  const rest = query.slice(word.length).trim();
  const isOwnName = foldKindWord(word) === kind;
  const description = !rest || isOwnName ? rest : `${query.slice(0, word.length)} ${rest}`;
  const named = elementSourceFromWord(word);
  return { kind, partial, description, word, rest, ...(named?.kind === kind && { source: named.source }) };
}

/** They name a type within a kind. Their first letters would hide the kinds that begin with the same ones. */
const TYPE_WORDS: ReadonlySet<string> = new Set([
  ...['flowchart', 'flow chart', 'mind map', 'timeline', 'org chart'],
  ...['bar chart', 'line chart', 'pie chart', 'plot', 'podcast', 'explainer', 'clip'],
]);
