// The doors through which a person brings files of their computer: a folder that they pick, loose files, or a drop.
// Hidden files and installed packages stay behind.

import type { DesktopBridge, FolderScanNode } from '#shared/shell/desktop-bridge.ts';
import { tellOfUnread } from '../tell-of-unread.ts';
import { type DroppedFiles, isTaken, withoutHidden } from '../upload-drop.ts';

export interface UploadSelectionFile {
  /** Below the chosen folder. */
  relativePath: string;
  /** The text, where the desktop program has read it. */
  content: string;
  status: 'pending' | 'uploading' | 'done' | 'failed';
}

export interface UploadSelection {
  /** The folder's name; of loose files, the path of the only one or their number and " files". */
  name: string;
  /** The folder on this computer where that is known, or "upload" for loose files. */
  path: string;
  /** A folder was chosen, and is made again where the files land. */
  isDirectoryPick: boolean;
  files: UploadSelectionFile[];
}

/** Everything that one door has brought. */
export interface PickedFiles {
  selection: UploadSelection;
  /** The files themselves, in the order of the selection. */
  rawFiles: File[];
  /** The path of every folder inside the choice. */
  folders: string[];
  directoryHandle: FileSystemDirectoryHandle | null;
}

/** For a window that has no dialog of the desktop program and no directory picker, null: a folder input serves there. */
export function folderDoor(bridge: DesktopBridge | null): (() => Promise<PickedFiles | null>) | null {
  const { localFolder } = bridge ?? {};
  if (localFolder) return () => pickOnDesktop(localFolder);
  return hasFileSystemAccess() ? pickDirectory : null;
}

export function hasFileSystemAccess(): boolean {
  return typeof window !== 'undefined' && 'showDirectoryPicker' in window;
}

/** What a folder input gives. */
export function pickedByInput(files: readonly File[]): PickedFiles | null {
  if (files.length === 0) return null;
  const found = files.map((file) => ({ file, path: file.webkitRelativePath || file.name }));
  const inside = found.map(({ file, path }) => ({ file, relativePath: withoutFirst(path) }));
  return folderPick(
    { name: found[0]!.path.split('/')[0]! },
    inside.filter(({ relativePath }) => isTaken(relativePath)),
  );
}

/** A drop, or loose files from a file input. Several folders, or a folder beside files, keep their own names. */
export function pickedByDrop(dropped: DroppedFiles): PickedFiles | null {
  const { files, relPaths, emptyFolders: empty } = withoutHidden(dropped);
  const taken = files.map((file, place) => ({ file, relativePath: relPaths[place] || file.name }));
  if (taken.length + empty.length === 0) return null;

  const paths = relPaths.length > 0 ? taken.map(({ relativePath }) => relativePath) : [];
  const tops = new Set([...paths, ...empty].map((path) => path.split('/')[0]));
  const isOneFolder = tops.size === 1 && paths.every((path) => path.includes('/'));
  if (isOneFolder) {
    const inside = taken.map((one) => ({ ...one, relativePath: withoutFirst(one.relativePath) }));
    const name = [...tops][0] || 'dropped-folder';
    return folderPick({ name }, inside, empty.map(withoutFirst).filter(Boolean));
  }
  const name = taken.length === 1 ? taken[0]!.relativePath : `${taken.length} files`;
  return picked({ name, path: 'upload', isDirectoryPick: false }, taken, empty);
}

/** Every folder above a file, the outermost first. */
export function intermediateDirPaths(filePath: string): string[] {
  const folders = filePath.split('/').slice(0, -1);
  return folders.map((_, depth) => folders.slice(0, depth + 1).join('/'));
}

interface FoundFile {
  file: File;
  relativePath: string;
  content?: string;
}

async function pickDirectory(): Promise<PickedFiles | null> {
  const pick = (window as unknown as { showDirectoryPicker: DirectoryPicker }).showDirectoryPicker;
  const directoryHandle = await pick({ mode: 'readwrite' }).catch(() => null);
  if (!directoryHandle) return null;
  const files: FoundFile[] = [];
  const folders: string[] = [];
  const unread: string[] = [];
  const walk = async (folder: FileSystemDirectoryHandle, above: string): Promise<void> => {
    for await (const entry of folder.values()) {
      if (isLeftOut(entry.name)) continue;
      const relativePath = above + entry.name;
      if (entry.kind === 'directory') {
        folders.push(relativePath);
        await walk(entry as FileSystemDirectoryHandle, `${relativePath}/`).catch(() =>
          unread.push(relativePath),
        );
        continue;
      }
      const file = await (entry as FileSystemFileHandle).getFile().catch(() => null);
      if (file) files.push({ file, relativePath });
      else unread.push(relativePath);
    }
  };
  await walk(directoryHandle, '').catch(() => unread.push(directoryHandle.name));
  tellOfUnread(unread);
  const choice = folderPick({ name: directoryHandle.name }, files, folders);
  return choice && { ...choice, directoryHandle };
}

type DirectoryPicker = (options: { mode: 'readwrite' }) => Promise<FileSystemDirectoryHandle>;

async function pickOnDesktop(bridge: NonNullable<DesktopBridge['localFolder']>): Promise<PickedFiles | null> {
  const opened = await bridge.open().catch(() => null);
  if (!opened?.success) return null;
  const files: FoundFile[] = [];
  const folders: string[] = [];
  const unread: string[] = [];
  const walk = async (nodes: readonly FolderScanNode[], above: string): Promise<void> => {
    for (const { name, type, path, children } of nodes) {
      if (isLeftOut(name)) continue;
      const relativePath = above + name;
      if (type === 'folder') {
        folders.push(relativePath);
        await walk(children ?? [], `${relativePath}/`);
      } else if (path) {
        const { success, content, base64 } = await bridge
          .readFile(path)
          .catch(() => ({ success: false }) as never);
        // An empty file is one, too.
        const bytes = success
          ? (content ?? (base64 === undefined ? undefined : Uint8Array.fromBase64(base64)))
          : undefined;
        if (bytes === undefined) unread.push(relativePath);
        else files.push({ file: new File([bytes], name), relativePath, content });
      }
    }
  };
  await walk(opened.tree ?? [], '');
  tellOfUnread(unread);
  const name = opened.folderName || opened.folderPath?.split(/[/\\]/).at(-1) || 'folder';
  return folderPick({ name, path: opened.folderPath }, files, folders);
}

function folderPick(
  { name, path = name }: { name: string; path?: string },
  files: readonly FoundFile[],
  folders: readonly string[] = [],
): PickedFiles | null {
  return picked({ name, path, isDirectoryPick: true }, files, folders);
}

function picked(
  about: Omit<UploadSelection, 'files'>,
  found: readonly FoundFile[],
  folders: readonly string[],
): PickedFiles {
  const files = found.map(({ relativePath, content = '' }) => ({
    relativePath,
    content,
    status: 'pending' as const,
  }));
  return {
    selection: { ...about, files },
    rawFiles: found.map(({ file }) => file),
    folders: [...new Set([...files.flatMap((file) => intermediateDirPaths(file.relativePath)), ...folders])],
    directoryHandle: null,
  };
}

function isLeftOut(name: string): boolean {
  return name.startsWith('.') || name === 'node_modules';
}

function withoutFirst(path: string): string {
  return path.split('/').slice(1).join('/');
}
