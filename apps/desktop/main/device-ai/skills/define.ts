/*
 * Reads a model's reply about a word into a definition of bounded size. The first JSON in the
 * reply is taken field by field: text of the wrong type becomes empty, and the word that was asked
 * for stands in when the model names none.
 */
import { firstJson } from '#shared/device-ai/first-json.ts';
import { listIn, objectIn } from '#shared/values/given.ts';

export interface WordDefinition {
  word: string;
  entries: { partOfSpeech: string; meaning: string; example: string }[];
  synonyms: string[];
}

/** What a model says of a word. */
export function readDefinition(reply: string, word: string): WordDefinition {
  const answer = objectIn(firstJson(reply));
  const text = (value: unknown, most: number) => (typeof value === 'string' ? value.trim().slice(0, most) : '');
  // Entries are cut to four before those without a meaning go, synonyms to eight only after the
  // empty ones went.
  return {
    word: text(answer.word, 80) || word.slice(0, 80),
    entries: listIn(answer.entries)
      .slice(0, 4)
      .map(objectIn)
      .map(({ partOfSpeech, meaning, example }) => ({
        partOfSpeech: text(partOfSpeech, 40),
        meaning: text(meaning, 400),
        example: text(example, 300),
      }))
      .filter(({ meaning }) => meaning),
    synonyms: listIn(answer.synonyms)
      .map((synonym) => text(synonym, 40))
      .filter(Boolean)
      .slice(0, 8),
  };
}
