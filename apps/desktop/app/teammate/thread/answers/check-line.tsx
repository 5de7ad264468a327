// Warns that a file is for another time than the one that was asked for.
import { CalendarClock } from 'lucide-react';
import { Fragment, type ReactNode } from 'react';
import type { PeriodCheck } from '#shared/teammate/records/offers.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import './answers.css';
import { periodWords } from './period-words.ts';

export interface Checked {
  checks?: readonly PeriodCheck[];
}

/** Both times in words; null where nothing is to be warned of. */
export function checkParts(
  { checks }: Checked,
  t: Translate,
  locale: string,
): { asked: string; found: string } | null {
  const check = checks?.find(({ k }) => k === 'period');
  if (!check) return null;
  // The pair keeps its order through map: asked first, then found.
  const [asked, found] = [check.asked, check.found].map((period) => periodWords(period, t, locale));
  // A period that names nothing gives an empty text, and one time alone makes no sentence, so the
  // whole warning is dropped.
  return asked && found ? { asked, found } : null;
}

export interface Piece {
  text: string;
  /** The two times stand where the language has them. */
  is?: 'asked' | 'found';
}

export function sentence(t: Translate, asked: string, found: string): Piece[] {
  // The translation decides where the times stand, so markers go in first and are replaced
  // afterwards. U+0001 doesn't occur in ordinary text, so the split can't cut a word.
  const line = t('teammate.check.period', { asked: '\u0001a\u0001', found: '\u0001f\u0001' });
  return line.split('\u0001').flatMap((text, at): Piece[] => {
    // Markers land at the odd places: a line with "found, ikke asked." splits into '', 'f', ',
    // ikke ', 'a' and '.'.
    if (at % 2) return [text === 'a' ? { text: asked, is: 'asked' } : { text: found, is: 'found' }];
    // A line that begins or ends with a time has an empty text there, which makes no piece.
    return text ? [{ text }] : [];
  });
}

export function CheckLine({ row }: { row: Checked }): ReactNode {
  const { t, locale } = useTranslation();
  const parts = checkParts(row, t, locale);
  if (!parts) return null;
  return (
    <span className="ta-check" data-check="period">
      <CalendarClock size={14} aria-hidden="true" />
      <span>
        {sentence(t, parts.asked, parts.found).map(({ text, is }, at) => {
          if (!is) return <Fragment key={at}>{text}</Fragment>;
          const Tag = is === 'found' ? 'strong' : 'span';
          return (
            <Tag key={at}>
              <bdi>{text}</bdi>
            </Tag>
          );
        })}
      </span>
    </span>
  );
}
