// What an explainer says, phrase by phrase, with the time of each: for the words under the picture and for subtitles.
import { splitPhrases } from '../sound/phrases.ts';
import type { SceneTime } from './timing.ts';

export interface SpokenPhrase {
  text: string;
  /** In seconds of the film. */
  start: number;
  end: number;
}

/** Long phrases take longer to say. */
export function spokenPhrases({ sc, start, lead, speech }: SceneTime): SpokenPhrase[] {
  const texts = splitPhrases(sc.narration ?? '').flatMap((piece) => ('text' in piece ? piece.text : []));
  const all = texts.reduce((sum, { length }) => sum + length, 0);
  let at = start + lead;
  return texts.map((text) => {
    const phrase = { text, start: at, end: at + (speech * text.length) / all };
    at = phrase.end;
    return phrase;
  });
}
