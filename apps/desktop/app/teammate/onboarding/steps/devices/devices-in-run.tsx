// The step in which a newcomer adds their phone: the same panel as in the settings, until one has joined.
import { type ReactNode, useEffect, useState } from 'react';
import { lazyNamed } from '../../../../core/host/lazy-named.ts';
import '../../../../core/kit/rows/rows.css';
import { LinkedMoment } from '../../pictures/scenes.tsx';
import { StepPage, type StepProps, StepTitle } from '../step-page.tsx';
import { type DeviceLabel, labelOf } from './device-label.ts';
import { DevicesStep } from './devices-step.tsx';

/**
 * Loaded only once it is drawn, which is after this computer has turned out to be a member.
 */
const AddDevicePanel = lazyNamed(
  () => import('../../../settings/devices/chain/add-device-panel.tsx'),
  'AddDevicePanel',
);

export function DevicesInRun({ env, t, end }: StepProps): ReactNode {
  // Asked in the initializer, so the same chain is kept over all renders and the effect below
  // doesn't run again.
  const [chain] = useState(() => env.host.deviceChain?.() ?? null);
  const [isMember, setMember] = useState(false);
  const [added, setAdded] = useState<{ name: string; label: DeviceLabel } | null>(null);

  // A computer that hasn't joined the others yet can't add any.
  // biome-ignore lint/correctness/useExhaustiveDependencies: asked once.
  useEffect(() => {
    let isShown = true;
    // A view that fails counts as not being a member. Without a chain this is undefined, which
    // ends the step in the same way.
    const seen = chain?.view().then(
      ({ status }) => status === 'member',
      () => false,
    );
    void Promise.resolve(seen).then((can) => {
      if (!isShown) return;
      if (can) setMember(true);
      else end();
    });
    // An answer that comes after the step has gone must not call `end` for a step that is no
    // longer there.
    return () => {
      isShown = false;
    };
  }, [chain]);

  // `DevicesStep` hands in `onAdded` and draws the foot. Until a device has joined this shows the
  // panel, afterwards the picture with the device's name.
  const panel = (onAdded: () => void): ReactNode =>
    added ? (
      <StepPage
        picture={<LinkedMoment label={added.label} />}
        title={t('tmo.devices.added', { name: added.name })}
      />
    ) : (
      <>
        <StepTitle>{t('tmo.devices.title')}</StepTitle>
        {chain && isMember && (
          <AddDevicePanel
            chain={chain}
            onAdded={(name, { platform, kind }) => {
              // The label picks the picture: "darwin" with the kind "client" gives "device",
              // "darwin" with "agent" gives "mac".
              setAdded({ name, label: labelOf(platform, kind) });
              // Tells `DevicesStep` as well, which then swaps the skip button for the primary one
              // and focuses it.
              onAdded();
            }}
          />
        )}
      </>
    );
  return <DevicesStep t={t} panel={panel} onDone={() => end()} />;
}
