// The page or file that is open in the editor: one or none. Whoever changes it replaces the whole record.
import { createStore } from '../../core/store.ts';
import type { WorkspaceRole } from '../../core/workspace/active-workspace.ts';
import { isUnsaved, type LivePage, livePage } from './live-page.ts';

export interface OpenFile {
  /** Another opening of the same page has another number; a page that is renamed keeps its own. */
  opening: number;
  /** In milliseconds since the epoch. */
  openedAt: number;
  /** Drive path: workspace slug, folders, file name, joined by "/". */
  filePath: string;
  fileName: string;
  /** The page's text as last read or written. `openFileText` gives it with every edit made since. */
  content: string;
  /** The person has written something that the saved file does not hold yet. */
  isDirty: boolean;
  /** Rights by action. `false` denies one; `write` or `element-edit` set to true lets the page open for editing. */
  permissions: Record<string, boolean>;
  /** VIEWER opens the page for reading, and nothing is ever saved for it. */
  effectiveRole: WorkspaceRole | null;
  isSystemGenerated: boolean;
  /** Somebody else has written it, or may change it: its scripts are theirs. */
  isByOthers?: boolean;
  /** The address by which a link has named the page. */
  at?: string;
}

export const openFile = createStore<OpenFile | null>(null);

/** The page that was opened last while an AI was still writing it: its run is followed from here. */
export const pageInTheMaking = createStore<OpenFile | null>(null);

/** Raised whenever the open page's content is replaced from outside its frame. */
export const remoteContentVersion = createStore(0);

/** The opening of a page that others have changed since: whoever only reads it still sees it as it was. */
export const changedSinceOpening = createStore<number | null>(null);

/** Whether the person may change this page at all. */
export function mayEdit(file: OpenFile): boolean {
  if (file.effectiveRole === 'VIEWER' || file.isSystemGenerated) return false;
  return file.permissions.write === true || file.permissions['element-edit'] === true;
}

/** The open page's text as the person has it now. */
export function openFileText(): string {
  return livePage()?.text() ?? openFile.get()?.content ?? '';
}

/** Brings the record in step with the page that it stands for. */
export function showSavedState(page: LivePage): void {
  if (livePage() !== page) return;
  const isDirty = isUnsaved(page) || page.isBeingTypedIn();
  const content = page.saved.text;
  openFile.update((file) =>
    !file || (file.isDirty === isDirty && file.content === content) ? file : { ...file, isDirty, content },
  );
}
