// From where somebody begins a film of their files, and what it starts with there.
import { parentOf } from '#shared/files/drive-path.ts';

export type VideoFromFilesContext =
  | { kind: 'chat-build'; threadId: string }
  | { kind: 'chat-send' | 'chat-chip'; threadId?: string; folderPath?: string }
  | { kind: 'create'; folderPath?: string }
  | { kind: 'block'; pagePath: string };

export interface VideoFromFilesStart {
  threadId?: string;
  /** Where the film is put. */
  folderPath?: string;
  /** Of the files that it shows from the start. */
  paths: string[];
}

export function videoFromFilesFor(context: VideoFromFilesContext | null): VideoFromFilesStart {
  if (!context) return { paths: [] };
  if (context.kind === 'block') {
    const folderPath = parentOf(context.pagePath);
    return { ...(folderPath && { folderPath }), paths: [context.pagePath] };
  }
  const { threadId, folderPath } = { threadId: undefined, folderPath: undefined, ...context };
  return { ...(threadId && { threadId }), ...(folderPath && { folderPath }), paths: [] };
}
