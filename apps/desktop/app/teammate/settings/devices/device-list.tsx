// The person's devices, in the settings: what each is, when it was last there, and the way to sign it out.
import { type ReactNode, useId, useState } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { Section } from '../../../core/kit/rows/rows.tsx';
import type { StepContext } from '../stack/step-context.ts';
import { AddDeviceDoor } from './chain/add-device-door.tsx';
import { type DeviceGroup, devicesIn, groupDevices, olderTargets } from './device-groups.ts';
import { RenameHere, useRenaming } from './device-name.tsx';
import { DeviceGlyph, glyphOf, RowWords, seenWords } from './device-words.tsx';
import './devices.css';
import { type ChainRemoval, useChainRemoval } from './chain/use-chain-removal.tsx';
import { hereIdsOf, useMyDevices } from './use-my-devices.ts';

/**
 * Groups the devices anew on each render and draws a row for each group. `removal` is made once
 * here and shared: it decides which way to add is offered, the rows open it with a device, and its
 * sheet is drawn once at the end of the section.
 */
export function DeviceList({ ctx }: { ctx: StepContext }): ReactNode {
  const { t, go } = ctx;
  const devices = useMyDevices(ctx);
  const removal = useChainRemoval(ctx);
  // Only hides or shows the folded rows. It stands above the early return, as hooks must.
  const [showsAll, setShowsAll] = useState(false);
  if (!devices) return null;
  // Grouping and counting use the same moment, so the count on the button fits the rows.
  const now = Date.now();
  // `tucked` never holds exactly one group, because `groupDevices` moves a lone one to `shown`.
  // The fold therefore hides at least two rows.
  const { shown, tucked } = groupDevices(devices, hereIdsOf(ctx), now);
  // Counts devices, not rows, and may be 0 although rows are folded away: an old device in the
  // chain is tucked but is no leftover. Then the button for older devices is missing.
  const older = olderTargets(tucked, now).length;
  return (
    <Section
      title={t('teammateStandalone.devices.title')}
      aside={
        removal.canAdd ? (
          <AddDeviceDoor chain={removal.chain} onAdded={removal.refresh} />
        ) : (
          removal.can && (
            <Button testId="devices-connect" aria-haspopup="dialog" onClick={removal.add}>
              {t('teammateStandalone.devices.connect')}
            </Button>
          )
        )
      }
      testId="device-list"
    >
      {[...shown, ...(showsAll ? tucked : [])].map((g) => (
        <DeviceRow key={g.key} ctx={ctx} g={g} removal={removal} />
      ))}
      {tucked.length > 0 && (
        <div className="ds-row td-more">
          <Button aria-expanded={showsAll} testId="devices-more" onClick={() => setShowsAll(!showsAll)}>
            {showsAll
              ? t('teammateStandalone.devices.fewer')
              : t('teammateStandalone.devices.more', { count: devicesIn(tucked) })}
          </Button>
          {older > 0 && (
            <Button testId="devices-older" onClick={() => go('confirm-older')}>
              {t('teammateStandalone.devices.older', { count: older })}
            </Button>
          )}
        </div>
      )}
      {removal.sheet}
    </Section>
  );
}

/**
 * The row of this computer offers a new name, all others offer to sign out. While the name is
 * being edited, the input takes the place of both the words and the button.
 */
function DeviceRow({
  ctx,
  g,
  removal,
}: {
  ctx: StepContext;
  g: DeviceGroup;
  removal: ChainRemoval;
}): ReactNode {
  const { t, go } = ctx;
  const { isNaming, button, start, end } = useRenaming();
  // The button is labelled by its own words and then by the device's name. Without that, a screen
  // reader would read the same words for each row.
  const nameId = useId();
  const actId = useId();
  // The leading device decides how the whole row is signed out. That holds because `groupDevices`
  // merges only leftovers, and a device in the chain is never one, so it doesn't share a row with
  // others. For a merged row one id is enough, as the next step finds the group by it.
  const { device, here, count, both } = g;
  // This computer counts as online whatever the loaded record says, since the person is using it.
  // Parts that don't apply are false and are filtered out before joining, so a row of three merged
  // devices gets two parts and a single dot between them.
  const line = [
    seenWords(ctx, here ? { ...device, online: true } : device),
    both && t('teammateStandalone.devices.both'),
    count > 1 && t('teammateStandalone.devices.times', { count }),
  ];
  // A computer takes a device out of the log, and so away from all others; elsewhere the service signs it out.
  const signOut = (): void =>
    device.inChain && removal.canAdd ? removal.open(device.id) : go(`confirm-group:${device.id}`);
  return (
    <div className="ds-row td-row" data-testid="device-row" data-here={here || undefined}>
      <DeviceGlyph of={glyphOf(device)} />
      {here && isNaming ? (
        <RenameHere ctx={ctx} onDone={end} />
      ) : (
        <>
          <RowWords ctx={ctx} g={g} line={line.filter(Boolean).join(' · ')} nameId={nameId} />
          <Button
            ref={button}
            id={actId}
            aria-labelledby={`${actId} ${nameId}`}
            onClick={here ? start : signOut}
          >
            {t(here ? 'teammateStandalone.devices.rename' : 'teammateStandalone.you.signOut')}
          </Button>
        </>
      )}
    </div>
  );
}
