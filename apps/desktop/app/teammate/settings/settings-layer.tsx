// The sheets of the teammate's settings lie over its whole screen. Their code comes with the first one.
import { type ReactNode, useEffect } from 'react';
import { pendingAddDevice } from '../../core/asks/add-device-stash.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import type { LayerProps } from '../thread/extensions/extension.ts';
import { notifyThreadExtChanged } from '../thread/extensions/registry.ts';
import { ReportHost } from './report/report-host.tsx';
import { openSettings } from './stack/open-settings.ts';
import { sheetStack } from './stack/sheet-stack.ts';
import { stepContext, useTeammateStandalone } from './stack/use-teammate-standalone.ts';

const StepSheet = lazyNamed(() => import('./stack/step-sheet.tsx'), 'StepSheet');

export function SettingsLayer(props: LayerProps): ReactNode {
  const ctx = useTeammateStandalone(props);
  const stack = useStore(sheetStack.shown);
  useEffect(sheetStack.follow, []);
  useEffect(() => stepContext.set(ctx), [ctx]);
  useEffect(() => () => stepContext.set(null), []);
  // The menu of a person's thread leads to their page in the team.
  // biome-ignore lint/correctness/useExhaustiveDependencies: other people are there.
  useEffect(notifyThreadExtChanged, [ctx.sa.people]);
  const { phase } = ctx.tm.state;
  useEffect(() => {
    if (phase === 'signed-out') sheetStack.close();
  }, [phase]);
  // A computer of theirs has shown a link that this device was opened with.
  useEffect(() => {
    if (phase === 'ready' && pendingAddDevice()) openSettings('devices');
  }, [phase]);
  const knownEmail = useStore(
    session,
    ({ user }) => (user?.emailVerified === false ? null : user?.email) ?? null,
  );
  return (
    <>
      {/* What the address names waits until the person is known. */}
      {stack.length > 0 && phase === 'ready' && <StepSheet ctx={ctx} stack={stack} />}
      <ReportHost knownEmail={knownEmail} />
    </>
  );
}
