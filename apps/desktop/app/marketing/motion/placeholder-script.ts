// Phrases that change into each other in an empty field: each is taken back to the words it shares with the next one, and
// the next one typed on. Everything is worked out from the time alone. Lengths count whole characters.
import { withinScript } from './typed-asks.ts';

/** In milliseconds. */
export const PLACEHOLDER_BEAT = { hold: 3200, eraseChar: 16, gap: 220, typeChar: 42 } as const;

export interface PhraseBeat {
  from: number;
  eraseTo: number;
  typeTo: number;
  end: number;
}

export interface PlaceholderScript {
  phrases: readonly string[];
  /** What each phrase shares with the one that follows. */
  keeps: readonly string[];
  beats: readonly PhraseBeat[];
  /** The last beat types the first phrase again: the script repeats without a seam. */
  total: number;
}

/** The start that all phrases have in common, without a word cut in two. */
export function sharedStart(phrases: readonly string[]): string {
  const letters = phrases.map((phrase) => [...phrase]);
  const [first = []] = letters;
  const differs = first.findIndex((letter, at) => letters.some((other) => other[at] !== letter));
  const length = differs < 0 ? first.length : differs;
  const prefix = first.slice(0, length).join('');
  const endsInWord =
    phrases.some((phrase) => /\s/.test(phrase)) &&
    !/\s$/.test(prefix) &&
    letters.some((other) => other.length > length && !/\s/.test(other[length]!));
  return endsInWord ? prefix.replace(/\S*$/, '') : prefix;
}

export function placeholderScript(phrases: readonly string[]): PlaceholderScript {
  const next = (at: number): string => phrases[(at + 1) % phrases.length]!;
  const keeps = phrases.map((phrase, at) => sharedStart([phrase, next(at)]));
  let from = 0;
  const beats = phrases.map((phrase, at): PhraseBeat => {
    const kept = count(keeps[at]!);
    const eraseTo = from + PLACEHOLDER_BEAT.hold + (count(phrase) - kept) * PLACEHOLDER_BEAT.eraseChar;
    const typeTo = eraseTo + PLACEHOLDER_BEAT.gap + (count(next(at)) - kept) * PLACEHOLDER_BEAT.typeChar;
    const beat = { from, eraseTo, typeTo, end: typeTo };
    from = typeTo;
    return beat;
  });
  return { phrases, keeps, beats, total: from };
}

export function placeholderAt(script: PlaceholderScript, time: number): { text: string; resting: boolean } {
  const { phrases, keeps, beats, total } = script;
  const at = beatIndexAt(script, time);
  const beat = beats[at];
  if (!beat) return { text: '', resting: true };
  const now = withinScript(time, total);
  const { hold, eraseChar, gap, typeChar } = PLACEHOLDER_BEAT;
  const phrase = [...phrases[at]!];
  const following = [...phrases[(at + 1) % phrases.length]!];
  const kept = count(keeps[at]!);
  const moving = (letters: readonly string[], length: number) => ({
    text: letters.slice(0, length).join(''),
    resting: false,
  });
  if (now < beat.from + hold) return { text: phrases[at]!, resting: true };
  if (now < beat.eraseTo) {
    const erased = Math.floor((now - beat.from - hold) / eraseChar);
    return moving(phrase, Math.max(kept, phrase.length - erased));
  }
  if (now < beat.eraseTo + gap) return moving(phrase, kept);
  return moving(following, kept + Math.floor((now - beat.eraseTo - gap) / typeChar));
}

/** For how long from that time on nothing moves. */
export function placeholderRestAt(script: PlaceholderScript, time: number): number {
  const beat = script.beats[beatIndexAt(script, time)];
  return beat ? Math.max(0, beat.from + PLACEHOLDER_BEAT.hold - withinScript(time, script.total)) : 0;
}

/** The phrase that is on show, or being typed. */
export function placeholderPhraseAt(script: PlaceholderScript, time: number): number {
  const at = beatIndexAt(script, time);
  const beat = script.beats[at];
  return beat && withinScript(time, script.total) >= beat.eraseTo ? (at + 1) % script.phrases.length : at;
}

function beatIndexAt({ beats, total }: PlaceholderScript, time: number): number {
  const now = withinScript(time, total);
  return Math.max(
    0,
    beats.findIndex(({ end }) => end > now),
  );
}

function count(text: string): number {
  return [...text].length;
}
