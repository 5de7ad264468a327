// Keeps the address in step with the create flow, and the flow in step with Back and Forward.
import {
  type CreateFlowStep,
  leaveCreateFlowStep,
  readCreateFlowStep,
  stripCreateSessionIdFromUrl,
  writeCreateFlowStep,
} from '../../core/address/create-session-address.ts';
import { closeOverlay, openOverlay, openOverlays } from '../../core/overlays/open-overlays.ts';
import { aiRunning, aiTarget } from '../ai-runs/run-status.ts';
import { createSessionId, dropCreateSession, ensureCreateSession, onboarding } from './create-session.ts';
import { cancelWorkspacePicker, createFlow, workspacePicker } from './flow/flow-state.ts';
import { INTAKE_SCREEN, intake, NO_INTAKE } from './flow/intake.ts';
import { pendingPrompt } from './flow/pending-prompt.ts';
import { clearPendingKind } from './pending-kind.ts';

/** Works until the function that it answers is called. */
export function installCreateSteps(): () => void {
  let isDue = false;
  // A run sets its status and its target one after the other: only both together tell the step.
  const writeSoon = () => {
    if (isDue) return;
    isDue = true;
    queueMicrotask(() => {
      isDue = false;
      writeStep();
    });
  };
  const stores = [workspacePicker, createFlow, intake, aiRunning, aiTarget, openOverlays];
  const ends = [...stores.map((store) => store.subscribe(writeSoon)), intake.subscribe(showIntake)];
  window.addEventListener('popstate', closeLeftSteps);
  // Something may have been asked for before.
  showIntake();
  writeStep();
  return () => {
    window.removeEventListener('popstate', closeLeftSteps);
    for (const end of ends) end();
  };
}

/** The intake's screen is there while it has a prompt. */
function showIntake(): void {
  const isOpen = openOverlays.get().has(INTAKE_SCREEN);
  const isAsked = intake.get().prompt !== null;
  if (isAsked && !isOpen) openOverlay(INTAKE_SCREEN);
  else if (!isAsked && isOpen) closeOverlay(INTAKE_SCREEN);
}

function writeStep(): void {
  const step = currentStep();
  endSessionOfLoneRun(step);
  if (step) writeCreateFlowStep(step, ensureCreateSession({ step, seed: 'reflection' }));
  // A request that waits to be run keeps the address that it came with.
  else if (onboarding.get().mode !== 'AI-prompt' || !pendingPrompt()) leaveCreateFlowStep();
}

let loneRunSession: string | null = null;

/** A run that came through no door, such as a second try, has a session for as long as it runs. */
function endSessionOfLoneRun(step: CreateFlowStep | null): void {
  const cs = createSessionId.get();
  if (!cs && step === 'planning') loneRunSession = ensureCreateSession({ step, seed: 'reflection' });
  const isOver = !step && !aiRunning.get().active && !createFlow.get().run;
  if (cs && cs === loneRunSession && isOver) dropCreateSession();
}

function currentStep(): CreateFlowStep | null {
  if (workspacePicker.get()) return 'workspace-confirmation';
  if (intake.get().prompt !== null) return 'ai-intake';
  const { active, cssSelector } = aiRunning.get();
  const aiTargetPath = aiTarget.get().path;
  return active && !aiTargetPath && !cssSelector ? 'planning' : null;
}

function closeLeftSteps(): void {
  const step = readCreateFlowStep();
  if (step !== 'ai-intake' && intake.get().prompt !== null) {
    // The next request is of its own kind, and has its own place.
    intake.set(NO_INTAKE);
    clearPendingKind();
  }
  if (step !== 'workspace-confirmation') cancelWorkspacePicker();
  // The entry was made in a session that has ended since.
  if (!createSessionId.get()) stripCreateSessionIdFromUrl();
  writeStep();
}
