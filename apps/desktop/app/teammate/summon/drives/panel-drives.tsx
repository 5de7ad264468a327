// What the panel says of drives, from what each answer of the search tells.
import type { ReactNode } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { DriveAnswer, DriveFacts } from '#shared/teammate/records/drive-facts.ts';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../core/log/logger.ts';
import type { Translate } from '../../../core/words/translate.ts';
import {
  DriveBackLine,
  DriveChipsRow,
  DriveLockedLine,
  DriveOfferLine,
  DriveReadingLine,
} from './drive-lines.tsx';
import type { DriveChips } from './drive-places.ts';

const log = createLogger('summon');

export interface PanelDrivesProps {
  t: Translate;
  locale: string;
  mine: MineHost | undefined;
  drives: DriveFacts | undefined;
  places: DriveChips;
}

/**
 * The lines below the offer are rendered unconditionally: each draws nothing when its fact is
 * missing, or, for the chips, when there are fewer than two places. Without any facts, the empty
 * default keeps the destructuring from failing.
 */
export function PanelDrives({ t, locale, mine, drives = {}, places }: PanelDrivesProps): ReactNode {
  const { offer, more, back, locked, reading } = drives;
  // Undefined without a host or where the host can't take answers. The offer is then left out, as
  // its buttons would have no effect.
  const answerDrive = mine?.answerDrive;
  // The next answer of the search tells what has become of it.
  const onAnswer = (answer: DriveAnswer, isCard: boolean) =>
    void answerDrive?.(answer, isCard).catch((error) => {
      // The failure ends here with a log line and a toast. Nothing in this component withdraws the
      // offer, so it stays until `drives` changes and can be answered again.
      log.warn('[summon] drive not answered', { answer, err: errCode(error) });
      showToast(t('teammate.mine.actionFailed'), { kind: 'error' });
    });
  return (
    <>
      {offer && answerDrive && <DriveOfferLine t={t} offer={offer} more={more} onAnswer={onAnswer} />}
      <DriveBackLine t={t} locale={locale} drives={back} />
      <DriveLockedLine t={t} locale={locale} drives={locked} />
      <DriveReadingLine t={t} reading={reading} />
      <DriveChipsRow t={t} places={places.places} picked={places.picked} onPick={places.pick} />
    </>
  );
}
