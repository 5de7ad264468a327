// What is being said, as text under the picture.
import { type SpokenPhrase, spokenPhrases } from '#shared/motion/explainer/spoken-phrases.ts';
import type { SceneTime } from '#shared/motion/explainer/timing.ts';

const known = new WeakMap<SceneTime, SpokenPhrase[]>();

/** The phrase that is spoken at this time; empty before and after them. */
export function captionAt(time: SceneTime, seconds: number): string {
  const place = seconds - time.start - time.lead;
  if (place < 0 || place > time.speech + 0.25) return '';
  const phrases = known.get(time) ?? spokenPhrases(time);
  known.set(time, phrases);
  return (phrases.find(({ end }) => seconds < end) ?? phrases.at(-1))?.text ?? '';
}
