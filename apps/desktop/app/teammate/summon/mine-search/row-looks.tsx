// What a found file looks like in the thread: its picture, and what a recording says.
import { MapPin, Search } from 'lucide-react';
import type { ReactNode } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { extensionLabel } from '../find/find-thumb.tsx';
import { ClipMark } from '../results/clip-mark.tsx';
import { ThumbPic } from '../results/pictures/thumb-pic.tsx';
import { sentDay } from '../words/date-label.ts';
import { soundWords } from '../words/why-line.ts';

/**
 * The thumbnail keeps no state: the caller holds isNone and passes it back in, so the label and
 * the picture follow one flag.
 */
export interface MineThumbProps {
  mine: MineHost;
  row: FindRow;
  size?: 's' | 'm';
  /** There is no picture of it. */
  isNone: boolean;
  /**
   * Gets true when ThumbPic reports no picture and false once one is painted, so the extension
   * label goes away again if a picture arrives late.
   */
  onNone(isNone: boolean): void;
}

export function MineThumb({ mine, row, size = 's', isNone, onNone }: MineThumbProps): ReactNode {
  // The row's own screenshot value wins, even when it is false; look is asked only when that value
  // is null or undefined.
  const { ref, name, kind, look, screenshot, modifiedAt } = row;
  return (
    <span className="ms-thumb" data-size={size} aria-hidden="true">
      <ThumbPic
        source={mine}
        fileRef={ref}
        version={modifiedAt}
        hints={{ name, kind, screenshot: screenshot ?? look?.screenshot }}
        onNone={() => onNone(true)}
        onPaint={() => onNone(false)}
      />
      {isNone && <small>{extensionLabel(name, kind)}</small>}
      <ClipMark row={row} silent />
    </span>
  );
}

export interface MineAvLineProps {
  t: Translate;
  locale: string;
  av: NonNullable<FindRow['av']>;
}

/**
 * Speech goes before sound: with both said.text and heard present only the quote is shown, and an
 * empty text falls back to the sound.
 */
export function MineAvLine({ t, locale, av }: MineAvLineProps): ReactNode {
  const { said, heard, place, takenAt } = av;
  // Blank parts are dropped before joining, so a place without a day leaves no stray dot; with
  // neither, the string is empty and the pin is hidden too.
  const where = [place, sentDay(takenAt, locale)].filter(Boolean).join(' · ');
  return (
    <span className="ms-av">
      {said?.text ? <q dir="auto">{said.text}</q> : heard && <span>{soundWords(t, heard.group)}</span>}
      {where && (
        <span className="ms-where">
          <MapPin size={12} aria-hidden="true" />
          {where}
        </span>
      )}
    </span>
  );
}

/** Nothing here: others may have it. */
export function MineElsewhere({ t }: { t: Translate }): ReactNode {
  return (
    <p className="ms-elsewhere">
      <Search size={16} aria-hidden="true" />
      {t('teammate.mine.elsewhere')}
    </p>
  );
}
