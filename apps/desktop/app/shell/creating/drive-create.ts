// The doors of the drive and of the what's-new screen that ask Vyr for something.
import { aiCallOffered, guardAiCall } from '../../core/ai/ai-gate.ts';
import { inPrivateMode } from '../../core/ai/ai-routing.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { openOverlay } from '../../core/overlays/open-overlays.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { setNextFlowRunOrigin } from '../../create/run-log/run-log.ts';
import { PAGE_EDIT_CALL } from '../../generation/change-bar/sending.ts';
import { sendPageChange } from '../ai-runs/page-change.ts';
import { guardOfflineMutation } from '../files/offline-guard.ts';
import { openFile } from '../open-page/open-file.ts';
import { guardCreate } from '../session/guests/guard-create.ts';
import { aiFolderOverlay, createCall, EDIT_CALL, openCreatePanel, requestAboutFile } from './create-panel.ts';
import { ensureCreateSession } from './create-session.ts';
import { noteCreateEntry } from './flow/create-entry.ts';
import { setFlow } from './flow/flow-state.ts';
import { intake, NO_INTAKE, setIntake } from './flow/intake.ts';
import { lockRunKindToVideo } from './pending-kind.ts';

/** The format that each door asks for. Behind "ai" the person chooses. */
const FORMATS = {
  ai: undefined,
  'doc-ai': 'document',
  'deck-ai': 'presentation',
  'sheet-ai': 'spreadsheet',
  'webpage-ai': 'webpage',
} as const;

export type AiCreateKind = keyof typeof FORMATS | 'video-ai';

/** Whoever draws one of these doors asks first. */
export function offersAiCreate(): boolean {
  return aiCallOffered(createCall());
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
  folderPath: string,
  { source = 'drive', initialPrompt }: { source?: string; initialPrompt?: string } = {},
): void {
  guardCreate(() => {
    if (kind === 'video-ai') return openVideoIntake(folderPath, source, initialPrompt);
    setNextFlowRunOrigin({ surface: source });
    openCreatePanel(createCall(), {
      folderPath,
      initialPrompt,
      visualFormat: FORMATS[kind],
      offerDesign: true,
    });
  }, source);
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
  if (!inPrivateMode()) setFlow({ armed: true });
  openCreatePanel(createCall(), {
    folderPath,
    initialPrompt: topic,
    visualFormat: 'presentation',
    offerDesign: true,
  });
}

function openVideoIntake(pictureFolder: string, source: string, prompt = ''): void {
  noteCreateEntry();
  ensureCreateSession({ seed: 'door' });
  intake.set({ ...NO_INTAKE, pictureFolder });
  lockRunKindToVideo(source, { surface: source });
  setIntake({ prompt });
}
