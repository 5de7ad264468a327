// When something ends that a paper tells in a sentence: "runs for five years, until 31 May 2029", "from 1 January to 31
// December 2025".

import { fold } from '#shared/text/fold.ts';
import type { DateOrder } from '../records/doc-record.ts';
import { type DateFind, datesOn } from './dates.ts';

/** Right before the day on which it ends. */
const UNTIL =
  /(?<!\p{L})(?:until|till|up to|through|ends on|ending on|ending|bis zum|bis|het ngay|den het ngay|den ngay|den|hasta el|hasta|jusqu'au|fino al|tot en met|tot|ate|do dnia|до|по)\s{1,3}$|^(?:to|au|al|a|do|t\/m|til|till):\s*$/u;
/** The same, where the line says before it when it begins. */
const TO =
  /(?<!\p{L})(?:from|begins|beginning|starts|starting|effective|period|term|duration|periode|periodo|duracion|duree|durata|looptijd|laufzeit|vertragsdauer|versicherungsdauer|vom|ab|tu|desde|del|du|dal|van|de|od|с)(?!\p{L}).{1,80}(?:[-–—]|(?<!\p{L})(?:to|au|al|a|do))\s{0,3}$/u;

const LABEL = /(?:period|periode|periodo|laufzeit|dauer)$/u;

export interface TermEnd extends DateFind {
  line: number;
  /** The line, with the next one where the sentence goes on there. */
  text: string;
}

/** The last one first. */
export function termEnds(lines: readonly string[], order: DateOrder): TermEnd[] {
  const ends = lines.flatMap((line, at) => {
    // A sentence may break in the middle of a date, or before it.
    const next = /[.:;!?]$/.test(line) ? '' : (lines[at + 1] ?? '');
    const text = next ? `${line} ${next}` : line;
    const folded = fold(text).replaceAll('’', "'");
    // In many tables, "Policy period" stands above both days.
    const reach = LABEL.test(folded.slice(0, line.length)) ? text.length : line.length + 1;
    return datesOn(text, order).flatMap((date) => {
      const before = folded.slice(Math.max(0, date.start - 120), date.start);
      const isEnd = date.start <= reach && (UNTIL.test(before) || TO.test(before));
      return isEnd ? [{ ...date, line: at, text }] : [];
    });
  });
  return ends.toSorted((a, b) => (a.iso < b.iso ? 1 : -1));
}
