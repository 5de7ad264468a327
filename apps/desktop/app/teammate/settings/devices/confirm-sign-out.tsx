// Asks once more before devices are signed out, and names each of them.
import { type ReactNode, useState } from 'react';
import type { TeammateDevice } from '#shared/teammate/records/people.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { Skeleton } from '../../../core/kit/skeletons/skeleton.tsx';
import { errorWords } from '../stack/error-words.ts';
import type { BuildStep, StepContext } from '../stack/step-context.ts';
import { groupDevices, groupOfDevice, olderTargets } from './device-groups.ts';
import { seenWords } from './device-words.tsx';
import './devices.css';
import { signOutEach } from './sign-out-each.ts';
import { hereIdsOf, useMyDevices } from './use-my-devices.ts';

/**
 * The title is made from the devices known when the step is built, while the body follows the list
 * as it changes. A list that isn't there yet counts as empty.
 */
export const confirmGroupStep: BuildStep = (ctx, id) => {
  const group = groupOfDevice(ctx.sa.devices ?? [], hereIdsOf(ctx), Date.now(), id);
  // Only the device that leads the row is passed, so the title gives its name even where the row
  // stands for several. Without a group the undefined falls back to the empty default of
  // `titleOf`.
  return { title: titleOf(ctx, group && [group.device]), body: <ConfirmGroup ctx={ctx} id={id} /> };
};

export const confirmOlderStep: BuildStep = (ctx) => ({
  title: titleOf(ctx, olderOf(ctx, ctx.sa.devices ?? [])),
  body: <ConfirmOlder ctx={ctx} />,
});

/**
 * No device gives the plain title, one gives its name, and three give the title with count 3.
 */
function titleOf({ t }: StepContext, devices: readonly TeammateDevice[] = []): string {
  const [first, ...more] = devices;
  if (!first) return t('teammateStandalone.you.signOut');
  return more.length
    ? t('teammateStandalone.youTabs.olderTitle', { count: devices.length })
    : t('teammateStandalone.devices.signOutTitle', { name: first.name });
}

/**
 * One `now` serves both the grouping and the filter, so a device right at the 30 days is judged
 * the same twice. Devices in rows that aren't folded away are not included, even if they are old.
 */
function olderOf(ctx: StepContext, devices: readonly TeammateDevice[]): TeammateDevice[] {
  const now = Date.now();
  return olderTargets(groupDevices(devices, hereIdsOf(ctx), now).tucked, now);
}

/** The devices that share a row of the list. */
export function ConfirmGroup({ ctx, id }: { ctx: StepContext; id: string }): ReactNode {
  const { t } = ctx;
  const devices = useMyDevices(ctx);
  // Called before the early returns, since hooks must run in the same order on each render.
  const out = useSignOutMany(ctx);
  if (!devices) return <Waiting />;
  // Grouped again on each render. If the row shrinks from two devices to one meanwhile, the
  // question for a single device takes over, and if it is gone, `AlreadyGone` does.
  const group = groupOfDevice(devices, hereIdsOf(ctx), Date.now(), id);
  if (!group) return <AlreadyGone ctx={ctx} />;
  const { members, device, count } = group;
  if (count < 2) return <ConfirmOne ctx={ctx} device={device} {...out} />;
  return (
    <div className="td-confirm">
      <p>{t('teammateStandalone.youTabs.signOutMany', { count })}</p>
      <NamedDevices ctx={ctx} devices={members} />
      <Foot ctx={ctx} busy={out.busy} many onGo={() => out.go(members)} />
    </div>
  );
}

/** All that nobody has used for long. */
export function ConfirmOlder({ ctx }: { ctx: StepContext }): ReactNode {
  const { t } = ctx;
  const devices = useMyDevices(ctx);
  const out = useSignOutMany(ctx);
  if (!devices) return <Waiting />;
  // The same array is named on the page and handed to `go`, so what is signed out is what the
  // person could read.
  const targets = olderOf(ctx, devices);
  const [first, ...more] = targets;
  if (!first) return <AlreadyGone ctx={ctx} />;
  if (!more.length) return <ConfirmOne ctx={ctx} device={first} {...out} />;
  return (
    <div className="td-confirm">
      <p>{t('teammateStandalone.youTabs.signOutManyLede')}</p>
      <NamedDevices ctx={ctx} devices={targets} />
      <Foot ctx={ctx} busy={out.busy} many onGo={() => out.go(targets)} />
    </div>
  );
}

