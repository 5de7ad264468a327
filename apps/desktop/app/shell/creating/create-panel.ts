// The doors to the panel in which a person asks Vyr for something in a folder, or about a file. In Private Mode the chat
// takes such a request.
import { leafOf, parentOf } from '#shared/files/drive-path.ts';
import { guardAiCall } from '../../core/ai/ai-gate.ts';
import { inPrivateMode } from '../../core/ai/ai-routing.ts';
import { closeOverlay, openOverlay, openOverlays } from '../../core/overlays/open-overlays.ts';
import type { Store } from '../../core/store.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import type { KitChoice } from '../../create/gallery/gallery-state.ts';
import { guardOfflineMutation } from '../files/offline-guard.ts';
import { goToChat, isChatRefused, releaseChatRun, targetFor, wordsFor } from './chat-door.ts';
import { CREATE_CALL } from './panel-calls.ts';

export interface AiFolderRequest {
  folderPath: string;
  /** The file that the request is about. */
  focusFile?: { path: string; name: string };
  /** The request is about the pages that the folder holds, and not for a new one. */
  changesFolder?: boolean;
  initialPrompt?: string;
  /** What it is to be called. Without one, Vyr finds a name. */
  title?: string;
  /** The person has seen that title, and could write another. */
  isNamed?: boolean;
  /** The request with what was answered about it, when that is more than the person's words. */
  aiPrompt?: string;
  /** Such as "presentation". */
  visualFormat?: string;
  offerDesign?: boolean;
  /** It comes with its headings alone, and the person writes it with Vyr beside them. */
  cowrites?: boolean;
  /** The design that was chosen already; null for none. */
  kit?: KitChoice | null;
  /** Makes the folder that it goes into, once all is known. Null: that failed, and the person has been told. */
  makeFolder?(): Promise<string | null>;
}

const PANEL = 'aiFolder';

/** They are drawn, and not written as pages. */
export function isPicture(visualFormat: string | undefined): boolean {
  return visualFormat === 'image' || visualFormat === 'infographic';
}

/** The call that makes something new: the service's, or in Private Mode the chat's. */
export function createCall(): string {
  return inPrivateMode() ? 'chat.assistant' : CREATE_CALL;
}

/** What the open panel is about; null while it is closed. Setting it asks no guard. */
export const aiFolderOverlay: Omit<Store<AiFolderRequest | null>, 'update'> = {
  get: () => (openOverlays.get().get(PANEL) as AiFolderRequest | undefined) ?? null,
  set: (request) => (request ? openOverlay(PANEL, request) : closeOverlay(PANEL)),
  subscribe: openOverlays.subscribe,
};

/** `callId` is the call that the service would answer. */
export function openCreatePanel(callId: string, request: AiFolderRequest): void {
  if (guardOfflineMutation()) return;
  if (!inPrivateMode()) {
    if (!guardAiCall(callId)) aiFolderOverlay.set(request);
    return;
  }
  if (isChatRefused(() => openCreatePanel(callId, request))) return;
  releaseChatRun('private-door');
  const { initialPrompt = '', folderPath, visualFormat, cowrites } = request;
  const target = { ...targetFor(folderPath, visualFormat), ...(cowrites && { mode: 'cowrite' }) };
  goToChat(wordsFor(initialPrompt, visualFormat), { target: { ...target, entry: 'menu' } });
}

/** The panel's request for one file. */
export function requestAboutFile(path: string, initialPrompt?: string, name = leafOf(path)): AiFolderRequest {
  const folderPath = parentOf(path) || (activeWorkspace.get()?.slug ?? '');
  return { folderPath, focusFile: { path, name }, initialPrompt };
}
