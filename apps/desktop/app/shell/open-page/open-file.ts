// The page or file that is open in the editor: one or none. Whoever changes it replaces the whole record.

import { createStore } from '../store.ts';
import type { WorkspaceRole } from '../workspaces/active-workspace.ts';

export interface OpenFile {
  /** Drive path: workspace slug, folders, file name, joined by "/". */
  filePath: string;
  fileName: string;
  /** The page's text as last read, or as last written from the page copy for a save, a draft or a collaborator. */
  content: string;
  /** There are edits that the saved file does not hold yet. */
  isDirty: boolean;
  /** Rights by action. `false` denies one; `write` or `element-edit` set to true lets the page open for editing. */
  permissions: Record<string, boolean>;
  /** VIEWER opens the page for reading, and nothing is ever saved for it. */
  effectiveRole: WorkspaceRole | null;
  isSystemGenerated: boolean;
  /** The state of the saved file that `content` is based on; it goes along with every write. */
  revision: string | null;
  /** When this opening of the page began: a second opening of the same path is another one. */
  openedAt: number;
}

export const openFile = createStore<OpenFile | null>(null);

/** Raised whenever the open page's content is replaced from outside its frame. */
export const remoteContentVersion = createStore(0);

/** Whether the person may change this page at all. */
export function mayEdit(file: OpenFile): boolean {
  if (file.effectiveRole === 'VIEWER' || file.isSystemGenerated) return false;
  return file.permissions.write === true || file.permissions['element-edit'] === true;
}