/**
 * `ConfirmGroup` and `ConfirmOlder` hand this on whole to `ConfirmOne`, which therefore takes part
 * in the same run and shows the same busy state.
 */
interface SignOutMany {
  busy: boolean;
  /** Leaves the step when it is done. */
  go(devices: readonly TeammateDevice[]): Promise<void>;
}

/**
 * `go` expects at least one device: an empty list would end in the error words without any error.
 */
export function useSignOutMany({ t, sa, say, back }: StepContext): SignOutMany {
  const [busy, setBusy] = useState(false);
  return {
    busy,
    async go(devices) {
      // It isn't set back, because `back` leaves the step at the end.
      setBusy(true);
      const { done, failed, firstError } = await signOutEach(
        devices.map(({ id }) => id),
        sa.signOutDevice,
      );
      // The order of the cases matters. Nothing done gives the words of the first error; of three
      // devices with one failure, the message says 2 done and 1 left; only then come the messages
      // for full success.
      if (!done.length) say(errorWords(t, firstError));
      else if (failed.length) {
        const counts = { done: String(done.length), left: String(failed.length) };
        say(t('teammateStandalone.youTabs.someSignedOut', counts));
      } else if (done.length === 1) {
        // Nothing failed and one is done, so the first device is the only one that was passed.
        say(t('teammateStandalone.devices.signedOut', { name: devices[0]!.name }));
      } else say(t('teammateStandalone.youTabs.olderDone', { count: String(done.length) }));
      // Not awaited, so the step closes at once. It also runs after failures, since some of the
      // devices may be gone by then.
      void sa.loadDevices();
      back();
    },
  };
}

/**
 * For a device in the chain a further paragraph is shown. `many` is left out, so the way back
 * reads as keeping the device.
 */
function ConfirmOne({ ctx, device, busy, go }: SignOutMany & { ctx: StepContext; device: TeammateDevice }) {
  const { t } = ctx;
  return (
    <div className="td-confirm">
      <p>{t('teammateStandalone.devices.signOutLede')}</p>
      {device.inChain && <p>{t('teammateStandalone.devices.vouchedFor')}</p>}
      <NamedDevices ctx={ctx} devices={[device]} />
      <Foot ctx={ctx} busy={busy} onGo={() => go([device])} />
    </div>
  );
}

/** In the shape of what comes. */
export function Waiting(): ReactNode {
  return (
    <div className="td-waiting" aria-busy="true">
      <Skeleton w={36} h={36} r={10} />
      <Skeleton w="55%" h={16} />
    </div>
  );
}

/** Somebody was faster, on another device. */
export function AlreadyGone({ ctx: { t, back } }: { ctx: StepContext }): ReactNode {
  return (
    <div className="td-confirm">
      <p>{t('teammateStandalone.youTabs.alreadyOut')}</p>
      <div className="qd-foot">
        <Button look="primary" onClick={back}>
          {t('teammateStandalone.common.back')}
        </Button>
      </div>
    </div>
  );
}

/**
 * `bdi` keeps a name written from right to left from disturbing the text around it.
 */
export function NamedDevices({ ctx, devices }: { ctx: StepContext; devices: readonly TeammateDevice[] }) {
  return (
    <ul className="td-named">
      {devices.map((device) => (
        <li key={device.id}>
          <bdi>{device.name}</bdi>
          <small>{seenWords(ctx, device)}</small>
        </li>
      ))}
    </ul>
  );
}

export interface FootProps {
  ctx: StepContext;
  busy: boolean;
  /** Several devices are meant. */
  many?: boolean;
  onGo(): void;
}

/**
 * The way back has the primary look and signing out the danger look. `many` changes only the words
 * of the way back, from keeping one device to cancelling.
 */
export function Foot({ ctx: { t, back }, busy, many, onGo }: FootProps): ReactNode {
  return (
    <div className="qd-foot td-foot">
      <Button look="danger" busy={busy} testId="devices-sign-out" onClick={onGo}>
        {t('teammateStandalone.you.signOut')}
      </Button>
      <span />
      <Button look="primary" onClick={back}>
        {t(many ? 'teammateStandalone.common.cancel' : 'teammateStandalone.common.keep')}
      </Button>
    </div>
  );
}
