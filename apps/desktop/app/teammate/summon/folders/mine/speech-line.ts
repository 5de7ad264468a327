// How far the computer has come with listening to recordings, in one line.
import type { SpeechState } from '#shared/teammate/records/listening.ts';
import type { TextParameters, Translate } from '../../../../core/words/translate.ts';

export interface SpeechLine {
  text: string;
  /** Something is going on. */
  live: boolean;
}

/**
 * Minutes from which the time is told in hours: 89 stays "89 minutes", while 90 is 1.5 hours and
 * is rounded to 2.
 */
const IN_HOURS = 90;

/** "20 minutes", "2 hours": nobody can tell it more closely. */
export function aboutTime(minutes: number, language: string): string {
  // Less than half a minute would round to 0, so the minutes are held at 1 or more.
  const [unit, count] =
    minutes >= IN_HOURS
      ? (['hour', Math.round(minutes / 60)] as const)
      : (['minute', Math.max(1, Math.round(minutes))] as const);
  // `Intl.NumberFormat` throws on a malformed language tag. The short form, such as "20 min", then
  // stands in.
  try {
    return new Intl.NumberFormat(language, { style: 'unit', unit, unitDisplay: 'long' }).format(count);
  } catch {
    return `${count} ${unit === 'hour' ? 'h' : 'min'}`;
  }
}

export function speechLine(speech: SpeechState | undefined, t: Translate): SpeechLine | null {
  const say = (live: boolean, key: string, words?: TextParameters) => ({
    text: t(`teammate.av.listen.${key}`, words),
    live,
  });
  switch (speech?.state) {
    case 'downloading':
      // `pct` is a share of 1. It is rounded down, so 0.999 shows 99 and 100 appears only at the
      // very end; 0 is a known figure and is shown.
      return speech.pct == null
        ? say(true, 'speechGetting')
        : say(true, 'speechGettingPct', { pct: String(Math.floor(speech.pct * 100)) });
    case 'waiting':
      if (speech.why === 'battery') return say(false, 'speechWaitPower');
      return speech.why === 'metered' ? say(false, 'speechWaitMetered') : null;
    case 'reading': {
      const { waiting, etaMin, left } = speech;
      // A pause goes before the estimate: while it lasts, no remaining time is told, even if
      // `etaMin` is there.
      if (waiting) return say(false, waiting === 'busy' ? 'speechPausedBusy' : 'speechPausedPower');
      const count = String(left);
      // The time goes along as a function, since the language isn't known here.
      return etaMin == null
        ? say(true, 'left', { count })
        : say(true, 'speechEta', { count, time: (language: string) => aboutTime(etaMin, language) });
    }
    case 'unavailable':
      return say(false, speech.why === 'slow' ? 'speechSlow' : 'speechNotBuilt');
    default:
      return null;
  }
}
