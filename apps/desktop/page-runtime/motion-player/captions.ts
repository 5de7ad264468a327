// What is being said, as text under the picture.
import type { SceneTime } from '#shared/motion/explainer/timing.ts';
import { splitPhrases } from '#shared/motion/sound/phrases.ts';

/** The phrase that is spoken at this time; empty between them. */
export function captionAt(time: SceneTime, seconds: number): string {
  const place = seconds - time.start - time.lead;
  if (place < 0 || place > time.speech + 0.25) return '';
  const phrases = phrasesOf(time.sc.narration ?? '');
  const all = phrases.reduce((sum, { length }) => sum + length, 0);
  let end = 0;
  return (
    phrases.find((phrase) => {
      end += (phrase.length / all) * time.speech;
      return place < end;
    }) ??
    phrases.at(-1) ??
    ''
  );
}

const known = new Map<string, string[]>();

function phrasesOf(narration: string): string[] {
  let phrases = known.get(narration);
  if (!phrases) {
    phrases = splitPhrases(narration).flatMap((piece) => ('text' in piece ? piece.text : []));
    if (known.size > 200) known.clear();
    known.set(narration, phrases);
  }
  return phrases;
}
