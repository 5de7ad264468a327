// Every feature that is in trial here, with its switch.
import type { ReactNode } from 'react';
import { PickupLabsRow } from '../../summon/menu/pickup.tsx';
import type { StepContext } from '../stack/step-context.ts';
import { SwitchRow } from '../you/setting-row.tsx';
import { AssistantsRow } from './assistants-row.tsx';
import { setLabs, useLabs } from './labs-flags.ts';
import { labsLine } from './labs-line.ts';
import { NearbyLabsRow } from './nearby/nearby-labs-row.tsx';
import { ReadyHoldRow } from './ready-hold-row.tsx';
import { SentLabsRow } from './sent-labs-row.tsx';

/** In the order of their rows. */
export const LABS_FLAGS = ['askList', 'readyCopy', 'nearby'] as const;

/**
 * Follows the list above, so a flag added there is known here at once and gets a plain LabsRow
 * unless the code below singles it out.
 */
type LabsFlag = (typeof LABS_FLAGS)[number];

/**
 * Optional parts of the host decide over their own rows: without assistants, ready or mine.sent,
 * the row for it is left out. The pickup row is handed the whole host instead.
 */
export function LabsRows({ ctx }: { ctx: StepContext }): ReactNode {
  const { t, host, say, alone } = ctx;
  const { assistants, ready, mine } = host;
  // Alone and without ready, only 'nearby' passes; with company and ready, all three do.
  // NearbyLabsRow may still draw nothing by itself.
  const isOffered = (flag: LabsFlag): boolean => {
    if (flag === 'readyCopy') return ready !== undefined;
    // Nobody can be asked there.
    return flag !== 'askList' || !alone;
  };
  return (
    <>
      {assistants && <AssistantsRow {...{ t, say, assistants }} />}
      {LABS_FLAGS.filter(isOffered).map((flag) =>
        flag === 'nearby' ? <NearbyLabsRow key={flag} ctx={ctx} /> : <LabsRow key={flag} flag={flag} t={t} />,
      )}
      {mine?.sent && <SentLabsRow {...{ t, say }} sent={mine.sent} />}
      <PickupLabsRow {...{ host, t, say }} />
      {ready && <ReadyHoldRow {...{ t, say, ready }} />}
    </>
  );
}

/**
 * A component of its own for each flag, because useLabs is a hook and the number of offered flags
 * can change between renders.
 */
function LabsRow({ flag, t }: { flag: LabsFlag; t: StepContext['t'] }): ReactNode {
  return (
    <SwitchRow
      title={t(`teammate.labs.${flag}`)}
      sub={labsLine(t, t(`teammate.labs.${flag}Line`))}
      act={`labs-${flag}`}
      isOn={useLabs(flag)}
      onChange={(on) => setLabs(flag, on)}
    />
  );
}
