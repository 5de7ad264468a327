import { SourcesError } from './sources-host.ts';

export type PickFolder = () => Promise<FileSystemDirectoryHandle>;

interface DirectoryPicker {
  showDirectoryPicker?(options: { id: string; mode: 'read' }): Promise<FileSystemDirectoryHandle>;
}

/** Null where the browser has no picker for folders. It fails with "CANCELLED" when the person picks none. */
export function pagePickFolder(): PickFolder | null {
  const view = window as DirectoryPicker;
  if (typeof view.showDirectoryPicker !== 'function') return null;
  return async () => {
    try {
      return await view.showDirectoryPicker!({ id: 'lx-look-once', mode: 'read' });
    } catch (error) {
      throw Object(error).name === 'AbortError' ? new SourcesError('CANCELLED') : error;
    }
  };
}
