// The panel's lines about drives: one is offered, is back, is locked or is being read, and on which one the chosen file lies.
import { Check, HardDrive, Lock, type LucideIcon, MemoryStick, Monitor } from 'lucide-react';
import type { ReactNode } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { DriveAnswer, DriveOffer, DriveReading } from '#shared/teammate/records/drive-facts.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { Chip } from '../../../core/kit/controls/chip.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import type { DriveChips, Place } from './drive-places.ts';
import { backWords, lockedWords, offerWords, readingWords, whichWords } from './drive-words.ts';
import './drive-lines.css';

export interface DriveOfferLineProps {
  t: Translate;
  offer: DriveOffer;
  /** How many more are plugged in. */
  more?: number;
  /**
   * `isCard` is true only when "always" is the answer to an offer for a card.
   */
  onAnswer(answer: DriveAnswer, isCard: boolean): void;
}

export function DriveOfferLine({ t, offer, more, onAnswer }: DriveOfferLineProps): ReactNode {
  const words = offerWords(t, offer, more);
  // Builds one of the four answers. For "search", "later" and "never" the flag is false even if
  // the offer is for a card, since only "always" is worded differently for cards.
  const button = (label: string, answer: DriveAnswer, look: 'primary' | 'plain' = 'plain') => (
    <Button look={look} onClick={() => onAnswer(answer, answer === 'always' && offer.card)}>
      {label}
    </Button>
  );
  // The offer, the count of other drives and the note on encryption become one text. The last two
  // may be missing and are filtered out, so that no stray spaces remain.
  return (
    <Line
      icon={offer.card ? MemoryStick : HardDrive}
      words={[words.line, words.more, words.note].filter(Boolean).join(' ')}
    >
      <span className="sm-drive-answers">
        {button(t('teammate.drives.search'), 'search', 'primary')}
        {button(words.always, 'always')}
        {button(t('teammate.drives.notNow'), 'later')}
        {button(t('teammate.drives.never'), 'never')}
      </span>
    </Line>
  );
}

interface Drives {
  t: Translate;
  locale?: string;
  /**
   * A missing list and an empty one come to the same: the words are null and no line is drawn.
   */
  drives: readonly string[] | undefined;
}

export function DriveBackLine({ t, locale, drives }: Drives): ReactNode {
  return <Line icon={Check} words={backWords(t, drives, locale)} />;
}

export function DriveLockedLine({ t, locale, drives }: Drives): ReactNode {
  return <Line icon={Lock} words={lockedWords(t, drives, locale)} />;
}

/** Of several, the first. */
export function DriveReadingLine({
  t,
  reading = [],
}: {
  t: Translate;
  reading?: readonly DriveReading[];
}): ReactNode {
  const [first] = reading;
  if (!first) return null;
  // The bar's width is held between 3 and 100 percent: a reading at 0 still shows a sliver of 3,
  // and 120 would be drawn as 100. It is hidden from screen readers, which get the words instead.
  return (
    <Line icon={HardDrive} words={readingWords(t, first)}>
      <span className="sm-drive-bar" aria-hidden="true">
        <span style={{ inlineSize: `${Math.min(100, Math.max(3, first.pct))}%` }} />
      </span>
    </Line>
  );
}

export function DriveWhichLine({ t, row }: { t: Translate; row: FindRow | null | undefined }): ReactNode {
  // The icon goes by the row's own `drive` alone, while the words put several copies first.
  // Without a row the words are null, so the fallback icon isn't seen either.
  return <Line icon={row?.drive ? HardDrive : Monitor} words={whichWords(t, row)} />;
}

/** Nothing is to be chosen where all lies in one place. */
export function DriveChipsRow({
  t,
  places,
  picked,
  onPick,
}: Pick<DriveChips, 'places' | 'picked'> & { t: Translate; onPick: DriveChips['pick'] }): ReactNode {
  if (places.length < 2) return null;
  // Null is a real choice here, the computer's own disk, so it needs its own icon and a translated
  // name. The name is isolated, so that one written right to left doesn't disturb the text around
  // it.
  const chip = (place: Place) => {
    const Icon = place === null ? Monitor : HardDrive;
    return (
      <Chip key={place} small isChosen={picked === place} onClick={() => onPick(place)}>
        <Icon size={14} aria-hidden="true" />
        <bdi>{place ?? t('teammate.drives.chipComputer')}</bdi>
      </Chip>
    );
  };
  // The chip for all places hands on undefined, not null, which would narrow the results to the
  // computer. It is lit as long as no place is picked.
  return (
    <div role="group" className="sm-drive-chips" aria-label={t('teammate.drives.chipsLabel')}>
      <Chip small isChosen={picked === undefined} onClick={() => onPick(undefined)}>
        {t('teammate.drives.chipAll')}
      </Chip>
      {places.map(chip)}
    </div>
  );
}

function Line({
  icon: Icon,
  words,
  children,
}: {
  icon: LucideIcon;
  words: string | null;
  children?: ReactNode;
}): ReactNode {
  // Callers pass null when there is nothing to say, and the children go with the words: no bar or
  // button stands without its text.
  if (!words) return null;
  return (
    <div className="sm-drive-line">
      <Icon size={16} aria-hidden="true" />
      <p role="status">{words}</p>
      {children}
    </div>
  );
}
