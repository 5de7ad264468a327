// The doors of the drive and of the what's-new screen that ask Vyr for something.
import { pushCreateFlowStep } from '../../core/address/create-session-address.ts';
import { aiCallOffered, guardAiCall } from '../../core/ai/ai-gate.ts';
import { inPrivateMode } from '../../core/ai/ai-routing.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { type AiDoor, aiDoorOf, KIND_NAMES, kindBehind } from '../../core/kinds/kinds.ts';
import { openOverlay } from '../../core/overlays/open-overlays.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { aiDoorPreset } from '../../create/doors/presets.ts';
import { setNextFlowRunOrigin } from '../../create/run-log/run-log.ts';
import { SPEECH_CALL } from '../../generation/audio/audio-calls.ts';
import { PAGE_EDIT_CALL } from '../../generation/change-bar/sending.ts';
import { sendPageChange } from '../ai-runs/page-change.ts';
import { guardOfflineMutation } from '../files/offline-guard.ts';
import { openFile } from '../open-page/open-file.ts';
import { guardCreate } from '../session/guests/guard-create.ts';
import { askForAudio } from './audio-door.ts';
import { beginAskedRun } from './begin-run.ts';
import {
  type AiFolderRequest,
  aiFolderOverlay,
  createCall,
  openCreatePanel,
  requestAboutFile,
} from './create-panel.ts';
import { ensureCreateSession } from './create-session.ts';
import { noteCreateEntry } from './flow/create-entry.ts';
import { intake, NO_INTAKE, setIntake } from './flow/intake.ts';
import { kindsOffered } from './kinds-offered.ts';
import { mayAsk } from './may-ask.ts';
import { EDIT_CALL } from './panel-calls.ts';
import { lockRunKindToVideo } from './pending-kind.ts';

/** Behind "ai" the person chooses. */
export type AiCreateKind = 'ai' | 'doc-cowrite' | 'deck-cowrite' | AiDoor;

/** Whoever draws one of these doors asks first. */
export function offersAiCreate(): boolean {
  return aiCallOffered(createCall());
}

/** Those behind which somebody can answer here. */
export function offeredAiDoors(): AiDoor[] {
  const doors = offersAiCreate() ? kindsOffered().map(aiDoorOf) : [];
  return aiCallOffered(SPEECH_CALL) ? [...doors, 'audio-ai'] : doors;
}

/** For folders and whatever lies in them. */
export function offersAiEdit(): boolean {
  return aiCallOffered(EDIT_CALL);
}

export function offersPageChange(): boolean {
  return aiCallOffered(inPrivateMode() ? PAGE_EDIT_CALL : EDIT_CALL);
}

/** `source` names the screen that the door is on. */
export function createInDrive(
  kind: AiCreateKind,
  place: string,
  { source = 'drive', initialPrompt }: { source?: string; initialPrompt?: string } = {},
): void {
  if (kind === 'audio-ai') {
    askForAudio(place, initialPrompt);
    return;
  }
  guardCreate((placeNow) => {
    const folderPath = placeNow(place);
    if (kind === 'video-ai') return openVideoIntake(folderPath, source, initialPrompt);
    setNextFlowRunOrigin({ surface: source });
    openCreatePanel(createCall(), {
      folderPath,
      initialPrompt,
      ...formatBehind(kind),
    });
  }, source);
}

/** What the door asks for, in the one word that goes with the request. */
function formatBehind(door: AiCreateKind): Pick<AiFolderRequest, 'visualFormat' | 'offerDesign' | 'cowrites'> {
  const kind = kindBehind(door);
  if (!kind) return { offerDesign: true };
  return {
    visualFormat: KIND_NAMES[kind].format,
    offerDesign: aiDoorPreset(aiDoorOf(kind))?.offerDesign,
    ...(door.endsWith('-cowrite') && { cowrites: true }),
  };
}

/** A request about the open page. In Private Mode it is changed in place. */
export function openAiEdit(prompt = ''): void {
  const path = openFile.get()?.filePath;
  if (!path) return;
  if (inPrivateMode()) {
    if (prompt.trim()) sendPageChange(prompt);
    else openOverlay('aiPanel');
  } else if (!guardOfflineMutation() && !guardAiCall(EDIT_CALL))
    aiFolderOverlay.set(requestAboutFile(path, prompt));
}

export function openSlidesCreate(topic: string): void {
  const folderPath = activeWorkspace.get()?.slug;
  if (!folderPath) return;
  if (isLocalContext()) {
    createInDrive('deck-ai', folderPath, { source: 'whats_new', initialPrompt: topic });
    return;
  }
  openCreatePanel(createCall(), {
    folderPath,
    initialPrompt: topic,
    visualFormat: 'presentation',
    offerDesign: true,
  });
}

function openVideoIntake(pictureFolder: string, source: string, prompt = ''): void {
  if (!mayAsk('video')) return;
  noteCreateEntry();
  // Back leads to where it was asked for.
  pushCreateFlowStep('ai-intake', ensureCreateSession({ seed: 'door' }));
  intake.set({ ...NO_INTAKE, pictureFolder });
  lockRunKindToVideo(source, { surface: source });
  setIntake({ prompt });
  beginAskedRun();
}
