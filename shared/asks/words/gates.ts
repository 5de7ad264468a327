// A gate says cheaply whether a text can hold any phrase of a field at all. It never hides a phrase that is there.

import { foldText } from '#shared/text/fold.ts';
import { alternativesOf, phrasePieces } from './compile.ts';
import type { Lexicon } from './lexicon.ts';
import { stopFold, stopSet } from './stop-words.ts';

/** For each phrase its clauses; a text with the phrase holds one word of every clause. */
export type Gate = readonly (readonly (readonly string[])[])[];

const FRAGMENT_SPLIT = /[^\p{L}\p{M}\p{N}]+/u;
const GATES = new Map<string, Gate | null>();

/** The gate of a field; nothing when one of its phrases may stand in any text. */
export function gateOf(lexicon: Lexicon, field: string, phrases: readonly string[]): Gate | undefined {
  const name = `${lexicon.id} ${field}`;
  let gate = GATES.get(name);
  if (gate === undefined) {
    gate = gateFor(lexicon, phrases);
    GATES.set(name, gate);
  }
  return gate ?? undefined;
}

export function passes(gate: Gate, folded: string): boolean {
  return gate.some((clauses) => clauses.every((words) => words.some((word) => folded.includes(word))));
}

function gateFor(lexicon: Lexicon, phrases: readonly string[]): Gate | null {
  const stops = stopSet(lexicon);
  const stopFragments = new Set([...stops].flatMap((word) => word.split(FRAGMENT_SPLIT)));
  const fragments = (text: string): string[] =>
    text
      .split(/\s+/)
      .filter((word) => !stops.has(stopFold(word)))
      .flatMap((word) => foldText(word).split(FRAGMENT_SPLIT))
      .filter((fragment) => fragment !== '' && !stopFragments.has(fragment));
  const gate = phrases
    .filter((phrase) => phrase.trim() !== '')
    .map((phrase) => {
      const clauses = new Map<string, string[]>();
      for (const piece of phrasePieces(phrase)) {
        if (piece === '{N}') continue;
        const alternatives = alternativesOf(piece);
        if (!alternatives) {
          for (const fragment of fragments(piece)) clauses.set(fragment, [fragment]);
          continue;
        }
        const longest = alternatives.map(
          (text) => fragments(text).toSorted((a, b) => b.length - a.length)[0] ?? '',
        );
        if (longest.every(Boolean)) clauses.set(longest.join('|'), longest);
      }
      return [...clauses.values()];
    });
  return gate.every((clauses) => clauses.length > 0) ? gate : null;
}
