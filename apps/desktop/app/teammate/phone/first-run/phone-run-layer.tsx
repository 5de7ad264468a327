// Opens the phone's first run by itself, once, over a screen on which nothing was begun; a door brings it back.
import { type ReactNode, useEffect, useState } from 'react';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import { isDialogOpen } from '../../../core/kit/dialogs/keyboard-place.ts';
import { isNativeShell } from '../../../core/phone/bridge.ts';
import { createStore, useStore } from '../../../core/store.ts';
import { isPutOff, putOff } from '../../onboarding/layer/put-off.ts';
import { isRunOpen } from '../../onboarding/layer/remembered.ts';
import { hasInvite } from '../../onboarding/layer/use-onboard-run.ts';
import '../../summon/panel/entries.css';
import type { LayerProps, SlotProps } from '../../thread/extensions/extension.ts';
import { awaitedAsk } from '../../thread/screen/open-ask.ts';
import type { PhoneRunProps } from './phone-run.tsx';
import { isPhoneRunOver, phoneRunIsOver } from './run-memory.ts';
import type { SetupStep } from './setup-here.ts';

/**
 * Loaded when first drawn, so a screen without the run doesn't fetch its code.
 */
const PhoneRun = lazyNamed(() => import('./phone-run.tsx'), 'PhoneRun');

/** Null while the run isn't on the screen. */
const run = createStore<Pick<PhoneRunProps, 'steps' | 'hasComputer'> | null>(null);

/**
 * Works out the open steps and puts the run on the screen. With no steps left the run is marked as
 * over, whether or not it was wanted. isWanted is a function because loading and reading the facts
 * take time: it is asked afterwards, when a dialog may have been opened.
 */
async function open({ state }: LayerProps['tm'], isWanted: () => boolean): Promise<void> {
  const [{ readFacts }, { stepsFor }] = await Promise.all([
    import('./setup-here.ts'),
    import('./phone-steps.ts'),
  ]);
  const hasComputer = state.myDevices.some(({ kind }) => kind === 'agent');
  const steps = stepsFor(await readFacts(hasComputer, state.sent.length > 0));
  if (steps.length === 0) phoneRunIsOver();
  else if (isWanted()) run.set({ steps, hasComputer });
}

/**
 * Stands over the screen and draws nothing until the shared store holds a run. The store is shared
 * with the door below, so a run opened there is drawn here as well.
 */
export function PhoneRunLayer({ tm, openThread }: Pick<LayerProps, 'tm' | 'openThread'>): ReactNode {
  const isOver = useStore(isPhoneRunOver);
  const shown = useStore(run);
  // The effect below waits for this, as the devices and sent messages that open reads should be
  // those of a ready state.
  const isReady = isNativeShell() && tm.state.phase === 'ready' && !isOver;
  // Whoever has come for something else isn't held up.
  const [isAlone] = useState(() => !isPutOff() && !location.search.includes('ask=') && !hasInvite());
  // biome-ignore lint/correctness/useExhaustiveDependencies: it opens once.
  useEffect(() => {
    if (isReady && isAlone) void open(tm, () => !isDialogOpen() && !awaitedAsk());
  }, [isReady]);
  const isShown = shown !== null;
  useEffect(() => {
    if (!isShown) return;
    // Other code can see that a run is open. The cleanup also covers a layer that is removed while
    // the run is still shown, which would otherwise leave the flag set.
    isRunOpen.set(true);
    return () => isRunOpen.set(false);
  }, [isShown]);
  if (!shown) return null;
  // Both ways take the run off the screen. 'done' ends it for good, door included; 'later' only
  // puts it off, so the door can offer it again.
  const close = (why: 'later' | 'done'): void => {
    run.set(null);
    if (why === 'done') phoneRunIsOver();
    else putOff();
  };
  return <PhoneRun tm={tm} openThread={openThread} {...shown} onClose={close} />;
}

/** For a run that was put off: it names what comes next. */
export function PhoneRunDoor({ env }: SlotProps): ReactNode {
  const isOver = useStore(isPhoneRunOver);
  const isShown = useStore(run) !== null;
  const [step, setStep] = useState<SetupStep | null>(null);
  // Not offered while the run is on the screen. When the run closes with 'later' this turns true
  // again, and the effect reads the step afresh, since some of the setup may be done by then.
  const isOffered = isNativeShell() && !isOver && !isShown;
  useEffect(() => {
    if (!isOffered) return;
    // Keeps an answer that arrives after the door was withdrawn from setting a step.
    let isLeft = false;
    void import('./setup-here.ts')
      .then(({ setupStepHere }) => setupStepHere(true))
      .then((here) => !isLeft && setStep(here));
    return () => {
      isLeft = true;
    };
  }, [isOffered]);
  // Until the step is known there are no words for the button, so nothing is drawn.
  if (!isOffered || !step) return null;
  // Here the person asks for the run, so neither an open dialog nor an awaited ask holds it back.
  // If no step is left by now, open marks the run as over and the door disappears.
  return (
    <button
      type="button"
      className="sm-entry"
      data-testid="phone-finish-setup"
      onClick={() => void open(env.tm, () => true)}
    >
      {env.t(`teammatePhone.run.next.${step}`)}
    </button>
  );
}
