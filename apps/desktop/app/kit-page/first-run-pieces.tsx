// The steps of the first run, each as its sheet shows it, over people and files that exist only here.
import { type ReactNode, useState } from 'react';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import type { TeammateHost } from '../teammate/hosts/teammate-host.ts';
import { LinkedMoment } from '../teammate/onboarding/pictures/scenes.tsx';
import { EMPTY_CONTEXT, type StepId } from '../teammate/onboarding/state/context.ts';
import { AllowStep } from '../teammate/onboarding/steps/allow/allow-step.tsx';
import { DevicesStep } from '../teammate/onboarding/steps/devices/devices-step.tsx';
import { type Landing, ThreadStep } from '../teammate/onboarding/steps/invited/thread-step.tsx';
import { StepFrame } from '../teammate/onboarding/steps/step-frame.tsx';
import { STEP_VIEWS } from '../teammate/onboarding/steps/step-views.tsx';
import { scriptedChain } from '../teammate/settings/devices/chain/scripted-chain.ts';
import { scriptedMine } from '../teammate/summon/scripted/scripted-mine.ts';
import { WORKSPACE } from '../teammate/thread/scripted/records.ts';
import { ScriptedThread } from '../teammate/thread/scripted/scripted-thread.tsx';
import { permissions } from './invite-pieces.tsx';
import { KitRow } from './kit-row.tsx';

/**
 * Where total is left out it equals indexed, and a folder counts as indexing only while indexed is
 * below total. So folder('Contracts', 214) is done at 214 of 214, folder('Invoices', 380, 912) is
 * still at work, and folder('Offers', 1) is done with a single file.
 */
const folder = (name: string, indexed: number, total = indexed): FolderRule => ({
  path: `/home/ada/${name}`,
  name,
  mode: 'ask',
  audience: 'team',
  workspaceIds: [WORKSPACE],
  indexed,
  total,
  indexing: indexed < total,
  lastIndexedAt: null,
  error: null,
});

/**
 * Partial lets this name just a few calls of the host; scriptedMine takes them as its second
 * argument when FirstRunPieces makes its host.
 */
const members: Partial<TeammateHost> = {
  deviceChain: () => scriptedChain(),
  folders: async () => [folder('Contracts', 214), folder('Invoices', 380, 912), folder('Offers', 1)],
  // Documents comes without a place and the other two with one, so a step that lists suggestions
  // meets both shapes.
  suggestFolders: async () => [
    { path: '/home/ada/Contracts', name: 'Contracts', place: 'contracts' },
    { path: '/home/ada/Documents', name: 'Documents' },
    { path: '/home/ada/Desktop', name: 'Desktop', place: 'desktop' },
  ],
  shareSuggestedFolder: async (path) => folder(path, 0),
};

/**
 * Each of these adds one more "thread" row after the plain steps, as "thread, pending" or "thread,
 * gone".
 */
const LANDINGS: Landing['status'][] = ['pending', 'gone', 'offline'];

export function FirstRunPieces(): ReactNode {
  // Made in the initialiser of useState, so one host lasts as long as the component is mounted.
  // Called straight in the body, scriptedMine would make another host at every render.
  const [{ host }] = useState(() => scriptedMine(undefined, members));
  // The rows follow the keys of STEP_VIEWS, so a step added there gets its row here with no
  // change. Object.keys gives plain strings, hence the cast, which nothing checks at run time.
  const steps = Object.keys(STEP_VIEWS) as StepId[];
  return (
    <ScriptedThread host={host} thread="self">
      {(env) => (
        <>
          {steps.map((step) => (
            <Framed key={step} step={step} env={env} />
          ))}
          <FramedDevices env={env} />
          {LANDINGS.map((status) => (
            <Framed key={status} step="thread" status={status} env={env} />
          ))}
        </>
      )}
    </ScriptedThread>
  );
}

/**
 * Read off ScriptedThread itself: its props, their children function, and that function's first
 * argument. The type therefore follows whatever ScriptedThread hands over.
 */
type Env = Parameters<Parameters<typeof ScriptedThread>[0]['children']>[0];

/**
 * Picks one of three bodies. "allow" gets AllowStep over the scripted permissions, a status gets
 * ThreadStep with that landing, and anything else gets its view from STEP_VIEWS. A status belongs
 * with "thread" alone: together with "allow" both of the first two would show.
 */
function Framed({ step, status, env }: { step: StepId; status?: Landing['status']; env: Env }): ReactNode {
  const { t } = env;
  // The capital letter matters, as JSX takes a lower-case name for an HTML tag. An entry may also
  // be empty, and then the frame stands without a body.
  const Step = STEP_VIEWS[step];
  // Every way out of a step leads here and does nothing, so each row keeps showing its own step
  // whatever is pressed.
  const stay = (): void => {};
  return (
    <KitRow name={status ? `${step}, ${status}` : step}>
      <StepFrame t={t} step={step} onBack={stay} onLater={stay} role="group">
        {step === 'allow' && <AllowStep t={t} where="first-run" onEnd={stay} bridge={permissions} />}
        {status ? (
          <ThreadStep t={t} landing={{ status, name: 'Ben', team: 'Harbour Studio' }} onDone={stay} />
        ) : (
          step !== 'allow' && Step && <Step env={env} t={t} context={EMPTY_CONTEXT} end={stay} onLater={stay} />
        )}
      </StepFrame>
    </KitRow>
  );
}

/** As it is once a phone has joined. */
function FramedDevices({ env }: { env: Env }): ReactNode {
  const { t } = env;
  const stay = (): void => {};
  // The panel is a function that returns the picture of a linked phone, so this state shows
  // without going through the linking. onBack is null here, where Framed hands over a function.
  return (
    <KitRow name="devices, added">
      <StepFrame t={t} step="devices" onBack={null} onLater={stay} role="group">
        <DevicesStep t={t} panel={() => <LinkedMoment label="iphone" />} onDone={stay} />
      </StepFrame>
    </KitRow>
  );
}
