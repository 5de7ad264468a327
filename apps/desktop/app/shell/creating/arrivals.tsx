// What a link or the public feed has asked for, done as soon as the person is in a workspace.

import { useStore } from '../../core/store.ts';
import { activeWorkspace, allWorkspaces } from '../../core/workspace/active-workspace.ts';
import { ownWorkspace } from '../../core/workspace/own-workspace.ts';
import { keepStreamRequest } from '../../create/composer/request-recall.ts';
import { useCreateDoorLink } from '../../create/doors/door-link.ts';
import { startCustomising } from '../../create/onboarding/clone-site.ts';
import { type OnboardingJob, useOnboardingDispatch } from '../../create/onboarding/dispatch.ts';
import { setNextFlowRunOrigin } from '../../create/run-log/run-log.ts';
import { motionDoors } from '../../motion/flags.ts';
import { askWithMaterials } from '../chat/ask-with-materials.ts';
import { tryStartBookingWorkflow } from '../commands/booking-intent.ts';
import { openCreateView } from '../place/create-view.ts';
import { bookingDashboard } from '../responses/booking-doors.ts';
import { onWorkspaceChosen } from '../workspaces/switch-workspace.ts';
import { askWorkspace, feedAsksWorkspace } from './ask-workspace.ts';
import { composerCreate } from './composer-create.ts';
import { cloneHost } from './copy-of-site.ts';
import { onboarding } from './create-session.ts';
import { type AiCreateKind, createInDrive, offeredAiDoors } from './drive-create.ts';
import { endCreateFlow } from './end-create-flow.ts';
import { setFlow } from './flow/flow-state.ts';
import { intake, NO_INTAKE } from './flow/intake.ts';
import { composerSeed } from './flow/pending-prompt.ts';

type FeedRequest = Extract<OnboardingJob, { kind: 'AI-prompt' }>;

export function Arrivals(): null {
  const ready = useStore(activeWorkspace, (workspace) => workspace !== null);
  useOnboardingDispatch({ ready, run: (job) => void runJob(job) });
  const areFilmsKnown = useStore(motionDoors, ({ areKnown }) => areKnown);
  useCreateDoorLink({ ready: (door) => ready && (areFilmsKnown || door !== 'video-ai'), open: openDoor });
  return null;
}

function isDoor(door: string): boolean {
  // An infographic is a picture.
  const asked = door === 'infographic-ai' ? 'images-ai' : door;
  return offeredAiDoors().some((one) => one === asked);
}

function openDoor(door: string): void {
  if (isDoor(door)) createInDrive(door as AiCreateKind, activeWorkspace.get()?.slug ?? '', { source: 'link' });
}

async function runJob(job: OnboardingJob): Promise<void> {
  onboarding.update((now) => ({ ...now, mode: null, site: null }));
  if (job.kind === 'AI-prompt') return buildFromFeed(job);
  // The stream is there before a question opens over it, which then has the keyboard.
  await import('./stream-screen.tsx');
  await startCustomising(job.site, cloneHost);
}

/** The request stands in the composer, too, for whoever leaves the questions about it. What came along lies in one workspace. */
async function buildFromFeed({ prompt, materialIds, makes, isFromApp }: FeedRequest): Promise<void> {
  if (prompt) keepStreamRequest({ text: prompt });
  const home = materialIds.length > 0 ? ownWorkspace(allWorkspaces.get()) : null;
  const workspace = home ?? (prompt && feedAsksWorkspace() ? await askWorkspace() : activeWorkspace.get());
  if (workspace) await onWorkspaceChosen(workspace.id, null);
  composerSeed.set(prompt);
  // Whoever leaves the questions about it is led back there.
  setFlow({ fromFeed: !isFromApp });
  await openCreateView();
  // The way back is noted by now: what they begin later has nothing to do with the feed.
  setFlow({ fromFeed: false });
  if (!prompt || !workspace) return;
  if (!isFromApp) setNextFlowRunOrigin({ surface: 'feed' });
  const asked = makes === 'video' ? { kind: makes } : makes ? { format: makes } : {};
  askWithMaterials(materialIds, () => composerCreate(prompt, { fromFeed: true, ...asked }));
  if (makes || !bookingDashboard.hasScreen() || !(await tryStartBookingWorkflow(prompt, 'feed-prompt'))) return;
  intake.set(NO_INTAKE);
  endCreateFlow({ reason: 'to-booking', cancelled: true });
}
