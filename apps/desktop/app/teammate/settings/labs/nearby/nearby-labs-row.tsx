// Whether this computer takes part, and the way to the files of the others.
import { type ReactNode, useState } from 'react';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { useAnswer } from '../../../../core/service/use-answer.ts';
import type { StepContext } from '../../stack/step-context.ts';
import { SwitchRow } from '../../you/setting-row.tsx';
import { setLabs } from '../labs-flags.ts';
import { labsLine } from '../labs-line.ts';
import { type NearbyService, nearby, nearbyAvailable } from './nearby-service.ts';
import { NearbySheet } from './nearby-sheet.tsx';

export interface NearbyLabsRowProps {
  ctx: StepContext;
  /** Of another program than this computer's. */
  service?: NearbyService | null;
}

/**
 * A missing service and a null one are treated alike: the computer's own is used where
 * nearbyAvailable() says so, and otherwise no row is drawn.
 */
export function NearbyLabsRow({ ctx, service }: NearbyLabsRowProps): ReactNode {
  const used = service ?? (nearbyAvailable() ? nearby : null);
  return used && <Row ctx={ctx} service={used} />;
}

/**
 * Split from NearbyLabsRow so that its hooks run only when there is a service to ask.
 */
function Row({ ctx, service }: { ctx: StepContext; service: NearbyService }): ReactNode {
  const { t, locale, say } = ctx;
  const read = useAnswer('nearby', 'state', service.state, '');
  const [changed, setChanged] = useState<boolean | null>(null);
  const [isOpen, setOpen] = useState(false);
  // What the last switch answered wins over the state read at first. Until either is there, the
  // switch stands at off and the button for the sheet is missing.
  const isOn = changed ?? read.answer?.on ?? false;
  const line = labsLine(t, t('teammate.labs.nearbyLine'));
  return (
    <>
      <SwitchRow
        title={t('teammate.labs.nearby')}
        sub={
          <>
            {line}{' '}
            {isOn && (
              <Button testId="nearby-open" onClick={() => setOpen(true)}>
                {t('teammate.nearby.open')}
              </Button>
            )}
          </>
        }
        act="labs-nearby"
        isOn={isOn}
        onChange={async (wanted) => {
          // The service has the last word: if start() answers with on false, the switch and the
          // flag both go to false, whatever was wanted. If the call throws, neither is touched.
          const { on } = await (wanted ? service.start() : service.stop());
          setChanged(on);
          setLabs('nearby', on);
        }}
        onFailure={() => say(t('teammate.settings.saveFailed'))}
      />
      {isOpen && <NearbySheet {...{ t, locale, service }} onClose={() => setOpen(false)} />}
    </>
  );
}
