// The lines around the box: how far the computer has read, what matched, and why a file was found.
import type { BoxReading, FirstBoxHit } from '#shared/teammate/records/understood.ts';

/** A text with what fills its gaps. */
export interface Line {
  /**
   * Looked up in the translations by whoever shows the line; n stays a bare number until then.
   */
  key: string;
  parameters?: { n?: number; name?: string; place?: string; time?: string };
}

export interface MatchSummary {
  shown: number;
  more: boolean;
}

/** Only while the system asks, or when it kept everything closed. */
export function accessLine(reading: BoxReading | null): Line | null {
  if (!reading?.access) return null;
  const { asking, denied } = reading.access;
  // An open question of the system goes before any refusal.
  if (asking) return { key: 'tmo.box.osAsking', parameters: { place: asking.place, name: asking.name } };
  const [first] = denied;
  // One file that could be named is enough to keep silent about closed places. Otherwise the first
  // of them stands for all.
  if (!first || reading.named > 0) return null;
  return { key: 'tmo.box.osDenied', parameters: { place: first.place, name: first.name } };
}

/**
 * Checked in this order: nothing named, finished or skipped, paused, still reading. With 10 files
 * named and 3, 2 and 1 read of the three kinds, a finished reading says 10 and a skipped one 6.
 */
export function readingLine(reading: BoxReading | null, skipped = false): Line {
  if (!reading || reading.named === 0) return { key: 'tmo.box.emptyLine' };
  const n = readSoFar(reading);
  if (!reading.phase || skipped)
    return { key: 'tmo.box.doneLine', parameters: { n: skipped ? n : reading.named } };
  if (reading.paused) return { key: `tmo.box.paused.${reading.paused}` };
  return { key: `tmo.box.phase.${reading.phase}`, parameters: { n } };
}

function readSoFar({ doc, picture, video }: BoxReading): number {
  return doc.read + picture.read + video.read;
}

export function matchLine(summary: MatchSummary | null, isReading: boolean): Line | null {
  if (!summary) return null;
  const { shown: n, more } = summary;
  if (n === 0) return { key: isReading ? 'tmo.box.match.noneYet' : 'tmo.box.match.none' };
  // Comes before the singular, so one shown file with more behind it still tells of the rest.
  if (more) return { key: 'tmo.box.match.more', parameters: { n } };
  return n === 1 ? { key: 'tmo.box.match.one' } : { key: 'tmo.box.match.many', parameters: { n } };
}

/** Why this file was found. */
export function resultLine({ card, why, atS }: FirstBoxHit): Line {
  const reasons = new Set(why);
  const isMoment =
    reasons.has('shows') || reasons.has('said') || reasons.has('heard') || reasons.has('content');
  // The type is checked, not the value, so a moment at second 0 counts too.
  if (card.kind === 'video' && typeof atS === 'number' && isMoment) {
    return { key: 'tmo.box.found.at', parameters: { time: clockText(atS) } };
  }
  if (reasons.has('name')) return { key: 'tmo.box.found.name' };
  // When words in the picture matched as well, the line below is used instead.
  if (reasons.has('shows') && !reasons.has('image-text')) return { key: 'tmo.box.found.shows' };
  // A private file's name is left blank here, so the line does not give it away.
  return { key: 'tmo.box.found.inside', parameters: { name: card.private ? '' : card.name } };
}

/** "1:15". */
export function clockText(seconds: number): string {
  // Rounded before it is divided: 59.6 gives "1:00" and not "0:60". Minutes run on past the hour,
  // so 3725 gives "62:05".
  const whole = Math.round(seconds);
  return `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, '0')}`;
}
