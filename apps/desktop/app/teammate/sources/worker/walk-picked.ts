// Meets every file of the folder that the person has picked. Hidden files are passed over, and code that a program fetched.

const HIDDEN = /^(?:\.|~\$|desktop\.ini$|thumbs\.db$|node_modules$)/i;

export interface PickedFile {
  name: string;
  /** With the picked folder's own name. */
  folder: string;
  handle: FileSystemFileHandle;
}

/** What can't be read in it is passed over. */
export async function* walkPicked(root: FileSystemDirectoryHandle): AsyncGenerator<PickedFile> {
  const left: [folder: FileSystemDirectoryHandle, shown: string][] = [[root, root.name]];
  for (let next = left.pop(); next; next = left.pop()) {
    const [folder, shown] = next;
    try {
      for await (const handle of folder.values()) {
        if (HIDDEN.test(handle.name)) continue;
        if (handle.kind === 'directory') left.push([handle, `${shown}/${handle.name}`]);
        else yield { name: handle.name, folder: shown, handle };
      }
    } catch (error) {
      if (folder === root) throw error;
    }
  }
}
