// The object `window.veskarune`. The main window's bridge script places it; a browser and the view of the local
// workspace build one with the same members over the HTTP API, so screens call it without asking where they run.
//
// Calls about files answer `success`. A refused one may carry `error`, words for the person, and `status`, the
// service's status: 409 means that the file has changed since the revision that the caller named.

import type { TreeNode } from '../files/tree-node.ts';
import type { NamedSave } from '../service/files.ts';
import type { EventChannel, EventChannels, InvokeChannels, ServiceChannels } from './channels.ts';

export interface BridgeChannels extends InvokeChannels, ServiceChannels {}

export interface DesktopBridge {
  /** One question to the main process. Rejects "Unknown IPC channel: …" for a channel that isn't offered. */
  invoke<C extends keyof BridgeChannels>(
    channel: C,
    ...args: Parameters<BridgeChannels[C]>
  ): Promise<ReturnType<BridgeChannels[C]>>;
  /** Hears an event of the main process. Gives the function that stops it. */
  onMenuEvent<C extends EventChannel>(
    channel: C,
    hear: (...args: Parameters<EventChannels[C]>) => void,
  ): () => void;
  /** Hears the reply that "ai:sendMessage" streams. Gives the function that stops it. */
  onAIStream(hear: AIStreamHearer): () => void;

  readFile(path: string): Promise<ReadAnswer>;
  /**
   * `revision` is the one that the text is based on: a file that has another by now is left alone (409). With
   * `keepVersion`, the page as it was is among its versions, however new the last one is.
   */
  writeFile(
    path: string,
    content: string,
    revision?: string,
    keepVersion?: boolean,
    save?: NamedSave,
  ): Promise<WriteAnswer>;
  createFolder(parentPath: string, name: string, options?: CreateFolderOptions): Promise<CreateFolderAnswer>;
  importFolder(path: string): Promise<FileAnswer & { tree?: TreeNode[] }>;
  moveItem(
    source: string,
    destinationFolder: string,
  ): Promise<FileAnswer & { newPath?: string; staysOpen?: boolean; offWeb?: boolean }>;
  deleteItem(path: string): Promise<unknown>;
  copyOrMoveFile(
    source: string,
    destination: string,
    mode?: string,
  ): Promise<FileAnswer & { destPath?: string }>;
  detectMediaFolder(pagePath: string): Promise<FileAnswer & { mediaFolder?: string }>;
  clipboardWrite(text: string, html?: string): Promise<{ success: boolean }>;

  /** A folder of this computer beside the workspace; only the desktop's main window has it. */
  localFolder?: {
    open(): Promise<OpenedFolder>;
    readFile(path: string): Promise<LocalFileAnswer>;
  };

  /** Pickers and the check before publishing; only the browser's object has them. */
  openFile?(): Promise<{ success: boolean; canceled?: boolean; filePath?: string; content?: string }>;
  browseMedia?(): Promise<{ success: boolean; canceled?: boolean; filePath?: string }>;
  preFlightVerify?(path: string): Promise<unknown>;
}

export interface FileAnswer {
  success: boolean;
  error?: string;
  status?: number;
}

export interface ReadAnswer extends FileAnswer {
  content?: string;
  revision?: string;
  permissions?: { write?: boolean; 'element-edit'?: boolean; [action: string]: boolean | undefined };
  effectiveRole?: string;
}

export interface WriteAnswer extends FileAnswer {
  /** The revision of the file as it now is, also when the write was refused with 409. */
  revision?: string;
  /** The file that the text is based on was gone: this is a new one in its place. */
  madeAnew?: boolean;
  /** The file had been moved: it was written there, or with 409 is what the text has to be brought together with. */
  newPath?: string;
  /** With 409: of the saves that were `unheard`, the newest that is in what the file holds now. */
  follows?: string;
}

export interface CreateFolderOptions {
  /** Takes a free name when the name is taken. */
  ensureUnique?: boolean;
  /** For a new folder at the top of a workspace. */
  accessScope?: string;
}

export interface CreateFolderAnswer extends FileAnswer {
  /** Its last segment is the name that was taken. */
  folderPath?: string;
}

export interface OpenedFolder {
  success: boolean;
  canceled?: boolean;
  error?: string;
  folderName?: string;
  folderPath?: string;
  tree?: FolderScanNode[];
}

/** An entry of a folder of this computer; `path` is absolute. */
export interface FolderScanNode {
  name: string;
  type: 'folder' | 'file';
  path: string;
  children?: FolderScanNode[];
}

export interface LocalFileAnswer {
  success: boolean;
  content?: string;
  /** The bytes of a file that isn't text, instead of `content`. */
  base64?: string;
  error?: string;
}

export interface AIStreamHearer {
  onChunk(text: string): void;
  onProgress?(progress: { tokens?: number }): void;
  onEnd(end: { confirmed: true }): void;
  onError(message: string): void;
}
